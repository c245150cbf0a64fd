#include "base/content/WWWUtils.h"

using namespace engine;

namespace {

WebRequest Sending(const char* method, std::string url, std::string body) {
  return {
      .method = method, .address = std::move(url), .body = std::move(body), .contentType = "application/octet-stream"};
}

}  // namespace

WebRequest WWWUtils::Post(std::string url, std::string body) {
  return Sending("POST", std::move(url), std::move(body));
}
WebRequest WWWUtils::Put(std::string url, std::string body) { return Sending("PUT", std::move(url), std::move(body)); }
WebResponse WWWUtils::SendSync(const WebRequest& request) { return Web::SendAndWait(request); }
