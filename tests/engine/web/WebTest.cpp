#include <gtest/gtest.h>
#include <httplib.h>

#include <atomic>
#include <thread>

#include "TestGame.h"
#include "engine/web/Web.h"

namespace engine {
namespace {

class WebTest : public TestGame {
 protected:
  WebTest() {
    server.Get("/hello", [](const httplib::Request& request, httplib::Response& response) {
      response.set_header("X-Seen", request.get_header_value("X-Token"));
      response.set_content("hi " + request.get_param_value("name"), "text/plain");
    });
    server.Post("/echo", [](const httplib::Request& request, httplib::Response& response) {
      response.status = 422;
      response.set_content(request.body + request.get_header_value("Content-Type"), "text/plain");
    });
    server.Get("/away", [](const httplib::Request&, httplib::Response& r) { r.set_redirect("/hello?name=you"); });
    server.Get("/slow", [](const httplib::Request&, httplib::Response&) {
      std::this_thread::sleep_for(std::chrono::milliseconds(600));
    });
    server.Get("/silent", [this](const httplib::Request&, httplib::Response&) {
      isAsked = true;
      while (isAsked) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    });
    port = server.bind_to_any_port("127.0.0.1");
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();  // stopping it earlier would do nothing
  }
  ~WebTest() override {
    server.stop();
    thread.join();
  }
  WebResponse Ask(WebRequest request, const std::string& path) {
    request.address = "http://127.0.0.1:" + std::to_string(port) + path;
    Task<WebResponse> task = Web::Send(request);
    EXPECT_FALSE(task.IsDone());  // never inside the call
    Step();
    return task.Result();
  }

  httplib::Server server;
  std::thread thread;
  int port = 0;
  std::atomic<bool> isAsked = false;
};

TEST_F(WebTest, BringsAnswersOfEveryKind) {
  WebResponse hello = Ask({.headers = {{"X-Token", "42"}}}, "/hello?name=Ada");
  EXPECT_TRUE(hello.IsSuccess());
  EXPECT_EQ(hello.body, "hi Ada");
  EXPECT_EQ(hello.Header("x-seen"), "42");

  WebResponse refused = Ask({.method = "POST", .body = "{}"}, "/echo");
  EXPECT_FALSE(refused.IsSuccess());
  EXPECT_EQ(refused.body, "{}application/json");

  EXPECT_EQ(Ask({}, "/away").body, "hi you");
  EXPECT_EQ(Ask({.followsRedirects = false}, "/away").status, 302);
  EXPECT_EQ(Ask({.limit = 0.2f}, "/slow").status, 0);
}

TEST_F(WebTest, LetsTheProgramEndAtOnce) {
  const auto start = std::chrono::steady_clock::now();
  Web::Send({.address = "http://127.0.0.1:" + std::to_string(port) + "/silent"});
  while (!isAsked) std::this_thread::yield();
  Restart();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500));
  isAsked = false;
}

TEST_F(WebTest, CanBeWaitedFor) {
  const std::string server = "http://127.0.0.1:" + std::to_string(port);
  EXPECT_EQ(Web::SendAndWait({.address = server + "/hello?name=Ada"}).body, "hi Ada");
  EXPECT_NE(Web::SendAndWait({.address = "ftp://127.0.0.1/x"}).error, "");
}

TEST_F(WebTest, TellsWhyThereIsNoAnswer) {
  for (const char* address : {"ftp://127.0.0.1/x", "nonsense", "http://127.0.0.1:1/"}) {
    Task<WebResponse> task = Web::Send({.address = address});
    Step();
    EXPECT_EQ(task.Result().status, 0);
    EXPECT_NE(task.Result().error, "") << address;
  }
}

}  // namespace
}  // namespace engine
