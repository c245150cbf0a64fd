#pragma once
#include <string>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/time/ServerTimeController.h"
#include "engine/data/Json.h"
#include "player/events/BattlePassEventConfig.h"
#include "player/events/Fair.h"
#include "player/progress/BattlePassData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

// A season of the pass for somebody who has played long enough: 30 tiers, each for ten elites more, with silver keys
// for everybody and gems for who has the Magic Pass.
struct SampleSeason {
  static constexpr int kTiers = 30, kElites = 10, kPrice = 60;

  static engine::DateTime Noon() { return engine::DateTime::Of(2026, 12, 25, 12); }
  static engine::DateTime End() { return Noon().AddDays(2); }

  // Two seasons, one behind the other. The first runs.
  static void BeginSeason(int elites = kElites) {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    Saved<TrackingEventData>().stageAttempts = {45};
    Saved<StageProgressData>().lastUnlockedStage = 4;
    auto& features = Saved<FeatureUnlockData>();
    for (bool FeatureUnlockData::* each :
         {&FeatureUnlockData::newFeaturePopupHeroComplete, &FeatureUnlockData::newFeaturePopupNewbieComplete,
          &FeatureUnlockData::newFeaturePopupIdleEarningsComplete, &FeatureUnlockData::newFeaturePopupShopComplete,
          &FeatureUnlockData::newFeaturePopupDailyQuestsComplete,
          &FeatureUnlockData::newFeaturePopupDailyOffersComplete, &FeatureUnlockData::newFeaturePopupInventoryComplete})
      features.*each = true;  // nothing else introduces itself
    ServerTimeController::SetServerTime(Noon());
    FairCalendar::Keep(
        {Season(1, "/frozen-crown", End().AddDays(-28), elites), Season(2, "/pumpkin-feast", End(), elites)});
    FairCalendar::Begin();
  }
  static IEventConfig::EventData Season(int number, const std::string& look, engine::DateTime begin, int elites) {
    const auto start = static_cast<int32_t>(begin.ToUnixSeconds());
    return {.id = "season-" + std::to_string(number),
            .templateId = BattlePassEventConfig::kTemplate,
            .config = engine::Json::Parse(Config(number, look, elites)),
            .startDateSec = start,
            .endDateSec = start + 28 * 86400};
  }
  static std::string Config(int number, const std::string& look, int elites) {
    std::string steps, free, premium;
    for (int i = 0; i < kTiers; i++) {
      const std::string comma = i ? "," : "";
      steps += comma + R"({"targetProgress":)" + std::to_string(1 + i * elites) + "}";
      free += comma + R"({"silverKey":1})";
      premium += comma + R"({"gem":)" + std::to_string(i + 1) + "}";
    }
    return R"({"enabled":true,"id":")" + look + R"(","title":"ui_pass_title_)" + look.substr(1) +
           R"(","titleIsKey":true,"groupPriority":1,"seasonNum":)" + std::to_string(number) +
           R"(,"questData":{"type":"DefeatXElites","steps":[)" + steps +
           R"(]},"bankQuestData":{"type":"DefeatXElites","steps":[{"targetProgress":10},{"targetProgress":20}]},)" +
           R"("freeRewards":[)" + free + R"(],"premiumRewards":[)" + premium +
           R"(],"showCaseReward":{"gem":400},"premiumClaimReward":{"gem":100},"premiumPriceProduct":"battle_pass",)" +
           R"("stepGemCosts":[)" + std::to_string(kPrice) + R"(],"bankStepGemValue":20})";
  }
};
