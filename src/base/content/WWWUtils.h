#pragma once
#include <optional>
#include <string>

#include "engine/data/ToJson.h"
#include "engine/web/Web.h"

// Web requests of the usual kinds. Bytes and texts are both std::string.
class WWWUtils {
 public:
  static engine::WebRequest Get(std::string url) { return {.address = std::move(url)}; }
  static engine::WebRequest Post(std::string url, std::string body);
  static engine::WebRequest Put(std::string url, std::string body);
  template <class T>
  static engine::WebRequest PostJson(std::string url, const T& object) {
    engine::WebRequest request = Post(std::move(url), engine::ToJson(object).ToText());
    request.contentType = "application/json";
    return request;
  }
  static engine::WebResponse SendSync(const engine::WebRequest& request);  // blocks until the answer is there

  // Malformed text throws.
  static engine::Json DeserializeJsonResponse(const engine::WebResponse& response) {
    return engine::Json::Parse(response.body);
  }
  // Nothing when the answer doesn't fit the type.
  template <class T>
  static std::optional<T> DeserializeJsonResponse(const engine::WebResponse& response) {
    const engine::Json json = engine::Json::Parse(response.body);
    try {
      return engine::FromJson<T>(json);
    } catch (const engine::JsonError&) {
      return std::nullopt;
    }
  }
};
