#include "player/Diary.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/save/AllRecords.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/FrameworkServices.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Random.h"
#include "engine/core/Services.h"
#include "engine/data/Files.h"
#include "engine/data/Text.h"
#include "engine/data/ToJson.h"
#include "player/Records.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/FusePopupData.h"
#include "player/items/GearsData.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/DailyQuestsData.h"
#include "player/progress/MetaChestData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"
#include "player/progress/TutorialData.h"
#include "player/rewards/Chests.h"

using engine::Json;

namespace {

using Told = std::shared_ptr<std::string>;

// Notes what the game tells its publisher.
struct Listener : EventReceiver {
  explicit Listener(Told told) : told(std::move(told)) {}
  void TrackEvent(const std::string& name, const Json& parameters) override {
    *told += "  tells " + name;
    for (const auto& [key, value] : parameters.AsObject()) *told += " " + key + "=" + WithoutNothings(value);
    *told += "\n";
  }
  void SetUserProperty(const std::string& property, const Json& value, bool) override {
    if (property.starts_with("character_health") || property.starts_with("character_attack")) return;  // gear's alone
    *told += "  says " + property + " " + engine::ToValueText(value) + "\n";
  }
  void LogPostInstallEvent(const std::string& name) override { *told += "  tells campaigns " + name + "\n"; }
  void OnGameStarted(int level, const std::string& id, orvell::StartType type, const Json::Object&) override {
    *told += fmt::format("  starts level {} {} {}\n", level, id, engine::EnumName(type));
  }
  void OnGamePlayed(int level, const std::string& id, orvell::EndType type, const Json::Object&) override {
    *told += fmt::format("  ends level {} {} {}\n", level, id, engine::EnumName(type));
  }
  // Removes entries with an amount of 0 from lists of all kinds.
  static std::string WithoutNothings(const Json& value) {
    std::string some;
    const std::string all = engine::ToValueText(value);
    for (const std::string_view each : engine::Split(all, '|')) {
      if (!each.ends_with(",0")) some += (some.empty() ? "" : "|") + std::string(each);
    }
    return some;
  }
  Told told;
};

// Listens for all that quests count.
struct Counter : std::enable_shared_from_this<Counter> {
  explicit Counter(Told told) : told(std::move(told)) {}
  void Count(CustomEventType type, int amount, bool isTotal) {
    *told += fmt::format("  counts {} {}{}\n", engine::EnumName(type), isTotal ? "= " : "+", amount);
  }
  Told told;
};

// An advertising service that shows each advert at once, to its end.
struct Adverts : AdPresenter {
  explicit Adverts(Told told) : told(std::move(told)) {}
  bool ShowRewarded(RewardedType type, std::function<void()> onSuccess, std::function<void()>) override {
    *told += "  watches an advert for " + engine::EnumName(type) + "\n";
    onSuccess();
    return true;
  }
  void ShowInterstitial(const std::string& placement) override {
    *told += "  is shown an advert at " + placement + "\n";
  }
  void ShowAttemptToast(int seconds) override { *told += fmt::format("  waits for {} s\n", seconds); }
  Told told;
};

template <class T>
std::string Describe(const T& value) {
  if constexpr (requires(Json& to) { WriteJson(value, to); }) {
    return InWords(engine::ToJson(value));
  } else if constexpr (std::is_same_v<T, FusePopupData>) {
    return fmt::format("{} pieces, {} lines", value.ItemsToFuse.Count(), value.EndProduct.EndProductDetails.Count());
  } else {
    return fmt::format("{} {} {} {}", engine::EnumName(value.kind), engine::EnumName(value.category), value.amount,
                       InWords(engine::ToJson(value.items)));
  }
}
template <class... Args>
void Hear(const Told& told, const char* what, engine::Static<engine::Event<Args...>>& event) {
  event->Add({}, [told, what](const Args&... args) {
    *told += std::string("  hears: ") + what;
    ((*told += " " + Describe(args)), ...);
    *told += "\n";
  });
}

// The menu works out which lessons are due. Those aren't among the effects of what the player did.
std::string DueLessons() {
  auto& lessons = Saved<TutorialData>();
  const TutorialData before = lessons;
  lessons.CheckAllTutorials();
  const Json now = engine::ToJson(lessons);
  lessons = before;
  std::string due;
  for (const auto& [key, value] : now.AsObject()) {
    if (key.starts_with("show") && value.AsBool()) due += " " + key.substr(4);
  }
  return due;
}
std::string BestSpareGear() {
  std::string best;
  for (const GearPtr& each : Saved<GearsData>().unequippedGears) {
    if (each->IsBestGearOption()) best += fmt::format(" {} {}", engine::EnumName(each->slot), each->level);
  }
  return best;
}

// Answers to all questions that the menu asks before it offers something.
Json Possibilities() {
  auto& gears = Saved<GearsData>();
  const auto& talents = Saved<TalentsData>();
  const auto& chest = Saved<MetaChestData>();
  const Hero& hero = *Saved<HeroesData>().GetCurrentHero();
  const GearPtr toImprove = gears.GetUpgradeableGear();
  return Json::Object{{"fuse", gears.CanFuseItems()},
                      {"fuseWithJokers", gears.CanFuseItemsWithJokers()},
                      {"improve", toImprove ? engine::EnumName(toImprove->slot) : ""},
                      {"improveWhatHeWears", gears.CanUpgradeAnyEquippedItem()},
                      {"getBack", toImprove ? engine::ToJson(toImprove->GetSalvageYields()) : Json()},
                      {"learn", DueLessons()},
                      {"wear", BestSpareGear()},
                      {"fillASlot", gears.CanEquipAnyGearToEmptySlot()},
                      {"wearBetter", gears.HasBetterGear()},
                      {"salvage", gears.CanSalvageGear()},
                      {"trainHisHero", hero.IsReadyToLevelUp()},
                      {"starHisHero", hero.IsReadyToStarUp()},
                      {"starAnyHero", Saved<HeroesData>().IsAnyHeroEvolvable()},
                      {"buyTalents", talents.CanBuyAnyPermanentUpgrade()},
                      {"talentGroup", talents.GetLastUnlockedTalentGroup()},
                      {"talents", talents.GetTotalPermanentUpgradesCount()},
                      {"takeBossRewards", Saved<StageProgressData>().CanGainBossRewards()},
                      {"spells", Saved<ConvertedPlayerData>().GetUnlockedSkills().Count()},
                      {"play", Saved<SecondaryCurrencyData>().CanPlay()},
                      {"secondsUntilFullEnergy", Saved<SecondaryCurrencyData>().NextEnergyCapTime()},
                      {"secondsUntilARun", Saved<SecondaryCurrencyData>().NextEnergyToPlayTime()},
                      {"openTheChestAtHome", chest.GetTotalKeyCount()},
                      {"seeItFill", chest.UnflowedProgressAmount()},
                      {"epicInMegaChests", Chests::MegaEpicIn()}};
}

}  // namespace

void Diary::Begin(const engine::DateTime& time) {
  std::filesystem::remove(engine::Files::PersistentFolder() + "/" + SavePrefix::kSaveFile);
  ServerTimeController::SetServerTime(time);
  orvell::OrvellFramework::Settings().dailyQuestJson = "";  // he has quests of all kinds, and keeps them
  SaveLoadManager::Initialize();
  for (int i = 0; i < static_cast<int>(QuestType::unused); i++) {
    const auto type = static_cast<QuestType>(i);
    Saved<DailyQuestsData>().quests[type] = {.type = type, .targetValue = 3};
  }
  for (const auto& [key, record] : AllRecords()) record->SetDirty();  // only stored records can be compared
  Listen();
}

void Diary::Listen() {
  const auto counter = std::make_shared<Counter>(told);
  counting = counter;
  engine::Services::Set<EventReceiver>(std::make_shared<Listener>(told));
  engine::Services::Set<AdPresenter>(std::make_shared<Adverts>(told));
  for (int i = 0; i <= static_cast<int>(CustomEventType::BeatDailyExtremeXTimes); i++) {
    CustomEventTracker::Subscribe(static_cast<CustomEventType>(i), counter.get(), &Counter::Count);
  }
  Hear(told, "not enough", CurrencyData::OnNotEnough);
  Hear(told, "gold came", CurrencyData::OnGoldGained), Hear(told, "gold went", CurrencyData::OnGoldSpent);
  Hear(told, "gems came", CurrencyData::OnGemGained), Hear(told, "gems went", CurrencyData::OnGemSpent);
  Hear(told, "runes came", CurrencyData::OnRuneGained), Hear(told, "runes went", CurrencyData::OnRuneSpent);
  Hear(told, "a key came", CurrencyData::OnKeyGained);
  Hear(told, "energy came", SecondaryCurrencyData::OnEnergyGained);
  Hear(told, "energy went", SecondaryCurrencyData::OnEnergySpent);
  Hear(told, "boss-rush energy came", SecondaryCurrencyData::OnBossRushEnergyGained);
  Hear(told, "boss-rush energy went", SecondaryCurrencyData::OnBossRushEnergySpent);
  Hear(told, "experience was seen", ConvertedPlayerData::OnXPGained),
      Hear(told, "a level", ConvertedPlayerData::OnLevelUp);
  Hear(told, "a stage opened", StageProgressData::OnStageUnlocked);
  Hear(told, "event experience", EventProgressXp::OnGained);
  Hear(told, "worn", GearsData::OnItemEquipped), Hear(told, "taken off", GearsData::OnItemUnequipped);
  Hear(told, "gear came", GearsData::OnGearAdded), Hear(told, "gear went", GearsData::OnGearRemoved);
  Hear(told, "gear rose", GearsData::OnGearUpgraded), Hear(told, "gear fell", GearsData::OnGearDowngraded);
  Hear(told, "blueprints came", GearsData::OnMaterialGained), Hear(told, "blueprints went", GearsData::OnMaterialSpent);
  Hear(told, "jokers came", GearsData::OnJokerGained), Hear(told, "jokers went", GearsData::OnJokerSpent);
  Hear(told, "fused", GearsData::OnGearFused), Hear(told, "merged", GearsData::OnMergeAll);
  Hear(told, "salvaged", GearsData::OnGearSalvaged);
  Hear(told, "a hero chosen", Hero::OnHeroSelected), Hear(told, "a hero left", Hero::OnHeroDeSelected);
  Hear(told, "shards came", Hero::OnShardGained), Hear(told, "shards went", Hero::OnShardSpent);
  Hear(told, "a hero's level", Hero::OnLevelUp), Hear(told, "a star", Hero::OnStarUp),
      Hear(told, "a new hero", Hero::OnUnlock);
  Hear(told, "a hero salvaged", Hero::OnSalvage);
  Hear(told, "chests", Chests::OnOpened);
}

void Diary::Do(const std::string& name, const std::function<void()>& deed) {
  const engine::Random::Scope luck(1);
  const Json before = AllOwned(), could = Possibilities();
  *told += name + "\n";
  deed();
  *told += TellChanges(before, AllOwned()) + TellChanges(could, Possibilities(), "may");
  EXPECT_EQ(FindUnsaved(), "") << name;
}
