#include "engine/web/Web.h"

#include <httplib.h>

#include "engine/core/Background.h"
#include "engine/core/Static.h"
#include "engine/data/Text.h"

namespace engine {
namespace {

Static<Web::Answering> answering;

using Microseconds = std::chrono::microseconds;
constexpr Microseconds kConnectLimit = std::chrono::seconds(10);  // nothing can interrupt this part

const WebResponse kRefused{.error = "only http and https addresses can be asked"};

bool CanBeAsked(const std::string& address) {
  return address.starts_with("http://") || address.starts_with("https://");
}

size_t PathIn(const std::string& address) {
  return std::min(address.find_first_of("/?", address.find("://") + 3), address.size());
}

WebResponse Fetch(httplib::Client& client, const WebRequest& request) {
  WebResponse response;
  if (!client.is_valid()) {
    response.error = "the address is not valid";
    return response;
  }
  const Microseconds limit(static_cast<int64_t>(request.limit * 1e6f));
  client.set_connection_timeout(std::min(limit, kConnectLimit));
  client.set_read_timeout(limit);
  client.set_write_timeout(limit);
  client.set_follow_location(request.followsRedirects);

  httplib::Request sent;
  sent.method = request.method;
  sent.path = request.address.substr(PathIn(request.address));
  if (!sent.path.starts_with('/')) sent.path.insert(0, "/");
  for (const auto& [name, value] : request.headers) sent.headers.emplace(name, value);
  sent.body = request.body;
  if (!request.body.empty() && !sent.has_header("Content-Type")) sent.set_header("Content-Type", request.contentType);
  const auto end = std::chrono::steady_clock::now() + limit;
  sent.progress = [end](uint64_t, uint64_t) { return std::chrono::steady_clock::now() < end; };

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
  if (!CanBeAsked(request.address)) return Background::Run<WebResponse>([] { return kRefused; });
  const auto client = std::make_shared<httplib::Client>(request.address.substr(0, PathIn(request.address)));
  return Background::Run<WebResponse>([client, request = std::move(request)] { return Fetch(*client, request); },
                                      [client] { client->stop(); });
}

WebResponse Web::SendAndWait(const WebRequest& request) {
  if (!CanBeAsked(request.address)) return kRefused;
  httplib::Client client(request.address.substr(0, PathIn(request.address)));
  return Fetch(client, request);
}

void Web::AnswerWith(Answering value) { answering = std::move(value); }

}  // namespace engine
