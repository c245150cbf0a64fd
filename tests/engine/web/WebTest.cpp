#include <arpa/inet.h>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <httplib.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "TestGame.h"
#include "engine/core/Background.h"
#include "engine/data/Gzip.h"
#include "engine/web/Web.h"

static std::atomic<int> silentlyAsked = 0;

// Names that end in ".silent" are asked of a name server that doesn't answer.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
  if (name && std::string_view(name).ends_with(".silent")) {
    silentlyAsked++;
    std::this_thread::sleep_for(std::chrono::seconds(3));
    return EAI_AGAIN;
  }
  static const auto usual = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  return usual(name, service, hints, found);
}

namespace engine {
namespace {

// Answers each request with a beginning and then endless repetitions of one piece.
class EndlessServer {
 public:
  EndlessServer(std::string beginning, std::string piece, int milliseconds)
      : thread([this, beginning = std::move(beginning), piece = std::move(piece), milliseconds] {
          for (;;) {
            const int connection = accept(listener, nullptr, nullptr);
            if (connection < 0) return;
            const timeval patience{.tv_sec = 3, .tv_usec = 0};  // a server notices late that the other side has gone
            setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
            char asked[4096];
            [[maybe_unused]] const auto size = recv(connection, asked, sizeof asked, 0);
            const auto say = [&](const std::string& text) {
              return send(connection, text.data(), text.size(), MSG_NOSIGNAL) >= 0;
            };
            for (bool isHeard = say(beginning); isHeard && !piece.empty() && !isOver; isHeard = say(piece)) {
              std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
            }
            close(connection);
          }
        }) {}
  ~EndlessServer() {
    isOver = true;
    shutdown(listener, SHUT_RDWR);
    thread.join();
    close(listener);
  }
  std::string Address() const {
    sockaddr_in place{};
    socklen_t size = sizeof place;
    getsockname(listener, reinterpret_cast<sockaddr*>(&place), &size);
    return "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/";
  }

 private:
  static int Listen() {
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in place{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    bind(socket, reinterpret_cast<sockaddr*>(&place), sizeof place);
    listen(socket, 4);
    return socket;
  }
  int listener = Listen();
  std::atomic<bool> isOver = false;
  std::thread thread;
};

class WebTest : public TestGame {
 protected:
  WebTest() {
    server.Get("/hello", [](const httplib::Request& request, httplib::Response& response) {
      response.set_header("X-Seen", request.get_header_value("X-Token"));
      response.set_content("hi " + request.get_param_value("name"), "text/plain");
    });
    server.Post("/echo", [](const httplib::Request& request, httplib::Response& response) {
      response.status = 422;
      response.body = request.body;
      const auto [first, last] = request.headers.equal_range("Content-Type");
      for (auto each = first; each != last; ++each) response.body += each->second;
    });
    server.Get("/away", [](const httplib::Request&, httplib::Response& r) { r.set_redirect("/hello?name=you"); });
    server.Get("/round", [](const httplib::Request&, httplib::Response& r) { r.set_redirect("/round"); });
    server.Get("/round-slowly", [](const httplib::Request&, httplib::Response& response) {
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      response.set_redirect("/round-slowly");
    });
    server.Get("/elsewhere", [](const httplib::Request& request, httplib::Response& response) {
      response.set_redirect(request.get_param_value("to"));
    });
    const auto move = [](const httplib::Request& request, httplib::Response& response) {
      response.set_redirect("/told", std::stoi(request.matches[1]));
    };
    const auto tell = [](const httplib::Request& request, httplib::Response& response) {
      response.set_header("X-Told", request.method + request.get_header_value("Content-Length") + ":" + request.body);
    };
    server.Get(R"(/moved/(\d+))", move).Post(R"(/moved/(\d+))", move).Get("/told", tell).Post("/told", tell);
    server.Get("/headers", TellHeaders);
    server.Get("/packed", [](const httplib::Request&, httplib::Response& response) {
      response.set_header("Content-Encoding", "gzip");
      response.body = Compress("a long list");
    });
    server.Get("/slow", [](const httplib::Request&, httplib::Response&) {
      std::this_thread::sleep_for(std::chrono::milliseconds(600));
    });
    server.Get("/silent", [this](const httplib::Request&, httplib::Response&) {
      isAsked = true;
      while (isAsked) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    });
    port = server.bind_to_any_port("127.0.0.1");
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();  // a server that hasn't started can't be stopped
  }
  ~WebTest() override {
    server.stop();
    thread.join();
  }
  static void TellHeaders(const httplib::Request& request, httplib::Response& response) {
    for (const char* name : {"Authorization", "cookie", "X-Token", "Accept-Language"}) {
      response.body += request.has_header(name) ? std::string(name) + " " : "";
    }
  }
  WebResponse Ask(WebRequest request, const std::string& path) {
    request.address = "http://127.0.0.1:" + std::to_string(port) + path;
    Task<WebResponse> task = Web::Send(request);
    EXPECT_FALSE(task.IsDone());  // an answer never comes within the call
    Step();
    return task.Result();
  }

  httplib::Server server;
  std::thread thread;
  int port = 0;
  std::atomic<bool> isAsked = false;
};

TEST_F(WebTest, ARedirectionIsAskedTheSameOrOnlyForItsPage) {
  struct Case {
    const char *method, *body, *path, *told;
  };
  const Case cases[] = {{"POST", "a", "/moved/307", "POST1:a"},
                        {"POST", "", "/moved/308", "POST0:"},
                        {"POST", "a", "/moved/303", "GET:"},
                        {"HEAD", "", "/moved/303", "HEAD:"}};
  for (const Case& each : cases) {
    const WebResponse response = Ask({.method = each.method, .body = each.body}, each.path);
    EXPECT_EQ(response.Header("X-Told"), each.told) << each.method << each.path << response.error;
  }
}

TEST_F(WebTest, BringsAnswersOfEveryKind) {
  WebResponse hello = Ask({.headers = {{"X-Token", "42"}}}, "/hello?name=Ada");
  EXPECT_TRUE(hello.IsSuccess());
  EXPECT_EQ(hello.body, "hi Ada");
  EXPECT_EQ(hello.Header("x-seen"), "42");

  WebResponse refused = Ask({.method = "POST", .body = "{}"}, "/echo");
  EXPECT_FALSE(refused.IsSuccess());
  EXPECT_EQ(refused.body, "{}application/json");
  const WebRequest table{.method = "POST", .headers = {{"content-type", "text/csv"}, {"X-Token", "42"}}, .body = "1,"};
  EXPECT_EQ(Ask(table, "/echo").body, "1,text/csv");

  const std::string packed("a\0b", 3);
  EXPECT_EQ(Ask({.method = "POST", .body = packed}, "/echo").body, packed + "application/json");

  EXPECT_EQ(Ask({}, "/packed").body, "a long list");
  EXPECT_EQ(Ask({}, "/away").body, "hi you");
  EXPECT_EQ(Ask({.followsRedirects = false}, "/away").status, 302);
  EXPECT_EQ(Ask({}, "/moved/304").status, 304) << "what he has is still right, wherever it is";
  EXPECT_EQ(Ask({.limit = 0.2f}, "/slow").status, 0);
  EXPECT_NE(Ask({.limit = 0.3f}, "/round-slowly").error, "too many redirections") << "the limit is for all of them";
}

TEST_F(WebTest, EndsInTimeWhateverServersDo) {
  const std::string good = "HTTP/1.1 200 OK\r\n";
  struct Case {
    const char* name;
    std::string beginning, piece;
    int milliseconds;
    float limit;
  };
  const Case cases[] = {
      {"head, slowly", good, "X-A: 1\r\n", 20, 0.3f},
      {"head, without end", good, std::string(8000, 'X') + ": 1\r\n", 0, 20},
      {"body, slowly", good + "Content-Length: 100000\r\n\r\n", "a", 20, 0.3f},
      {"body of unknown length, slowly", good + "\r\n", "a", 20, 0.3f},
      {"body of unknown length, without end", good + "\r\n", std::string(1 << 20, 'a'), 0, 20},
      {"length that is none", good + "Content-Length: two\r\n\r\nab", "", 0, 20},
  };
  for (const Case& each : cases) {
    EndlessServer endless(each.beginning, each.piece, each.milliseconds);
    const auto start = std::chrono::steady_clock::now();
    const WebResponse response = Web::SendAndWait({.address = endless.Address(), .limit = each.limit});
    EXPECT_EQ(response.status, 0) << each.name;
    EXPECT_NE(response.error, "") << each.name;
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)) << each.name;
  }
}

TEST_F(WebTest, KeepsSecretsFromOtherHostsAndDoesNotRunInCircles) {
  const std::string own = "http://127.0.0.1:" + std::to_string(port),
                    other = "http://localhost:" + std::to_string(port);
  const WebRequest asked{
      .headers = {{"Authorization", "Bearer x"}, {"Cookie", "a=b"}, {"X-Token", "1"}, {"Accept-Language", "de"}}};
  EXPECT_EQ(Ask(asked, "/elsewhere?to=/headers").body, "Authorization cookie X-Token Accept-Language ");
  EXPECT_EQ(Ask(asked, "/elsewhere?to=" + own + "/headers").body, "Authorization cookie X-Token Accept-Language ");
  EXPECT_EQ(Ask(asked, "/elsewhere?to=" + other + "/headers").body, "Accept-Language ");
  httplib::Server neighbour;  // another server on the same machine
  neighbour.Get("/headers", TellHeaders);
  const std::string door = "http://127.0.0.1:" + std::to_string(neighbour.bind_to_any_port("127.0.0.1"));
  std::thread listening([&neighbour] { neighbour.listen_after_bind(); });
  while (!neighbour.is_running()) std::this_thread::yield();
  EXPECT_EQ(Ask(asked, "/elsewhere?to=" + door + "/headers").body, "Accept-Language ");
  neighbour.stop();
  listening.join();
  EXPECT_EQ(Ask({}, "/round").error, "too many redirections");
  EXPECT_EQ(Ask({}, "/elsewhere?to=file:///etc/passwd").status, 0);
}

TEST_F(WebTest, LetsTheProgramEndAtOnce) {
  const auto start = std::chrono::steady_clock::now();
  Web::Send({.address = "http://127.0.0.1:" + std::to_string(port) + "/silent"});
  while (!isAsked) std::this_thread::yield();
  Restart();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));  // its limit is 30 seconds
  isAsked = false;
}

TEST_F(WebTest, SilentServersHoldUpNobodyElse) {
  const EndlessServer silent("HTTP/1.1 200 OK\r\n", "X-A: 1\r\n", 20);
  Background::SetWaiting(false);
  for (int i = 0; i < 8; i++) Web::Send({.address = silent.Address(), .limit = 5});
  const auto hello = Web::Send({.address = "http://127.0.0.1:" + std::to_string(port) + "/hello?name=Ada"});
  const auto start = std::chrono::steady_clock::now();
  while (!hello.IsDone() && std::chrono::steady_clock::now() - start < std::chrono::seconds(4)) Step();
  ASSERT_TRUE(hello.IsDone());
  EXPECT_EQ(hello.Result().body, "hi Ada");
}

TEST_F(WebTest, CanBeWaitedFor) {
  const std::string server = "http://127.0.0.1:" + std::to_string(port);
  EXPECT_EQ(Web::SendAndWait({.address = server + "/hello?name=Ada"}).body, "hi Ada");
  EXPECT_NE(Web::SendAndWait({.address = "ftp://127.0.0.1/x"}).error, "");
}

TEST_F(WebTest, AsksNobodyInBetween) {
  setenv("http_proxy", "http://127.0.0.1:1", 1);
  EXPECT_EQ(Ask({}, "/hello?name=Ada").body, "hi Ada");
  unsetenv("http_proxy");
}

TEST_F(WebTest, TellsWhyThereIsNoAnswer) {
  for (const char* address : {"ftp://127.0.0.1/x", "nonsense", "http://127.0.0.1:1/"}) {
    Task<WebResponse> task = Web::Send({.address = address});
    Step();
    EXPECT_EQ(task.Result().status, 0);
    EXPECT_NE(task.Result().error, "") << address;
  }
}

TEST_F(WebTest, SurvivesAddressesWithImpossiblePorts) {
  const std::string address = "http://127.0.0.1:99999999999/";
  EXPECT_EQ(Ask({}, "/elsewhere?to=" + address).status, 0);
  EXPECT_EQ(Web::SendAndWait({.address = address}).status, 0);
}

TEST_F(WebTest, SurvivesAnEndlessStatusLine) {
  EndlessServer endless("HTTP/1.1 200 " + std::string(1 << 20, 'a') + "\r\nContent-Length: 2\r\n\r\nab", "", 0);
  const WebResponse response = Web::SendAndWait({.address = endless.Address(), .limit = 5});
  EXPECT_TRUE(response.status == 0 || response.body == "ab");
}

TEST_F(WebTest, DoesNotWaitForSilentNameServers) {
  const auto start = std::chrono::steady_clock::now();
  silentlyAsked = 0;
  Web::SendAndWait({.address = "http://game.silent/", .limit = 0.2f});
  EXPECT_EQ(silentlyAsked, 1);
  Web::Send({.address = "http://game.silent/"});
  while (silentlyAsked < 2) std::this_thread::yield();
  Restart();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

}  // namespace
}  // namespace engine
