#include "engine/web/Web.h"

#include <httplib.h>

#include "engine/core/Background.h"
#include "engine/core/Static.h"
#include "engine/data/Text.h"

namespace engine {
namespace {

Static<Web::Answering> answering;

WebResponse Fetch(const WebRequest& request) {
  WebResponse response;
  const size_t host = request.address.find("://");
  if (!request.address.starts_with("http://") && !request.address.starts_with("https://")) {
    response.error = "only http and https addresses can be asked";
    return response;
  }
  const size_t path = std::min(request.address.find_first_of("/?", host + 3), request.address.size());
  httplib::Client client(request.address.substr(0, path));
  if (!client.is_valid()) {
    response.error = "the address is not valid";
    return response;
  }
  const auto seconds = static_cast<time_t>(request.limit);
  const auto microseconds = static_cast<time_t>((request.limit - static_cast<float>(seconds)) * 1e6f);
  client.set_connection_timeout(seconds, microseconds);
  client.set_read_timeout(seconds, microseconds);
  client.set_write_timeout(seconds, microseconds);
  client.set_follow_location(request.followsRedirects);

  httplib::Request sent;
  sent.method = request.method;
  sent.path = request.address.substr(path);
  if (!sent.path.starts_with('/')) sent.path.insert(0, "/");
  for (const auto& [name, value] : request.headers) sent.headers.emplace(name, value);
  sent.body = request.body;
  if (!request.body.empty() && !sent.has_header("Content-Type")) sent.set_header("Content-Type", request.contentType);
  const auto start = std::chrono::steady_clock::now();
  sent.progress = [start, limit = request.limit](uint64_t, uint64_t) {
    return std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count() < limit;
  };

  const httplib::Result result = client.send(sent);
  if (!result) {
    response.error = httplib::to_string(result.error());
    return response;
  }
  response.status = result->status;
  response.body = result->body;
  response.headers.assign(result->headers.begin(), result->headers.end());
  return response;
}

}  // namespace

std::string WebResponse::Header(std::string_view name) const {
  for (const auto& [each, value] : headers) {
    if (EqualsIgnoringCase(each, name)) return value;
  }
  return {};
}

Task<WebResponse> Web::Send(WebRequest request) {
  if (*answering) return (*answering)(request);
  return Background::Run<WebResponse>([request = std::move(request)] { return Fetch(request); });
}

void Web::AnswerWith(Answering value) { answering = std::move(value); }

}  // namespace engine
