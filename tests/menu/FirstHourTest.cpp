#include <set>

#include "Finger.h"
#include "base/settings/FrameworkServices.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Services.h"
#include "engine/data/Json.h"
#include "engine/ui/Button.h"
#include "menu/heroes/HeroPanel.h"
#include "menu/rewards/ChestPopup.h"
#include "menu/shop/StorePanel.h"
#include "partners/notifications/RatingService.h"
#include "player/economy/CurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "player/progress/TutorialData.h"
#include "run/Pilot.h"
#include "run/RunGame.h"

namespace {

// Reads every event: who has only its number can't know what "3" was. Counts are numbers; whatever has a name, as
// each enumeration has, is told by it.
struct Reader final : EventReceiver {
  void TrackEvent(const std::string& name, const engine::Json& parameters) override {
    static const std::set<std::string> counts{
        "character_level",   "character_xp",   "current_energy",      "current_gold",
        "current_hard",      "delta_currency", "equipment_subRarity", "is_completed",
        "reached_level",     "revenue",        "revive_index",        "revive_progress",
        "reward_id",         "stage_attempt",  "reward_road_boss_no", "reward_road_rewards",
        "stage_gold",        "stage_health",   "stage_index",         "reward_road_stage_index",
        "stage_level",       "stage_progress", "stage_survival_time", "stage_taken_damage",
        "total_revive_count"};
    told.insert(name);
    if (name == "screen_enter") screens += parameters.Find("screen")->AsText() + " ";
    for (const auto& [key, value] : parameters.AsObject()) {
      EXPECT_TRUE(!value.IsNumber() || counts.contains(key)) << name << " tells " << key << " as a bare number";
    }
  }
  std::set<std::string> told;
  std::string screens;  // where the player has been, in order
};

class FirstHourTest : public RunGame {
 protected:
  FirstHourTest() { engine::Services::Set<EventReceiver>(reader); }
  const std::shared_ptr<Reader> reader = std::make_shared<Reader>();

  void Win() {
    Step();
    state.ReplaceWave(89);
    state.SetGameOver(true, false);
    Step();
  }
  // Looks at all that is shown to him, until nothing has come for three seconds.
  static void SeeWhatIsNew() {
    Pilot pilot(Pilot::Manner::Stands);
    for (int quiet = 0; quiet < 150; quiet++) {
      pilot.ComeHome([&quiet] {
        quiet = 0;
        Step();
      });
      Step();
    }
  }
  // The next lesson there waits for his next visit.
  static void VisitGear() {
    Tap("inventory");
    SeeWhatIsNew();
  }
  void Fall() {
    Step();
    state.ReplaceWave(25);
    state.SetGameOver(false, false);
    Step();
  }
  void StartRun() {
    Tap("play");
    StepSeconds(2);
    ASSERT_TRUE(*GameController::instance);
  }
  // On the road that the chests at home lead to.
  static void TakeBossRewards() {
    Tap("chests");
    while (engine::Button* claim = Finger::Find("claimButton")) {
      if (static_cast<CustomButton*>(claim)->IsDisabled()) break;
      Tap("claimButton");
    }
    Tap("back");
    SeeWhatIsNew();
  }
  // Opens chests of all kinds that he has keys for.
  static void OpenChests() {
    const bool hasHeroes = Saved<FeatureUnlockData>().IsHeroFeatureUnlocked();
    for (const ChestShopItem* card : (*StorePanel::instance)->Object().GetAllInChildren<ChestShopItem>(true)) {
      const bool isOfHeroes = card->kind == ChestKind::SmallHero || card->kind == ChestKind::MegaHero;
      if (Saved<CurrencyData>().GetKeyCount(Chests::TypeOf(card->kind).key) == 0 || (isOfHeroes && !hasHeroes))
        continue;
      Tap("shop");
      Tap(isOfHeroes ? "heroTab" : "gearTab");
      Finger::Tap(*card->keys);
      SeeWhatIsNew();
    }
  }
  static void Tap(const char* name) {
    Finger::Tap(name);
    StepSeconds(1.5);
  }
};

// The player uses nothing but what can be tapped.
TEST_F(FirstHourTest, TheFirstVictoryLeadsToAllThatItBrought) {
  Play();
  Win();
  SeeWhatIsNew();
  EXPECT_EQ(Saved<ConvertedPlayerData>().unflowedLevel, 2);
  EXPECT_TRUE(Saved<TutorialData>().permanentUpgradeTutorialDone);
  EXPECT_EQ(StageProgressData::CurrentStage(), 1);
  TakeBossRewards();
  EXPECT_EQ(Saved<StageProgressData>().currentReward, 3);
  Tap("play");
  StepSeconds(2);
  EXPECT_TRUE(*GameController::instance);
}

TEST_F(FirstHourTest, TheFirstPieceOfGearIsPutOnAndLevelled) {
  auto& gears = Saved<GearsData>();
  const GearPtr staff = Gear::GetBaseSetItem(ItemSlot::Weapon, 0);
  gears.AddGear(staff, true);
  Go(SceneEnum::UI);
  SeeWhatIsNew();
  EXPECT_TRUE(staff->equipped);
  EXPECT_TRUE(Saved<TutorialData>().gearEquipTutorialDone);
  EXPECT_FALSE(Saved<TutorialData>().gearUpgradeTutorialDone);  // he can't pay for a level yet
  gears.GainBluePrint(ItemSlot::Weapon, 10);
  Saved<CurrencyData>().GainGold(ContextCategory::Null, 1000);
  VisitGear();
  EXPECT_TRUE(Saved<TutorialData>().gearUpgradeTutorialDone);
  EXPECT_EQ(staff->level, 2);
}

// Runs give keys, keys open chests, chests give gear, and with it he goes on: from his first run to all five kinds of
// chests by nothing but what is shown to him. The runs are cut short.
TEST_F(FirstHourTest, TheLoopCloses) {
  std::set<ChestKind> opened;
  Chests::OnOpened->Add({}, [&opened](const OpenedChests& chests) { opened.insert(chests.kind); });
  const auto& features = Saved<FeatureUnlockData>();
  const auto& weapon = Saved<GearsData>().equippedGears[0];
  Play();
  Fall();
  SeeWhatIsNew();
  EXPECT_TRUE(features.newFeaturePopupUpgradesComplete) << "the first run opens the talents";
  EXPECT_FALSE(features.newFeaturePopupShopComplete || features.newFeaturePopupInventoryComplete) << "and nothing else";
  StartRun();
  Fall();
  SeeWhatIsNew();
  EXPECT_TRUE(opened.contains(ChestKind::Silver)) << "the second one brings a key";
  ASSERT_TRUE(weapon) << "to a weapon, which is put on";
  EXPECT_EQ(weapon->rarity, ItemRarity::Uncommon);
  EXPECT_NE(reader->screens.find("store inventory"), std::string::npos)
      << "straight from the shop: " << reader->screens;

  for (int i = 0; i < 8 && opened.size() < 5; i++) {
    StartRun();
    Win();
    SeeWhatIsNew();
    TakeBossRewards();
    OpenChests();
  }
  EXPECT_EQ(opened.size(), 5);
}

// From his very first run on, by nothing but what is shown to him. The runs are cut short, and he is given what chests
// would give.
TEST_F(FirstHourTest, TheFirstRunLeadsToAFusedPieceASecondHeroAndHisUltimate) {
  SaveLoadManager::SetTutorialComplete(false);
  Play();
  Pilot pilot(Pilot::Manner::Gathers);
  for (int i = 0; i < 1000; i++) {
    pilot.Steer();
    Step();
  }
  pilot.Release();
  Win();
  SeeWhatIsNew();

  auto& gears = Saved<GearsData>();
  const auto& lessons = Saved<TutorialData>();
  for (int i = 0; i < 3; i++) {
    const GearPtr staff = Gear::GetBaseSetItem(ItemSlot::Weapon, 0);
    staff->rarity = ItemRarity::Common;
    gears.AddGear(staff, true);
  }
  gears.GainBluePrint(ItemSlot::Weapon, 10);
  Saved<CurrencyData>().GainGold(ContextCategory::Null, 1000);
  SeeWhatIsNew();
  for (int lesson = 0; lesson < 2; lesson++) VisitGear();
  EXPECT_TRUE(lessons.gearEquipTutorialDone);
  EXPECT_TRUE(lessons.gearUpgradeTutorialDone);
  EXPECT_TRUE(lessons.gearFuseTutorialDone);
  ASSERT_TRUE(gears.equippedGears[0]);
  EXPECT_EQ(gears.equippedGears[0]->rarity, ItemRarity::Uncommon);

  for (int stage = 2; stage < 4; stage++) {
    Tap("play");
    StepSeconds(2);
    ASSERT_TRUE(*GameController::instance) << stage;
    Win();
    SeeWhatIsNew();
  }
  EXPECT_FALSE(lessons.heroTutorialDone) << "he would find nobody to free";
  TakeBossRewards();
  EXPECT_TRUE(Saved<HeroesData>().GetHero(HeroType::Zada)->IsReadyToStarUp());
  EXPECT_TRUE(lessons.heroTutorialDone);
  EXPECT_EQ(Saved<HeroesData>().GetHero(HeroType::Dived)->GetStars(), 1);

  Hero& second = *Saved<HeroesData>().GetHero(HeroType::Vaverov);
  second.GainShards(ContextCategory::Null, 100);
  Tap("heroes");
  HeroPanel& panel = **HeroPanel::instance;
  const int card = Saved<HeroesData>().AvailableHeroTypes().IndexOf(second.GetType());
  Finger::Tap(*panel.heroCards->Object().Child(card)->Need<engine::Button>());
  StepSeconds(1);
  for (const char* button : {"unlock", "evolveButton", "starUp"}) Tap(button);
  EXPECT_EQ(second.GetStars(), 2);
  StepSeconds(3);
  for (const char* button : {"back", "battle", "play"}) Tap(button);
  StepSeconds(2);
  ASSERT_TRUE(*GameController::instance);
  EXPECT_TRUE(game.ultiEntity()->isUltiFrostAura());
  FireUltimate();
  EXPECT_EQ(hero().ultiUseCount().value, 1);
  EXPECT_TRUE(reader->told.contains("equipment_fuse"));
}

// The question whether he likes to rate the game comes at the first quiet moment at home after his first victory.
class FirstRatingTest : public FirstHourTest {
 protected:
  FirstRatingTest() {
    orvell::OrvellFramework::Settings().firstRatingThreshold = 1;
    const auto rating = std::make_shared<orvell::RatingService>();
    rating->Initialize();
    engine::Services::Set<IRatingService>(rating);
    PopupNotices::OnPopupOpen->Add({}, [this](const OpenPopUpData& popup) {
      if (popup.GameObjectName != "rating") return;
      timesAsked++;
      EXPECT_EQ(TrackingEventData::PanelOrInGame(), "start");
      EXPECT_EQ(*CustomPopup::count, 0) << "over another popup";
    });
  }
  int timesAsked = 0;
};

TEST_F(FirstRatingTest, ComesAfterTheFirstChestAndTheFirstPiece) {
  Play();
  Win();
  SeeWhatIsNew();
  EXPECT_EQ(timesAsked, 0) << "his rewards wait";
  TakeBossRewards();
  EXPECT_TRUE(Saved<TutorialData>().keyTutorialDone && Saved<TutorialData>().gearEquipTutorialDone);
  EXPECT_EQ(timesAsked, 1);
  StartRun();
  Win();
  SeeWhatIsNew();
  TakeBossRewards();
  EXPECT_EQ(timesAsked, 1);
}

TEST_F(FirstRatingTest, ComesAtOnceForWhoIsNotShownAround) {
  orvell::OrvellFramework::Settings().skipTutorial = true;
  Play();
  Win();
  SeeWhatIsNew();
  EXPECT_EQ(timesAsked, 1);
}

TEST_F(FirstRatingTest, ComesAlsoForWhoLeavesHisRewards) {
  Play();
  Win();
  SeeWhatIsNew();
  StartRun();
  Fall();
  SeeWhatIsNew();  // another key has come
  EXPECT_TRUE(Saved<TutorialData>().keyTutorialDone);
  EXPECT_EQ(timesAsked, 0) << "after a defeat";
  StartRun();
  Win();
  SeeWhatIsNew();
  EXPECT_EQ(timesAsked, 1);
}

TEST_F(FirstRatingTest, DoesNotComeBeforeAVictory) {
  Play();
  Fall();
  SeeWhatIsNew();
  orvell::OrvellFramework::ReadyToShowRating(true);  // as after the fusion of a piece
  SeeWhatIsNew();
  EXPECT_EQ(timesAsked, 0);
  StartRun();
  Win();
  SeeWhatIsNew();
  TakeBossRewards();
  EXPECT_EQ(timesAsked, 1);
}

}  // namespace
