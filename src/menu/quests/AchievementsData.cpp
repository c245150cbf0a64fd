#include "menu/quests/AchievementsData.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/ReadFeature.h"
#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

SAVABLE(AchievementsData);
ASSET(RemoteAchievementsData);

using enum CustomEventType;

namespace {

template <class Function>
int BestHero(Function&& value) {
  int best = 0;
  for (const auto& [type, hero] : Saved<HeroesData>().heroesDict) {
    if (hero->IsUnlocked()) best = std::max(best, value(*hero));
  }
  return best;
}

int RarestGear() {
  int rarest = 0;
  for (const GearPtr& gear : Saved<GearsData>().GetAllGear()) rarest = std::max(rarest, static_cast<int>(gear->rarity));
  return rarest;
}

bool HasAllHeroes() {
  return std::ranges::all_of(Saved<HeroesData>().heroesDict,
                             [](const auto& each) { return each.second->IsUnlocked(); });
}

// Counted here: what worn pieces give isn't reckoned yet while records are loaded.
bool WearsWholeSet() {
  return std::ranges::all_of(Saved<GearsData>().equippedGears,
                             [](const GearPtr& gear) { return gear && gear->isEnchanted(); });
}

// Each boss that has a chest on the road counts once.
int BossesOnTheWay() {
  int count = 0;
  for (const int waves : Saved<StageProgressData>().stageProgress) count += waves / StageData::kWavesPerMilestone;
  return count;
}

int TimesGiven(ContextCategory reason) { return Saved<TrackingEventData>().categoryDict.Get(reason, 0); }

// What other records know of an account that is older than its achievements: nobody may ever tell of it again. Of what
// is counted they may know less than there was.
int WhatHeHas(CustomEventType type) {
  switch (type) {
    case PlayXGames:
      return Saved<TrackingEventData>().GetTotalAttempts();
    case DefeatXBosses:
      return BossesOnTheWay();
    case OpenXSilverChests:
      return TimesGiven(ContextCategory::SmallChest);
    case OpenXMegaChests:
      return TimesGiven(ContextCategory::MegaChest);
    case OpenXEnchantedChests:
      return TimesGiven(ContextCategory::EnchantedChest);
    case OpenXNormalHeroChests:
      return TimesGiven(ContextCategory::SmallHeroChest);
    case CompleteXDailyQuests:
      return TimesGiven(ContextCategory::DailyQuest);
    case UpgradeAHeroToXLevel:
      return BestHero([](const Hero& hero) { return hero.GetLevel(); });
    case EvolveAHeroToXStar:
      return BestHero([](const Hero& hero) { return hero.GetStars(); });
    case EarnXTierItem:
      return RarestGear();
    case UnlockAllHeroes:
      return HasAllHeroes();
    case WearFullZorerivar:
      return WearsWholeSet();
    default:
      return 0;
  }
}

}  // namespace

void AchievementsData::LoadRemoteData() {
  remoteData = orvell::ReadFeature<RemoteAchievementsData>(orvell::OrvellFramework::Settings().achievementsConfig,
                                                           "achievements");
}

void AchievementsData::OnEveryLoad() {
  Savable::OnEveryLoad();
  Initialize();
}

void AchievementsData::Initialize() {
  for (const auto& each : achievementsList) each->SubscribeUnsubscribe(true);
  achievementsList = Quests::New();
  if (!remoteData) return;
  if (!_achievementsDict) _achievementsDict = engine::Map<CustomEventType, std::shared_ptr<QuestData>>::New();
  for (const RemoteQuestData& each : remoteData->achievements) {
    std::shared_ptr<QuestData>& quest = _achievementsDict[each.type];
    const bool isNew = !quest;
    if (isNew) quest = std::make_shared<QuestData>();
    quest->Initialize(each, *this);
    if (isNew) quest->Reach(WhatHeHas(each.type));
    quest->LetRunAhead(!_wereSeen);
    achievementsList.Add(quest);
  }
}

// Earlier versions forgot what was done before: of that, too, he gets what is still known.
void AchievementsData::Open() {
  if (std::exchange(_wereSeen, true)) return;
  for (const auto& each : achievementsList) {
    each->Reach(WhatHeHas(each->GetCustomEventType()));
    each->LetRunAhead(false);
  }
  SetDirty();
}
