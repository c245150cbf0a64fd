#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Map.h"

namespace orvell {

struct DeepLinkData {
  std::string Uri;
  engine::Map<std::string, std::string> Params = engine::Map<std::string, std::string>::New();  // those of the query

  std::string ToString() const;
};

// The links that open the game or reach it while it runs. The last valid one is remembered.
class DeepLinkService : public std::enable_shared_from_this<DeepLinkService> {
 public:
  std::string ActiveDeeplinkURL = "[none]";
  std::optional<DeepLinkData> ActiveDeepLinkData;
  std::function<void(const DeepLinkData&)> DeepLinkAction;  // the game's answer to a link

  void Init();                            // handles the link that started the program, and listens for others
  void Activate(const std::string& url);  // called when a link arrives

  // The first value of each name, whatever its letters' case. What is no "name=value" is left out.
  static engine::Map<std::string, std::string> ParseQuery(std::string query);
};

}  // namespace orvell
