#include "Finger.h"
#include "player/economy/CurrencyData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TutorialData.h"
#include "run/Pilot.h"
#include "run/RunGame.h"

namespace {

class FirstHourTest : public RunGame {
 protected:
  void Win() {
    Step();
    state.ReplaceWave(89);
    state.SetGameOver(true, false);
    Step();
  }
  // All that is shown to him, until there is nothing for three seconds.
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
  static void Tap(const char* name) {
    Finger::Tap(name);
    StepSeconds(1.5);
  }
};

// By nothing but what he can tap.
TEST_F(FirstHourTest, TheFirstVictoryLeadsToAllThatItBrought) {
  Play();
  Win();
  SeeWhatIsNew();
  EXPECT_EQ(Saved<ConvertedPlayerData>().unflowedLevel, 2);
  EXPECT_TRUE(Saved<TutorialData>().permanentUpgradeTutorialDone);
  EXPECT_EQ(StageProgressData::CurrentStage(), 1);
  Tap("chests");
  for (int boss = 0; boss < 3; boss++) Tap("claimButton");
  EXPECT_EQ(Saved<StageProgressData>().currentReward, 3);
  Tap("back");
  SeeWhatIsNew();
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
  EXPECT_FALSE(Saved<TutorialData>().gearUpgradeTutorialDone);  // he can't pay yet
  gears.GainBluePrint(ItemSlot::Weapon, 10);
  Saved<CurrencyData>().GainGold(ContextCategory::Null, 1000);
  SeeWhatIsNew();
  EXPECT_TRUE(Saved<TutorialData>().gearUpgradeTutorialDone);
  EXPECT_EQ(staff->level, 2);
}

}  // namespace
