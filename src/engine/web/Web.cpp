#include "engine/web/Web.h"

#include <httplib.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "engine/core/Background.h"
#include "engine/core/Static.h"
#include "engine/data/Text.h"
#include "engine/web/Received.h"

namespace engine {
namespace {

Static<Web::Answering> answering;

using Clock = std::chrono::steady_clock;
constexpr size_t kLargestBody = 64 << 20;
constexpr size_t kLargestHead = 16 << 20;  // and what the system has received meanwhile
constexpr std::chrono::milliseconds kBetweenLooks(10);
constexpr int kMostRedirects = 5;
constexpr float kLongestLimit = 3600;

bool CanBeAsked(const std::string& address) {
  return address.starts_with("http://") || address.starts_with("https://");
}

size_t PathIn(const std::string& address) {
  return std::min(address.find_first_of("/?", address.find("://") + 3), address.size());
}
std::string HostOf(const std::string& address) { return address.substr(0, PathIn(address)); }

// Where a redirection leads, as seen from the address that gave it.
std::string Follow(const std::string& address, std::string_view location) {
  location = location.substr(0, location.find('#'));
  if (location.find("://") < location.find_first_of("/?")) return std::string(location);
  if (location.starts_with("//")) return address.substr(0, address.find("//")).append(location);
  if (location.starts_with('/')) return HostOf(address).append(location);
  const std::string path = address.substr(0, std::min(address.find('?'), address.size()));
  if (location.starts_with('?')) return path + std::string(location);
  const size_t folder = path.rfind('/');
  return (folder < PathIn(path) ? path + "/" : path.substr(0, folder + 1)).append(location);
}

bool IsNumber(std::string_view text) {
  return !text.empty() && text.find_first_not_of("0123456789") == std::string_view::npos;
}

// One request with all its redirections. It ends in time, whatever the servers do: the library's own limits begin anew
// with every byte, so the connection is shut from outside.
class Exchange {
 public:
  explicit Exchange(WebRequest value) : request(std::move(value)) {}
  ~Exchange() { Drop(); }
  Exchange(const Exchange&) = delete;
  Exchange& operator=(const Exchange&) = delete;

  WebResponse Run() {
    const float limit = std::clamp(request.limit, 0.0f, kLongestLimit);
    end = Clock::now() + std::chrono::milliseconds(static_cast<int64_t>(limit * 1000));
    std::thread watch([this] { Watch(); });
    WebResponse response = RunAll();
    {
      const std::lock_guard lock(mutex);
      isOver = true;
    }
    changed.notify_all();
    watch.join();
    return response;
  }

  void Stop() {  // from any thread
    const std::lock_guard lock(mutex);
    isStopped = true;
    changed.notify_all();
  }

 private:
  void Watch() {
    std::unique_lock lock(mutex);
    while (!isOver) {
      const bool isFlooded = isReadingHead && connection >= 0 && BytesReceived(connection) > kLargestHead;
      if (isFlooded || Clock::now() >= end) isStopped = true;
      // Again and again: the next connection may just be opening.
      if (isStopped && connection >= 0) shutdown(connection, SHUT_RDWR);
      changed.wait_for(lock, kBetweenLooks);
    }
  }

  bool IsStopped() {
    const std::lock_guard lock(mutex);
    return isStopped;
  }

  // A duplicate, as the library may close its own at any time and the number then means another one.
  void Hold(int socket) {
    const std::lock_guard lock(mutex);
    Drop();
    connection = dup(socket);
  }
  void Drop() {
    if (connection >= 0) close(connection);
    connection = -1;
  }

  WebResponse RunAll() {
    for (int redirects = 0;; redirects++) {
      WebResponse response = RunOne();
      if (IsStopped()) return {.error = "no whole answer in time"};
      const std::string location = response.Header("Location");
      const bool leadsOn = response.status > 300 && response.status < 400 && response.status != 304;
      if (!request.followsRedirects || !leadsOn || location.empty()) return response;
      if (redirects == kMostRedirects) return {.error = "too many redirections"};
      const std::string next = Follow(request.address, location);
      if (!CanBeAsked(next)) return {.error = "redirected to what is no web address"};
      if (request.address.starts_with("https:") && !next.starts_with("https:")) {
        return {.error = "redirected from a secure address to an open one"};
      }
      if (HostOf(next) != HostOf(request.address)) {
        std::erase_if(request.headers, [](const auto& header) {
          return EqualsIgnoringCase(header.first, "Authorization") || EqualsIgnoringCase(header.first, "Cookie");
        });
      }
      if (response.status == 303 && request.method != "HEAD") {
        request.method = "GET";
        request.body.clear();
      }
      request.address = next;
    }
  }

  WebResponse RunOne() {
    WebResponse response;
    httplib::Client client(HostOf(request.address));
    if (!client.is_valid()) return {.error = "the address is not valid"};
    const auto left = std::max(end - Clock::now(), Clock::duration(std::chrono::milliseconds(1)));
    client.set_connection_timeout(left);
    client.set_read_timeout(left);
    client.set_write_timeout(left);
    client.set_socket_options([this](int socket) { Hold(socket); });

    httplib::Request sent;
    sent.method = request.method;
    sent.path = request.address.substr(PathIn(request.address));
    if (!sent.path.starts_with('/')) sent.path.insert(0, "/");
    for (const auto& [name, value] : request.headers) sent.headers.emplace(name, value);
    sent.body = request.body;
    if (!request.body.empty() && !sent.has_header("Content-Type")) sent.set_header("Content-Type", request.contentType);
    sent.response_handler = [this, &response](const httplib::Response& head) {
      isReadingHead = false;
      const std::string length = head.get_header_value("Content-Length");
      if (head.has_header("Content-Length") && !IsNumber(length)) response.error = "the answer's length is no number";
      return response.error.empty();
    };
    sent.content_receiver = [&response](const char* data, size_t size, uint64_t, uint64_t) {
      if (response.body.size() + size > kLargestBody) response.error = "the answer is too large";
      if (response.error.empty()) response.body.append(data, size);
      return response.error.empty();
    };

    isReadingHead = true;
    const httplib::Result result = client.send(sent);
    if (!response.error.empty()) return {.error = response.error};
    if (!result) return {.error = httplib::to_string(result.error())};
    response.status = result->status;
    response.headers.assign(result->headers.begin(), result->headers.end());
    return response;
  }

  WebRequest request;
  Clock::time_point end;
  std::mutex mutex;
  std::condition_variable changed;
  bool isOver = false, isStopped = false;
  int connection = -1;
  std::atomic<bool> isReadingHead = false;
};

const WebResponse kRefused{.error = "only http and https addresses can be asked"};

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
  const auto exchange = std::make_shared<Exchange>(std::move(request));
  return Background::Run<WebResponse>([exchange] { return exchange->Run(); }, [exchange] { exchange->Stop(); });
}

WebResponse Web::SendAndWait(const WebRequest& request) {
  return CanBeAsked(request.address) ? Exchange(request).Run() : kRefused;
}

void Web::AnswerWith(Answering value) { answering = std::move(value); }

}  // namespace engine
