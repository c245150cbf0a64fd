#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/SceneObject.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"
#include "ui/UIScenePopupManager.h"
#include "ui/buying/StoreGame.h"

namespace {

// An offer whose one great button lies over all that home has below, Play included.
class Bargain final : public CustomPopup {
 public:
  static inline engine::Static<int> bought;
  void Buy() { ++*bought; }
  RECORD_OF(Bargain, CustomPopup)
  ACTIONS_OF(Bargain, CustomPopup, Buy)
};
COMPONENT(Bargain);

class UnaskedPopupsTest : public StoreGame {
 protected:
  UnaskedPopupsTest() {
    CopyAssets();
    Grant();
    for (int i = 0; i < kBargains; i++) {
      WriteAsset(Path(i) + ".json", fmt::format(R"({{ "use": "kit/popup", {} "Bargain": {{}}, "children": [
                   {{ "use": "kit/button", "name": "buy", "size": [780, 1500], "set": {{ "CustomButton.onClick": "Buy" }} }} ] }})",
                                                i < kBargains - 1 ? R"("Sells": {},)" : ""));
    }
    Saved<TrackingEventData>().stageAttempts = {3};  // for the daily gift
    PopupNotices::OnPopupOpen->Add({}, [this](const OpenPopUpData& popup) { opened.push_back(popup.GameObjectName); });
  }
  static std::string Path(int number) { return "popups/bargain" + std::to_string(number); }
  // Ten popups are due: the gift, and nine that come after it.
  void ComeHome() {
    opened.clear();
    Saved<SecondaryCurrencyData>().energy = 30;
    ServerTimeController::SetServerTime(engine::DateTime::UtcNow());
    Go(SceneEnum::UI);
    for (int i = 0; i < kBargains; i++) (*UIScenePopupManager::instance)->ShowPopup(Popups::Get(Path(i)), 100 + i);
  }
  static constexpr int kBargains = 9;
  std::vector<std::string> opened;
};

TEST_F(UnaskedPopupsTest, NobodyIsBesieged) {
  ComeHome();
  for (int second = 0; second < 30; second++) {
    StepSeconds(1);
    if (Finger::Find("close")) Finger::Tap("close");
  }
  EXPECT_EQ(opened, std::vector<std::string>{"daily"});
  EXPECT_TRUE(Finger::Find("play"));
}

// His thumb is on Play as the first one opens. It goes on at any pace.
TEST_F(UnaskedPopupsTest, WhoTapsForARunGetsItAndBuysNothing) {
  orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
  for (const double pace : {0.1, 0.24, 0.4, 0.6, 0.8, 0.95}) {
    SCOPED_TRACE(pace);
    ComeHome();
    const engine::Vec2 play(engine::SceneObject::Find("play")->Position());
    while (opened.empty()) {
      Tap({20, 1000});  // nothing is there: his thumb is only on its way
      StepSeconds(0.05);
    }
    double seconds = 0;  // since the last one
    for (size_t known = opened.size(); !*SceneTransitionManager::Loading && !*GameController::instance && seconds < 6;
         seconds += pace) {
      if (std::exchange(known, opened.size()) != opened.size()) seconds = 0;
      Tap(play);
      StepSeconds(pace - 0.04);
    }
    EXPECT_LT(seconds, 5);
    EXPECT_EQ(*Bargain::bought, 0);
    StepSeconds(3);
    ASSERT_TRUE(*GameController::instance);
    run().LoadMainMenu();
    Saved<GameStateSaveData>().Abort();
    StepSeconds(3);
  }

  // The button does lie over Play, or all this would prove nothing. And nobody has seen today's offer so far.
  ComeHome();
  while (opened.empty()) Step();
  StepSeconds(2);
  Tap(engine::Vec2(engine::SceneObject::Find("play")->Position()));
  StepSeconds(0.1);
  EXPECT_EQ(*Bargain::bought, 1);
}

}  // namespace
