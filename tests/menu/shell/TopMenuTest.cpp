#include <functional>

#include "Finger.h"
#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "menu/shell/MenuWallet.h"
#include "menu/shell/TopMenu.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

class TopMenuTest : public RunGame {
 protected:
  TopMenuTest() {
    Saved<StageProgressData>().lastUnlockedStage = 1;
    Go(SceneEnum::UI);
    StepSeconds(1);
  }
  static bool IsOpen() { return SceneObject::Find("topMenu")->Get<TopMenu>()->IsOpen(); }
  static void TapMenu() {
    Finger::Tap(*SceneObject::Find("wallet")->FindDescendant("menu")->Get<Button>());
    StepSeconds(0.5);
  }
};

TEST_F(TopMenuTest, APressElsewhereClosesIt) {
  TapMenu();
  EXPECT_TRUE(IsOpen());
  TapMenu();
  EXPECT_FALSE(IsOpen());
  TapMenu();
  Tap({540, 1500});
  Step(3);
  EXPECT_FALSE(IsOpen());
  TapMenu();
  Finger::Tap("mail");
  StepSeconds(1);
  EXPECT_FALSE(IsOpen());
  EXPECT_EQ(*CustomPopup::count, 1);
}

TEST_F(TopMenuTest, TheWalletShowsAtOnceWhatHeHas) {
  constexpr auto kReason = ContextCategory::Null;
  auto& wallet = Saved<CurrencyData>();
  auto& more = Saved<SecondaryCurrencyData>();
  const auto& shown = *SceneObject::Find("wallet")->Get<MenuWallet>();
  const std::function<void()> changes[] = {
      [&] { wallet.GainGold(kReason, 700); },    [&] { wallet.TrySpendGold(kReason, 70); },
      [&] { wallet.GainGem(kReason, 90); },      [&] { wallet.TrySpendGem(kReason, 7); },
      [&] { more.TrySpendEnergy(kReason, 10); }, [&] { more.GainEnergy(kReason, 3, true); }};
  for (const auto& change : changes) {
    change();
    Step(2);
    EXPECT_EQ(shown.gold->Shown(), std::to_string(ToInt(wallet.gold)));
    EXPECT_EQ(shown.gems->Shown(), std::to_string(ToInt(wallet.gem)));
    EXPECT_TRUE(shown.energy->Shown().starts_with(std::to_string(ToInt(more.energy)) + "/")) << shown.energy->Shown();
  }
}

// The menu lies above popups.
TEST_F(TopMenuTest, ItDoesntStayOverAPopup) {
  TapMenu();
  Popups::Open("popups/update-needed");  // a popup that opens by itself
  StepSeconds(1);
  EXPECT_FALSE(IsOpen());
  EXPECT_FALSE(Finger::Find("mail"));
  TapMenu();
  EXPECT_FALSE(IsOpen());
}

}  // namespace
