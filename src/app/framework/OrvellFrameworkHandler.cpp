/*
 * Brings up the partner services in a fixed order and takes them down again. Awake registers
 * services and listeners; Begin then runs Initialize, whose steps look those services up. Steps in
 * Do end Initialize when they throw, those in Try don't, and either way Begin marks the framework
 * as ready. Later the object passes on pauses, and Restart destroys it and loads the boot scene,
 * where the next Get makes a new one.
 */
#include "app/framework/OrvellFrameworkHandler.h"

#include "app/LoadingScreen.h"
#include "app/SurveyPopup.h"
#include "app/framework/AbTests.h"
#include "app/framework/DeepLinkService.h"
#include "app/framework/OrvellPopupHandler.h"
#include "app/framework/OrvellVersionUtils.h"
#include "app/framework/UpdatePopup.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkData.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "base/time/ServerTimeController.h"
#include "engine/App.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Services.h"
#include "engine/core/Static.h"
#include "engine/device/Device.h"
#include "partners/BrennetAppConfiguration.h"
#include "partners/BrennetAssetsService.h"
#include "partners/BrennetHandler.h"
#include "partners/BrennetLiveOpsCalendar.h"
#include "partners/BrennetPlayerCommService.h"
#include "partners/BrennetPrivacyService.h"
#include "partners/BrennetSessionService.h"
#include "partners/BrennetStorageService.h"
#include "partners/OrvellBrennetInstaller.h"
#include "partners/ads/BrennetAdsSdkHandler.h"
#include "partners/analytics/EventFile.h"
#include "partners/analytics/OrvellAnalytics.h"
#include "partners/brennet/Browser.h"
#include "partners/notifications/DesktopNotificationsPlatform.h"
#include "partners/notifications/NotificationService.h"
#include "partners/notifications/RatingService.h"

using namespace engine;

namespace orvell {

COMPONENT(OrvellFrameworkHandler);

namespace {

constexpr const char *kTag = "OrvellFramework", *kBootScene = "scenes/Boot";
constexpr const char* kSceneWithPopup = "OrvellMainScene";     // other scenes tell in their own way that it is too old
constexpr int kPausePlace = SaveLoadManager::SaveOrder + 200;  // after who saves or asks for the server's time

Static<Ref<OrvellFrameworkHandler>> theOne;

template <class T>
T& Get() {
  // Not checked for null: the service must have been registered before, by Awake or by an earlier
  // step.
  return *Services::Find<T>();
}

// Waits in real time, so that limits count while a run is paused, too.
template <class T>
Task<> Within(float seconds, Task<T> work) {
  co_await WithTimeout(std::move(work), seconds, &Time::UnscaledNow);
}

// A step whose failure ends the start.
void Do(const char* step, const std::function<void()>& work) {
  // When work throws, the step is never logged as done, so the progress log shows where the start
  // ended.
  OrvellFramework::TrackLogProgress(step, OrvellFramework::kStarted);
  work();
  OrvellFramework::TrackLogProgress(step, OrvellFramework::kDone);
}

// A step that the game can do without. What goes wrong in it is told, and the start goes on: nothing when all went
// well.
Task<std::optional<std::string>> Try(const char* step, std::function<Task<>()> work) {
  // Takes a function instead of a running task, so that the work begins after the log entry and
  // inside the try block, which also catches what is thrown before the first wait.
  OrvellFramework::TrackLogProgress(step, OrvellFramework::kStarted);
  try {
    co_await work();
  } catch (...) {  // cancelling counts, too
    const std::string fault = Log::MessageOf(std::current_exception());
    OrvellLog::LogW(kTag, fmt::format("{}: {}", step, fault));
    OrvellFramework::TrackLogProgress(step, OrvellFramework::kFailed);
    co_return fault;
  }
  OrvellFramework::TrackLogProgress(step, OrvellFramework::kDone);
  co_return std::nullopt;
}

// Only at the first fetch: later ones bring the same rules.
void OnRulesFetched(std::vector<std::string> rules) {
  // Taking itself off first makes this a single call for each registration.
  Get<BrennetAppConfiguration>().OnRulesFetched.Remove(&OnRulesFetched);
  TrackAbTests(std::move(rules));
}

// The login also fetches the configuration, whose rules tell which tests the player is in.
Task<> LogIn() {
  if (OrvellFramework::Settings().hasBrennetConfiguration) {
    // Must be in place before StartLogin, as the login can bring the rules.
    Get<BrennetAppConfiguration>().OnRulesFetched.Add(&OnRulesFetched);
  }
  auto& session = Get<BrennetSessionService>();
  // Init is begun here but awaited only after StartLogin; awaiting it at once would hold the login
  // back. The limit of 5 s covers this task, not CheckErasure below.
  const Task<> login = session.Init();
  session.StartLogin();
  co_await Within(5, login);
  if (session.IsReady()) co_await session.CheckErasure();
}

Task<> StartPublisherLog() {
  Get<OrvellAnalytics>().publisher.Init();
  // Makes this a coroutine, so that an exception from Init ends up in the task and reaches Try.
  co_return;
}

Task<> StartMobileApp() { return Within(5, Get<OrvellAnalytics>().mobileApp->Init()); }

Task<> FetchConfiguration() {
  auto& configuration = Get<BrennetAppConfiguration>();
  const std::optional<std::string> fault =
      co_await Try("brennet_appconfiguration", [&configuration] { return Within(10, configuration.Init()); });
  if (!fault) co_return;  // without a network the stored configuration counts; new rules come with a later login
  // After a failure, rules that arrive late must no longer change the reported tests.
  configuration.OnRulesFetched.Remove(&OnRulesFetched);
  OrvellFramework::TrackCrash("Brennet AppConfiguration Timeout or Exception. " + *fault);
}

// Fetches, all at once, what the game needs only later.
Task<> FetchMessagesAndEvents() {
  std::vector<Task<>> common;
  // Do logs this as done once the request is under way; its outcome shows in
  // "brennet_common_await". Both requests run side by side, so their limits of 5 s overlap instead
  // of adding up.
  Do("brennet_player_comm", [&] { common.push_back(Within(5, Get<BrennetPlayerCommService>().Init())); });
  if (OrvellFramework::Settings().hasBrennetLiveOpsCalendar) {
    Do("brennet_event_calendar", [&] { common.push_back(Within(5, Get<BrennetLiveOpsCalendar>().Init())); });
  }
  co_await Try("brennet_common_await", [&common] { return WhenAll(std::move(common)); });
}

void InitAds() { Get<BrennetAdsSdkHandler>().Init(Get<BrennetSessionService>().Session()); }

// Called at once: no consent has to be asked for.
void OnConsentGiven() {
  OrvellLog::Log(kTag, "[OrvellFramework] Ads Consent:True");
  OrvellLog::Log(kTag, "[OrvellFramework] Analytics Consent:True");
  // The game can do without analytics and adverts.
  Guarded(kTag, [] { Do("analytics_init", [] { Get<OrvellAnalytics>().Init(true); }); });
  // Has its own guard, so that a failure of analytics doesn't keep adverts from starting.
  Guarded(kTag, [] { Do("ads_service_init", &InitAds); });
}

void InstallQuestionsAndNotices() {
  const auto rating = std::make_shared<RatingService>();
  const auto notifications = std::make_shared<NotificationService>();
  // The same object is registered under its class and its interface: Initialize looks up the
  // class, whose own Initialize it calls.
  Services::Set(rating);
  Services::Set<IRatingService>(rating);
  Services::Set(notifications);
  Services::Set<INotificationService>(notifications);
  App::OnTick().Add(notifications.get(), &NotificationService::Tick);
}

}  // namespace

OrvellFrameworkHandler& OrvellFrameworkHandler::Get() {
  // The reference turns false once the object is destroyed, so after a restart a new one is made.
  if (!*theOne) {
    theOne = Assets::Load<Template>("screens/framework")->Make<OrvellFrameworkHandler>();
    Scene::KeepAlways(&(*theOne)->Object());
  }
  return **theOne;
}

void OrvellFrameworkHandler::Awake() {
  EventFile::Begin();
  OrvellAnalytics::InstallBindings();
  OrvellFramework::UseShippedSettings();
  // Reads the settings, so they have to be loaded by the line before.
  OrvellLog::SetLogLevel(OrvellFramework::Settings().LogLevel);
  OrvellBrennetInstaller::InstallBindings();
  brennet::Browser::ShowBy(&SurveyPopup::Show);
  Services::Set(std::make_shared<DeepLinkService>());
  InstallQuestionsAndNotices();
  // The lookup needs a registered BrennetHandler, so this can't move above the installers.
  orvell::Get<BrennetHandler>().RestartFromSplashScreenAction.Add(this, &OrvellFrameworkHandler::Restart);
  App::OnPause().At(kPausePlace).Add(this, &OrvellFrameworkHandler::OnApplicationPaused);
  ServerTimeController::LoadServerTime();
}

// ---- The start

Task<> OrvellFrameworkHandler::Begin() {
  try {
    co_await Initialize();
  } catch (...) {  // whatever has failed, the game begins
    const std::string fault = Log::MessageOf(std::current_exception());
    OrvellLog::LogE(kTag, "[OrvellFramework] OrvellFramework Init Exception.\n " + fault);
    OrvellFramework::TrackCrash("OrvellFramework Init Exception. " + fault);
  }
  // Reached after a failure and after the early end at the update popup, too, so being ready
  // doesn't mean that every service runs.
  isInitialized = true;
  OrvellFramework::SetReady(true);
}

Task<> OrvellFrameworkHandler::Initialize() {
  OnLoadingProgress(0.3f);
  orvell::Get<OrvellAnalytics>().design.Prepare();
  Do("deeplink_init", [] { orvell::Get<DeepLinkService>().Init(); });
  OnLoadingProgress(0.4f);
  Do("brennet_init", [] { orvell::Get<BrennetHandler>().Init(); });
  co_await Try("brennet_session", &LogIn);
  Do("brennet_storage", [] { orvell::Get<BrennetStorageService>().Init(); });
  co_await Try("brennet_analytics", &StartPublisherLog);
  Do("brennet_assets", [] { orvell::Get<BrennetAssetsService>().Init(); });
  OnLoadingProgress(0.5f);
  co_await Try("vantor_app_init", &StartMobileApp);
  OnLoadingProgress(0.6f);
  // Logged by hand because Do can't wait for a task, and Try would swallow the failure, which here
  // has to end the start.
  OrvellFramework::TrackLogProgress("brennet_privacy", OrvellFramework::kStarted);
  co_await orvell::Get<BrennetPrivacyService>().Init();
  OrvellFramework::TrackLogProgress("brennet_privacy", OrvellFramework::kDone);
  if (OrvellFramework::Settings().hasBrennetConfiguration) co_await FetchConfiguration();
  co_await FetchMessagesAndEvents();
  OnLoadingProgress(0.7f);
  // In other scenes an outdated version doesn't stop the start.
  if (Scene::Active()->Name() == kSceneWithPopup && !IsVersionUpToDate()) {
    OrvellFramework::TrackLogProgress("update_popup", OrvellFramework::kStarted);
    // Skips all that follows: adverts, analytics, session count, rating and notices are not set
    // up.
    co_return Need<OrvellPopupHandler>()->Show<UpdatePopup>(0);
  }
  // Has to precede OnConsentGiven, whose InitAds looks up the handler that is installed here.
  Do("ads_service_install", &BrennetAdsSdkHandler::Install);
  OnConsentGiven();
  // Counts only starts that have come past the version check.
  OrvellFrameworkData::SetSessionCount(OrvellFrameworkData::SessionCount() + 1);
  OrvellFramework::SetCurrentScene("Loading");
  OnLoadingProgress(0.8f);
  OnLoadingProgress(0.9f);
  OrvellFramework::TrackLogProgress("rating_service_init", OrvellFramework::kStarted);
  orvell::Get<RatingService>().Initialize();
  OrvellFramework::TrackLogProgress("notification_service_init", OrvellFramework::kStarted);
  orvell::Get<NotificationService>().Initialize(std::make_unique<DesktopNotificationsPlatform>());
  OnLoadingProgress(1);
  OrvellFrameworkData::Save();
}

bool OrvellFrameworkHandler::IsVersionUpToDate() {
  const std::string latest = OrvellFramework::Settings().latestAppVersion.value_or("");
  // An equal or newer version of the game passes: with 1.4.0 installed, a latest version of 1.4.0
  // is fine, while 1.5.0 asks for the update.
  return OrvellVersionUtils::CompareVersions(latest, Device::Version()) < 1;
}

// ---- Later

void OrvellFrameworkHandler::OnApplicationPaused(bool isPaused) {
  // Found with a check, unlike the two services below, since a pause can come before adverts are
  // installed.
  const auto* adverts = Services::Find<BrennetAdsSdkHandler>();
  const bool isCovered = adverts && adverts->IsCovering();  // the game is in front, but below an advert
  // Listeners in the game are told of a pause while an advert covers it, even when isPaused is
  // false. The two partner services get the window's real state.
  OrvellFramework::OnApplicationPaused->RaiseSafely(kTag, isPaused || isCovered);
  orvell::Get<BrennetHandler>().OnApplicationPaused(isPaused);
  orvell::Get<NotificationService>().OnApplicationFocus(!isPaused);
}

// Sounds go on: they don't depend on the framework.
void OrvellFrameworkHandler::Restart() {
  // Saves while everything still exists; the guard lets the restart go on when saving fails.
  Guarded(kTag, &SaveLoadManager::SaveAllDirty);
  OnBeforeRestart.RaiseSafely(kTag);
  // The loading screen goes as well, and with it the scene transition that stands on it.
  LoadingScreen::Get().Object().Destroy();
  // From here on no member may be used; the last line needs only a constant.
  Object().Destroy();
  LoadScene(kBootScene);
}

void OrvellFrameworkHandler::OnDestroy() {
  // Withdraws readiness before the services are taken down.
  OrvellFramework::SetReady(false);
  // Adverts are missing when the start ended before their installation.
  if (auto* adverts = Services::Find<BrennetAdsSdkHandler>()) adverts->Dispose();
  orvell::Get<BrennetHandler>().CleanUp();
  OrvellAnalytics::Remove();
}

}  // namespace orvell
