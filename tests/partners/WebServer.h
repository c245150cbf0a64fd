#pragma once
#include <httplib.h>

#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A real web server on this machine that notes what it is asked, and answers as the test says.
class WebServer {
 public:
  WebServer() {
    const auto answer = [this](const httplib::Request& request, httplib::Response& response) {
      const std::lock_guard guard(lock);
      requests.push_back(request);
      response.status = status;
      if (!redirect.empty()) response.set_redirect(redirect);
      response.body = body;
      while (isSilent) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    server.Get(".*", answer);
    server.Post(".*", answer);
    port = server.bind_to_any_port("127.0.0.1");
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();
  }
  ~WebServer() { Stop(); }

  void Stop() {
    isSilent = false;
    server.stop();
    if (thread.joinable()) thread.join();
  }
  std::string Address() const { return "http://127.0.0.1:" + std::to_string(port); }
  size_t Count() {
    const std::lock_guard guard(lock);
    return requests.size();
  }

  // Set these only while no request runs.
  int status = 200;
  std::string body, redirect;
  std::atomic<bool> isSilent = false;
  std::vector<httplib::Request> requests;

 private:
  httplib::Server server;
  std::mutex lock;
  std::thread thread;
  int port = 0;
};
