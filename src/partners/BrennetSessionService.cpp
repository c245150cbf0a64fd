#include "partners/BrennetSessionService.h"

#include <algorithm>
#include <filesystem>

#include "base/settings/BuildInfo.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "partners/BrennetAppConfiguration.h"
#include "partners/BrennetHandler.h"
#include "partners/ServerRequestHandler.h"
#include "partners/brennet/Privacy.h"
#include "partners/brennet/Server.h"

using namespace engine;

namespace orvell {

namespace {

constexpr const char *kTag = "BrennetSessionService", *kLastUser = "LastUserId", *kLastCustomer = "LastCustomerId",
                     *kPreviousCustomer = "PreviousCustomerId", *kSessionCount = "BrennetSessionCount",
                     *kAccount = "OrvellGames.Framework.Brennet.Session.AccountId", *kLocal = "Local-";

constexpr float kLoginLimit = 30, kErasureLimit = 5;  // seconds

void Log(const std::string& message) { OrvellLog::Log(kTag, message); }
void SavePreferences() {
  Guarded(kTag, [] { Preferences::Save(); });  // unsaved ones stay in memory, and are written later
}

BrennetHandler& Handler() { return *Services::Find<BrennetHandler>(); }

// Tells everybody that a login is under way, until it has ended in whichever way.
class LoginInProgress {
 public:
  LoginInProgress() : handler(Handler().shared_from_this()) { handler->SetIsLoginInProgress(true); }
  ~LoginInProgress() { handler->SetIsLoginInProgress(false); }
  LoginInProgress(const LoginInProgress&) = delete;
  LoginInProgress& operator=(const LoginInProgress&) = delete;

 private:
  std::shared_ptr<BrennetHandler> handler;
};

}  // namespace

BrennetSessionService::BrennetSessionService() {
  backoffCall->Init("HandleSession", [this] { HandleSession(); });
}

void BrennetSessionService::CreateSession() {
  const OrvellFrameworkSettings& settings = OrvellFramework::Settings();
  session = std::make_shared<brennet::Session>(
      brennet::IdentitySessionParameters{.ServerUrl = brennet::ServicesSettings::Shipped()->cloudHost,
                                         .ClientId = settings.clientId.value_or(""),
                                         .ClientSecret = settings.clientSecret.value_or(""),
                                         .ClientVersion = Device::Version(),
                                         .BuildId = std::to_string(BuildInfo::number()),
                                         .DistributionChannel = "GooglePlay"});
}

// A session in use stays: its player would be logged out.
Task<> BrennetSessionService::Init() {
  if (isReady) co_return;
  if (!Handler().IsLoginInProgress()) CreateSession();
  if (reported.IsDone()) reported = Completion<>();
  co_await reported;
}

Task<> BrennetSessionService::DoLogin() {
  Log("Starting Brennet DoLogin");
  if (Handler().IsLoginInProgress()) {
    Log("Trying to DoLogin multiple times! Abort!");
    co_return;
  }
  login = LogIn();
  co_await login;
}

// A login counts only with the publisher's settings, whether fresh or kept.
Task<> BrennetSessionService::LogIn() {
  const LoginInProgress mark;
  if (!session) CreateSession();
  const bool hasSession = brennet::Session::HasRestorableSession();
  Log(std::string("Has restorable session: ") + (hasSession ? "True" : "False"));
  co_await (hasSession ? RestoreSession() : RegisterPlayer());
  if (Handler().IsSessionLoggedIn()) OnBrennetLogin();
  auto& configuration = *Services::Find<BrennetAppConfiguration>();
  co_await configuration.Init();
  if (configuration.CurrentAppConfigStatus == AppConfigStatus::None) Handler().SetIsLoggedIn(false);
  if (Handler().IsSessionLoggedIn()) {
    Log(fmt::format("Session logged in. AccountId: {}\nSession hash: {}", GetBrennetAccountId(),
                    std::hash<brennet::Session*>()(session.get())));
  }
}

// A publisher who never answers is as good as no network. A late answer doesn't count: another attempt may be on.
Task<brennet::Session::Failure> BrennetSessionService::WithinLimit(Task<Failure> answer) {
  try {
    co_return co_await WithTimeout(answer, kLoginLimit, &Time::UnscaledNow);
  } catch (const TimedOut&) {
    answer.Cancel();
  }
  co_return brennet::Session::ErrorCode::ErrorNetworkFailure;
}

// An account that can't be restored for good is replaced by a new one.
Task<> BrennetSessionService::RestoreSession() {
  const Failure failure = co_await WithinLimit(session->Restore());
  if (!failure) {
    TakeSuccess("Brennet.Session successfully initialized. Player restored");
  } else if (*failure == brennet::Session::ErrorCode::ErrorOtherReason) {
    Log("Failed to initialize Session, restore failed: " + EnumName(*failure));
    reported.Set();
    co_await RegisterPlayer();
  } else {
    TakeFailure("Failed to initialize Session, restore failed: " + EnumName(*failure));
  }
}

Task<> BrennetSessionService::RegisterPlayer() {
  const Failure failure = co_await WithinLimit(session->RegisterPlayer());
  if (failure) {
    TakeFailure("Failed to init Session, unable to register player: " + EnumName(*failure));
  } else {
    TakeSuccess("Brennet.Session successfully initialized. Player registered.");
  }
}

void BrennetSessionService::TakeSuccess(const std::string& message) {
  backoffCall->Stop();
  Log(message);
  isReady = true;
  Preferences::SetText(kAccount, session->GetAccountId());
  Handler().SetIsLoggedIn(true);
  reported.Set();
}

void BrennetSessionService::TakeFailure(const std::string& message) {
  Log(message);
  reported.Set();
  TryAgainLater();
}

// If several logins fail, only the last one plans another attempt.
void BrennetSessionService::TryAgainLater() {
  nextAttempt.Cancel();
  nextAttempt = backoffCall->Restart();
}

// Plans the next attempt. While another login runs it waits on, since that may fail, too.
void BrennetSessionService::HandleSession() {
  if (Handler().IsLoginInProgress()) {
    TryAgainLater();
  } else {
    DoLogin();
  }
}

void BrennetSessionService::OnBrennetLogin() {
  const std::string account = GetBrennetAccountId(), user = CurrentUserId();
  Log("Brennet login to account " + account + ", local current user is " + user);
  if (account.empty()) return OrvellLog::LogW(kTag, "Invalid state: Brennet logged in but account Id is empty!");
  if (user.starts_with(kLocal) && Files::IsPlainName(account) && Files::IsPlainName(user)) {
    const std::string target = PersistentDataPath() + "/" + account;
    std::error_code ignored;
    if (!Files::Exists(target)) std::filesystem::rename(UserDataPath(), target, ignored);
  }
  const brennet::Player* player = session->GetCurrentPlayer();
  const std::string customer = player ? player->CustomerId : "", last = Preferences::GetText(kLastCustomer);
  if (!last.empty() && last != customer) {
    Log("Account switched from " + last + " to " + customer);
    Preferences::SetText(kPreviousCustomer, last);
  }
  Preferences::SetText(kLastUser, account);
  Preferences::SetText(kLastCustomer, customer);
  Preferences::SetInt(kSessionCount, BrennetSessionCount() + 1);
  SavePreferences();
}

Task<> BrennetSessionService::RetryLogin(bool force, bool forceFetchAssets) {
  if (force) Handler().SetIsLoggedIn(false);
  const bool isLoggedIn = Handler().IsSessionLoggedIn();
  if ((isLoggedIn && !forceFetchAssets) || Handler().IsLoginInProgress()) co_return;
  Log(isLoggedIn ? "RetryLogin - already logged in - fetching assets retry" : "RetryLogin");
  co_await DoLogin();
}

void BrennetSessionService::Dispose() {
  isReady = false;
  login.Cancel();
  backoffCall->Stop();
  if (session) session->Dispose();
  session = nullptr;
  reported = Completion<>();  // cancels whoever waits for the old login
}

Task<std::shared_ptr<brennet::Session>> BrennetSessionService::WhenReady() {
  co_await WaitUntil([this] { return isReady; });
  co_return session;
}

Task<> BrennetSessionService::CheckErasure() {
  co_await WhenReady();
  if (CurrentUserLoginStatus == UserLoginStatus::NewUser) {
    engine::Log::Info("CheckGDPR not checking erasure for new user");
    co_return;
  }
  engine::Log::Info("GDPR Erasure dialog");
  const auto dialog = std::make_shared<brennet::ErasureDialog>();
  try {
    const auto reason = co_await WithTimeout(dialog->Initialize(), kErasureLimit, &Time::UnscaledNow);
    engine::Log::Info("GDPR Erasure dialog failed: {}", EnumName(reason));
  } catch (const TimedOut&) {  // the game begins without the login
    engine::Log::Info("GDPR Erasure dialog failed: no answer");
  }
}

void BrennetSessionService::EraseUser() {
  if (!isReady) return OrvellLog::LogE(kTag, "Erasing process is canceled. Brennet session is not ready!");
  OrvellFramework::SetUserProperties({});  // forgets what the publisher knew of the player
  brennet::PrivacyWeb::Open();
  Handler().RestartFromSplashScreen();
}

std::string BrennetSessionService::GetBrennetAccountId() const {
  const std::string own = session ? session->GetAccountId() : "";
  return own.empty() ? Preferences::GetText(kAccount) : own;
}

std::string BrennetSessionService::CurrentUserId() {
  if (Preferences::GetText(kLastUser).empty()) SetCurrentUserId(kLocal + brennet::NewGuid());
  return Preferences::GetText(kLastUser);
}

void BrennetSessionService::SetCurrentUserId(const std::string& value) {
  if (value.empty()) return;
  Preferences::SetText(kLastUser, value);
  SavePreferences();
}

int BrennetSessionService::BrennetSessionCount() { return Preferences::GetInt(kSessionCount); }
std::string BrennetSessionService::PersistentDataPath() { return Files::PersistentFolder() + "/users"; }
std::string BrennetSessionService::UserDataPath() { return PersistentDataPath() + "/" + CurrentUserId(); }

bool BrennetSessionService::IsAnyNetworkConnected() const {
  const brennet::Player* player = session ? session->GetCurrentPlayer() : nullptr;
  return player && !player->LinkedNetworks.IsEmpty();
}

bool BrennetSessionService::IsNetworkConnected(const std::string& network) const {
  if (!IsAnyNetworkConnected()) return false;
  const List<std::string>& networks = session->GetCurrentPlayer()->LinkedNetworks;
  return std::find(networks.begin(), networks.end(), network) != networks.end();
}

Task<> BrennetSessionService::RemoveNetwork(std::string network) {
  Log("Removing network: " + network);
  const auto failure = co_await session->RemoveNetwork(network);
  if (!failure) {
    Log("Removed network " + network);
  } else if (*failure != brennet::Player::ErrorCode::ErrorNetworkFailure) {
    OrvellLog::LogE(kTag, "Failed to remove network " + EnumName(*failure));
  }
}

Task<CloudProgress> BrennetSessionService::CheckForExistingProgress(brennet::NetworkCredentials credentials,
                                                                    std::function<Task<CloudProgress>()> onConflict) {
  OrvellLog::LogW(kTag, "Check: " + credentials.Provider + " " + credentials.Network);
  Log("Staring m_session.FindPlayer " + credentials.Provider);
  const auto [player, failure] = co_await session->FindPlayer(credentials);
  if (failure) {
    OrvellLog::LogE(kTag, "Error while searching for player: " + EnumName(*failure));
    co_return CloudProgress::Error;
  }
  if (player.empty()) {
    Log("FindPlayer no player found");
    co_return CloudProgress::NotFound;
  }
  const auto request = std::make_shared<RequestPublicPlayerProgress>(player);
  co_await Services::Find<ServerRequestHandler>()->Run(request, RequestType::Optional);
  if (request->ErrorCode != GameRequestError::NoError) {
    OrvellLog::LogE(kTag, "Error retrieving player progress! " + EnumName(request->ErrorCode));
    co_return CloudProgress::Error;
  }
  OrvellLog::LogW(kTag, "Player found: " + player);
  co_return co_await onConflict();
}

void BrennetSessionService::DeleteCurrentUser() {
  Preferences::DeleteAll();
  SavePreferences();
}

}  // namespace orvell

// ---- What game code asks

std::shared_ptr<brennet::Session> orvell::OrvellFramework::GetCurrentSession() {
  const auto* service = Services::Find<BrennetSessionService>();
  return service ? service->Session() : nullptr;
}

const brennet::Player* orvell::OrvellFramework::GetCurrentPlayer() {
  const auto session = GetCurrentSession();
  return session ? session->GetCurrentPlayer() : nullptr;
}

std::string orvell::OrvellFramework::GetBrennetAccountId() {
  const auto* session = Services::Find<BrennetSessionService>();
  return session ? session->GetBrennetAccountId() : "";
}

void orvell::OrvellFramework::EraseUser() {
  if (auto* session = Services::Find<BrennetSessionService>()) session->EraseUser();
}
