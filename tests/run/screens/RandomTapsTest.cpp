#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/encounters/Places.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"

using namespace engine;

namespace {

class RandomTapsTest : public RunGame {
 protected:
  static std::vector<CustomButton*> Buttons() {
    std::vector<CustomButton*> all;
    for (SceneObject* root : Scene::Active()->Roots()) {
      for (CustomButton* each : root->GetAllInChildren<CustomButton>()) all.push_back(each);
    }
    return all;
  }
  void DropChest() {  // at his feet
    GameEntity& chest = *game.CreateEntity();
    chest.AddPosition(hero().position().value);
    Places::MakeChest(chest, false);
  }
  static Vec2 AnyPlace() {
    const std::vector<CustomButton*> buttons = Buttons();
    if (buttons.empty() || Random::Range(0, 4) == 0) return Screen::Size() * Vec2(Random::Value(), Random::Value());
    return Vec2(buttons[static_cast<size_t>(Random::Range(0, static_cast<int>(buttons.size())))]->Object().Position());
  }
};

// Whatever he taps, with two fingers, too: he can go on, or sees why not.
TEST_F(RandomTapsTest, ARunNeverStandsStillUnseen) {
  int ends = 0, offers = 0, chests = 0;
  Saved<StageProgressData>().UnlockAllStages();
  Saved<SecondaryCurrencyData>().GainToken(TokenType::REROLL, 1000);
  Play();
  for (int i = 0; i < 6000; i++) {
    if (!*GameController::instance || *SceneTransitionManager::Loading) {
      StepSeconds(3);
      ends++;
      Play();
    }
    if (i % 40 == 0) hero().ReplaceXpAmount(hero().xpAmount().value + 100 * static_cast<float>(Random::Range(1, 3)));
    if (i % 100 == 0) DropChest();
    if (i % 500 == 499) hero().ReplaceHealth(0);
    const int64_t finger = Random::Range(1, 3);
    const Vec2 place = AnyPlace();
    Press(place, finger);
    Step(Random::Range(0, 6));
    if (Random::Range(0, 3) > 0) Release(place, finger);
    Step(Random::Range(0, 12));
    if (!*GameController::instance || !run().GetPaused()) continue;
    offers += (*OfferedSkills::instance)->IsOpen();
    chests += (*InGameUIManager::instance)->slotMachineUI->IsOpen();
    ASSERT_TRUE(run().pausedUntilTouch || *CustomPopup::count > 0 || (*OfferedSkills::instance)->IsOpen() ||
                (*InGameUIManager::instance)->slotMachineUI->IsOpen())
        << i;
  }
  EXPECT_GT(offers, 100);
  EXPECT_GT(chests, 100);
  EXPECT_GT(ends, 3);
  EXPECT_LT(Saved<SecondaryCurrencyData>().GetToken(TokenType::REROLL), 1000);
}

}  // namespace
