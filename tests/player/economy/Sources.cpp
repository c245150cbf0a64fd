#include "player/economy/Sources.h"

#include <utility>

#include "base/save/SaveLoadManager.h"
#include "engine/content/Assets.h"
#include "partners/BrennetBillingService.h"
#include "partners/brennet/EventRhythm.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

std::vector<Source> Source::All() {
  using namespace sources;
  return {
      IdleEarnings(),      NightGuard(),         FreeGoldPack(), DailyGift(),   FirstWeek(),           DailyQuests(),
      DailyOffers(),       BattlePass(),         BossRush(),     Roulette(),    WeeklyQuests(),        Achievements(),
      BlackMarket(),       StepOffers(),         PiggyBank(),    Tournament(),  SharedGoal(),          Tower(),
      GoldPackForAdvert(), RouletteForAdverts(), Snitch(),       AdvertMeter(), StepOffersForAdverts()};
}

bool Source::Opening::IsDue() const {
  if (feature) return FeatureUnlockData::FeatureUnlockCondition(*feature);
  return Saved<TrackingEventData>().GetTotalAttempts() >= runs && LastStage() + 1 >= stage;
}

Source::Taking Source::Every(int days, Gift gift) {
  return [days, gift](const Visit& visit) { return visit.day % days == days - 1 ? gift : Gift(); };
}

Source::Taking Source::EachTime(const char* event, std::function<Gift(const engine::Json& config)> gift) {
  return [rhythm = RhythmOf(event), gift = std::move(gift)](const Visit& visit) {
    const int number = rhythm->NumberAt(visit.now);
    return number > rhythm->NumberAt(visit.now.AddDays(-1)) ? gift(rhythm->ConfigOf(number)) : Gift();
  };
}

std::shared_ptr<const brennet::EventRhythm> Source::RhythmOf(const std::string& event) {
  return engine::Assets::Load<brennet::EventRhythm>(std::string(brennet::EventRhythm::kFolder) + "/" + event);
}

Source::Gift Source::ContentOf(const std::string& product) {
  for (const auto& each : orvell::BrennetBillingService::Shipped()) {
    if (each->GetId() == product) return Gift::GetRewardDataFromIapProduct(each.get());
  }
  throw engine::Error("the store has no " + product);
}

bool Source::TryFree(RewardedType type) { return Saved<AdData>().GetRewardedAdData(type).TryFree(false); }
int Source::LastStage() { return Saved<StageProgressData>().GetLastUnlockedStageIndex(); }
