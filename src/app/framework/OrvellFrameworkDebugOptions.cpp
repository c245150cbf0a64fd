/*
 * Builds the list of switches and actions with which a tester drives adverts, account, questions
 * and notices from the debug panel. Most entries call straight into the framework; the helpers
 * above serve those that need several steps. Nothing happens while the list is built, only when an
 * entry is used.
 */
#include "app/framework/OrvellFrameworkDebugOptions.h"

#include "app/framework/OrvellFrameworkHandler.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/device/Device.h"
#include "partners/brennet/Ads.h"
#include "partners/brennet/Privacy.h"
#include "player/progress/AdData.h"

namespace orvell {

namespace {

// Lives outside Options, so that ShowPortfolio reads the name as it is when the action runs.
engine::Static<std::string> portfolioName{"PortfolioPromo.Default"};

void CopyAccount() {
  const std::string account = OrvellFramework::GetBrennetAccountId();
  engine::Device::CopyText(account);
  OrvellLog::Log("OrvellFramework", "Brennet account id copied to clipboard successfully!");
  OrvellLog::Log("OrvellFramework", account);
}

// A restart, since only the program's start asks for them.
void AskForTerms() {
  // Forgetting has to come before the restart, or the new start would still find the old answer.
  brennet::TosDialog::Forget();
  OrvellFrameworkHandler::Get().Restart();
}

using brennet::Ads, brennet::Application;

// Makes adverts between games come, which the shipped settings switch off.
void LetInterstitialsCome() {
  AdData& adverts = Saved<AdData>();
  // Each entry keeps its type and is set up anew with the other two values.
  for (InterstitialData& each : adverts.interstitialData) each.Initialize(each.Type, true, 0);
  // Marks the change for the next save, which Restart also triggers. The frequency below is
  // changed only in the settings object.
  adverts.SetDirty();
  OrvellFramework::Settings().interstitialFrequency = 0;
}

}  // namespace

std::shared_ptr<const engine::DebugOptions> OrvellFrameworkDebugOptions::Options() {
  const auto options = std::make_shared<engine::DebugOptions>();
  options->Category("Ads");
  options->Value("IsRewardedSkipped", *OrvellFramework::IsRewardedSkipped);
  options->Value("IsInterstitialSkipped", *OrvellFramework::IsInterstitialSkipped);
  options->Action("ShowBanner", &OrvellFramework::ShowBanner);
  options->Action("HideBanner", &OrvellFramework::HideBanner);
  options->Action("ShowInterstitial", [] { OrvellFramework::ForceToShowInterstitial(); });
  options->Action("ShowRewarded", [] { OrvellFramework::ShowRewardedVideo(""); });
  options->Value("PortfolioName", *portfolioName);
  options->Action("ShowPortfolio", [] { OrvellFramework::ShowPortfolio(*portfolioName); });
  // This action and the next two show nothing themselves. They lay down the answer to the coming
  // advert, so use one of them first and ShowInterstitial or ShowRewarded afterwards. The first
  // two concern the showing, the third only the reward after it.
  options->Action("NextIsRefused", [] { Application::AnswerNext(Ads::kShow, {.error = 0}); });
  options->Action("NextNeverAppears", [] { Application::AnswerNext(Ads::kShow, {.isLost = true}); });
  options->Action("NextBringsNoReward", [] { Application::AnswerNext(Ads::kReward, {.error = 0}); });
  options->Action("LetInterstitialsCome", &LetInterstitialsCome);
  options->Category("Brennet");
  options->Action("GetBrennetAccountId", CopyAccount);
  options->Category("Questions and notices");
  options->Action("AskForTerms", AskForTerms);
  options->Action("AskForRating", &OrvellFramework::ForceShowRating);
  options->Action("NoticeWhenMinimised", [] {
    OrvellFramework::SendNotification("Notice", "5 s after the window was minimised", engine::TimeSpan::FromSeconds(5));
  });
  return options;
}

}  // namespace orvell
