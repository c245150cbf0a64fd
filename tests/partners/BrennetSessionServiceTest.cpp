#include <filesystem>

#include "base/settings/OrvellLog.h"
#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "partners/BrennetAppConfiguration.h"
#include "partners/BrennetSessionService.h"
#include "partners/PartnersTest.h"
#include "partners/ServerRequestHandler.h"

using namespace engine;
using namespace orvell;

namespace {

class BrennetSessionServiceTest : public PartnersTest {
 protected:
  static std::string Account() { return Session().GetBrennetAccountId(); }
};

TEST_F(BrennetSessionServiceTest, ThePlayerStaysTheSameUntilThePublisherForgetsHim) {
  const std::string local = BrennetSessionService::CurrentUserId();
  EXPECT_TRUE(local.starts_with("Local-"));
  EXPECT_EQ(local.size(), 6 + 36);
  Files::Write(BrennetSessionService::UserDataPath() + "/note", "mine");
  Time::SetScale(0);
  Login();
  EXPECT_TRUE(IsLoggedIn());
  const std::string account = Account(), customer = Preferences::GetText("LastCustomerId");
  EXPECT_EQ(BrennetSessionService::CurrentUserId(), account);
  EXPECT_EQ(Files::Read(BrennetSessionService::UserDataPath() + "/note"), "mine");

  StartAgain();
  EXPECT_FALSE(Session().IsAlive());
  Login();
  EXPECT_EQ(Account(), account);
  EXPECT_EQ(BrennetSessionService::BrennetSessionCount(), 2);
  EXPECT_FALSE(Preferences::Has("PreviousCustomerId"));

  StartAgain();
  std::filesystem::remove_all(Folder() + "/Brennet");
  Login();
  EXPECT_NE(Account(), account);
  EXPECT_EQ(Preferences::GetText("PreviousCustomerId"), customer);

  BrennetSessionService::DeleteCurrentUser();
  EXPECT_FALSE(Preferences::Has("PreviousCustomerId"));
  StartAgain();
  EXPECT_FALSE(Preferences::Has("PreviousCustomerId")) << "for good";
  EXPECT_NE(BrennetSessionService::CurrentUserId(), local);
}

TEST_F(BrennetSessionServiceTest, ADamagedAccountIsReplaced) {
  Log::Capture log;
  Files::Write(Folder() + "/Brennet/account.json", "{ damaged");
  const Task<> init = Session().Init();
  Login();
  Step(3);
  EXPECT_TRUE(init.IsDone());
  EXPECT_TRUE(IsLoggedIn());
  EXPECT_EQ(BrennetSessionService::CurrentUserId(), Account());
  EXPECT_EQ(BrennetSessionService::BrennetSessionCount(), 1);
}

TEST_F(BrennetSessionServiceTest, TriesAgainUntilThePublisherAnswers) {
  for (int i = 0; i < 2; i++) AnswerNext("Session.RegisterPlayer", {.error = 1});
  const Task<> init = Session().Init();
  Session().StartLogin();
  Step(3);
  EXPECT_TRUE(init.IsDone());  // the game's start goes on without a login
  EXPECT_FALSE(Session().IsReady());
  StepSeconds(1.1);
  EXPECT_FALSE(IsLoggedIn());
  StepSeconds(2.2);
  EXPECT_TRUE(IsLoggedIn());
  StepSeconds(20);
  EXPECT_EQ(BrennetSessionService::BrennetSessionCount(), 1);
}

TEST_F(BrennetSessionServiceTest, ALoginWithoutSettingsDoesntCountAndCanBeRepeated) {
  AnswerNext("AppConfiguration.Fetch", {.error = 3});
  Login();
  EXPECT_TRUE(Session().IsReady());
  EXPECT_FALSE(IsLoggedIn());
  Session().RetryLogin(false, false);
  EXPECT_TRUE(Get<BrennetHandler>().IsLoginInProgress());
  Step(5);
  EXPECT_TRUE(IsLoggedIn());
  Session().RetryLogin(false, false);  // does nothing: the player is logged in
  Step(5);
  EXPECT_EQ(BrennetSessionService::BrennetSessionCount(), 2);
  Session().RetryLogin(true, false);
  Step(5);
  EXPECT_TRUE(IsLoggedIn());
  EXPECT_EQ(BrennetSessionService::BrennetSessionCount(), 3);
}

TEST_F(BrennetSessionServiceTest, APublisherWhoNeverAnswersHoldsUpNobody) {
  for (const char* question : {"Session.RegisterPlayer", "Session.Restore"}) {
    AnswerNext(question, {.isLost = true});
    Login();
    StepSeconds(29);
    EXPECT_TRUE(Get<BrennetHandler>().IsLoginInProgress()) << question;
    StepSeconds(5);
    EXPECT_TRUE(IsLoggedIn()) << question;
    AnswerNext("ErasureDialog.Initialize", {.isLost = true});
    const Task<> check = Session().CheckErasure();
    StepSeconds(5.1);
    EXPECT_TRUE(check.IsDone());
    StartAgain();
  }
  EXPECT_EQ(BrennetSessionService::BrennetSessionCount(), 2);
}

// The content service does this when it has waited for long.
TEST_F(BrennetSessionServiceTest, AnotherInitDisturbsNeitherALoginNorItsPlayer) {
  AnswerNext("Session.RegisterPlayer", {.after = 1});
  const Task<> first = Session().Init();
  Session().StartLogin();
  Step();
  const Task<> second = Session().Init();
  Session().StartLogin();
  StepSeconds(1.2);
  EXPECT_TRUE(first.IsDone() && second.IsDone());
  EXPECT_TRUE(IsLoggedIn());
  const std::string account = Account();
  EXPECT_TRUE(Session().Init().IsDone());
  EXPECT_EQ(Session().Session()->GetAccountId(), account);
  EXPECT_EQ(BrennetSessionService::BrennetSessionCount(), 1);
}

TEST_F(BrennetSessionServiceTest, BeginsAnewFromAnyState) {
  AnswerNext("Session.RegisterPlayer", {.isLost = true});
  const Task<> init = Session().Init();
  Session().StartLogin();
  StepSeconds(5);
  EXPECT_TRUE(Get<BrennetHandler>().IsLoginInProgress());
  Get<BrennetHandler>().Reload();
  Step(5);
  EXPECT_TRUE(init.HasFailed());
  EXPECT_TRUE(IsLoggedIn());
  Get<BrennetHandler>().CleanUp();
  Get<BrennetHandler>().CleanUp();
  EXPECT_FALSE(Session().IsAlive());
  EXPECT_FALSE(Session().Session());
}

TEST_F(BrennetSessionServiceTest, ErasesThePlayerAtThePublisherOnly) {
  int restarts = 0;
  Get<BrennetHandler>().RestartFromSplashScreenAction.Add({}, [&restarts] { restarts++; });
  {
    Log::Capture log;
    Session().EraseUser();
    EXPECT_TRUE(log.Contains("Brennet session is not ready!"));
  }
  EXPECT_EQ(restarts, 0);
  Login();
  const std::string account = Account();
  const Task<> check = Session().CheckErasure();
  Step(2);
  EXPECT_TRUE(check.IsDone());
  Session().EraseUser();
  EXPECT_EQ(restarts, 1);
  StartAgain();
  Login();
  EXPECT_NE(Account(), account);
}

struct GameRequestCase {
  const char* name;
  int failures;  // how many logins fail first
  RequestType type;
  double seconds;
  std::optional<GameRequestError> error;  // nothing while the request still waits
};
class GameRequestTest : public PartnersTest, public testing::WithParamInterface<GameRequestCase> {};

TEST_P(GameRequestTest, LogsThePlayerInFirst) {
  for (int i = 0; i < GetParam().failures; i++) AnswerNext("Session.RegisterPlayer", {.error = 1});
  const auto request = std::make_shared<RequestPublicPlayerProgress>("7");
  const Task<> run = Get<ServerRequestHandler>().Run(request, GetParam().type);
  StepSeconds(GetParam().seconds);
  EXPECT_EQ(run.IsDone(), GetParam().error.has_value());
  if (GetParam().error) EXPECT_EQ(request->ErrorCode, *GetParam().error);
}
INSTANTIATE_TEST_SUITE_P(
    Requests, GameRequestTest,
    testing::Values(GameRequestCase{"Usual", 0, RequestType::Optional, 0.2, GameRequestError::NoError},
                    GameRequestCase{"Optional", 9, RequestType::Optional, 0.2, GameRequestError::BrennetError},
                    GameRequestCase{"Mandatory", 3, RequestType::Mandatory, 0.5, GameRequestError::NoError},
                    GameRequestCase{"Hopeless", 9999, RequestType::Wallet, 5, std::nullopt}),
    [](const auto& info) { return info.param.name; });

TEST_F(BrennetSessionServiceTest, APausedRunHoldsUpNoLogin) {
  Time::SetScale(0);
  AnswerNext("AppConfiguration.Fetch", {.isLost = true});
  Login();
  StepSeconds(8);
  EXPECT_FALSE(Get<BrennetHandler>().IsLoginInProgress());
}

TEST_F(BrennetSessionServiceTest, AttemptsDontPileUpWhileNoneSucceeds) {
  for (int i = 0; i < 9999; i++) AnswerNext("Session.RegisterPlayer", {.error = 1});
  Get<ServerRequestHandler>().Run(std::make_shared<RequestPublicPlayerProgress>("7"), RequestType::Mandatory);
  StepSeconds(20);
  EXPECT_LT(Tasks::Count(), 20);
}

TEST_F(BrennetSessionServiceTest, FindsProgressWithoutTellingTheCredentials) {
  Log::Capture log;
  OrvellLog::SetLogLevel(OrvellLogLevel::DEBUG);
  Login();
  const auto choose = []() -> Task<CloudProgress> { co_return CloudProgress::Remote; };
  const brennet::NetworkCredentials credentials{"Club", "club", "secret"};
  EXPECT_EQ(ResultOf(Session().CheckForExistingProgress(credentials, choose)), CloudProgress::NotFound);
  AnswerNext("Session.FindPlayer", {.error = 7});
  EXPECT_EQ(ResultOf(Session().CheckForExistingProgress(credentials, choose)), CloudProgress::Error);

  const std::string file = Folder() + "/Brennet/account.json";
  std::string text = *Files::Read(file);
  text.insert(text.find("[") + 1, "\"club\"");
  Files::Write(file, text);
  StartAgain();
  Login();
  EXPECT_TRUE(Session().IsNetworkConnected("club"));
  EXPECT_FALSE(Session().IsNetworkConnected("another"));
  EXPECT_EQ(ResultOf(Session().CheckForExistingProgress(credentials, choose)), CloudProgress::Remote);
  Session().RemoveNetwork("club");
  Step(2);
  EXPECT_FALSE(Session().IsAnyNetworkConnected());
  StartAgain();
  Login();
  EXPECT_FALSE(Session().IsAnyNetworkConnected() || Session().IsNetworkConnected("club")) << "for good";
  EXPECT_FALSE(log.Contains("secret"));
}

}  // namespace
