#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "menu/gift/IapGiftPopup.h"
#include "menu/shell/HomeIcons.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/NavMenu.h"
#include "ui/Popups.h"
#include "ui/buying/IapManager.h"
#include "ui/buying/StoreGame.h"

namespace {

class IapGiftPopupTest : public StoreGame {
 protected:
  IapGiftPopupTest() {
    Grant();
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    Saved<TrackingEventData>().stageAttempts = {122};
    Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
    ServerTimeController::SetServerTime(engine::DateTime::Of(2026, 12, 28, 10));
  }
  static CustomPopup* Opened() { return Popups::Opened("popups/purchase-gift"); }
  static IapGiftPopup& Popup() { return *Popups::Get<IapGiftPopup>("popups/purchase-gift"); }
  static void Later(double hours) { ServerTimeController::SetServerTime(ServerTimeController::Now().AddHours(hours)); }
  static void GoHome() {
    Go(SceneEnum::UI);
    StepSeconds(3);
    for (const char* each : {"popups/steps-trail", "popups/steps-mine", "popups/market", "popups/reward-meter"}) {
      if (CustomPopup* other = Popups::Opened(each)) other->Close();
    }
    StepSeconds(1);
  }
  static void Look() {
    Popup().Open();
    StepSeconds(1.5);
  }
  static bool HasIcon() { return HomeIcons::ObjectOf(HomeIconPlace::PurchaseGift); }
  static void Claim() {
    Finger::Tap("defaultButton");
    StepSeconds(2);
    CustomPopup* prize = Popups::Opened("popups/rewards");
    ASSERT_TRUE(prize);
    prize->Close();
    StepSeconds(2);
  }
};

TEST_F(IapGiftPopupTest, LeadsToTheShopUntilSomethingIsBought) {
  GoHome();
  EXPECT_TRUE(HasIcon());
  Look();
  ASSERT_TRUE(Finger::Find("browseButton"));
  Finger::Tap("browseButton");
  StepSeconds(2);
  EXPECT_FALSE(Opened());
  EXPECT_EQ((*NavMenu::instance)->currentPanelIndex, 0);
}

TEST_F(IapGiftPopupTest, APurchaseBringsThreeGiftsADayApart) {
  GoHome();
  IapManager::OnPurchaseClicked("gems_100", IapMenu::SHOP);
  StepSeconds(2);
  if (CustomPopup* bought = Popups::Opened("popups/rewards")) bought->Close();
  StepSeconds(2);
  Look();
  Claim();
  EXPECT_EQ(Saved<CurrencyData>().GetKeyCount(1), 1);
  Popup().OnClickedDay(1);
  StepSeconds(0.5);
  EXPECT_TRUE(Finger::Find("timeButton"));
  Later(24);  // while he looks
  StepSeconds(0.5);
  Claim();
  Later(24);  // while he looks at yesterday's
  StepSeconds(0.5);
  EXPECT_TRUE(Finger::Find("defaultButton"));
  Popup().Close();
  GoHome();
  EXPECT_TRUE(HasIcon());
  Look();
  Claim();
  Popup().Close();
  StepSeconds(2);
  EXPECT_FALSE(HasIcon());
}

TEST_F(IapGiftPopupTest, WhereNobodyCanPayHomeHasNoIconOfIt) {
  Grant("{}");
  GoHome();
  EXPECT_FALSE(HasIcon());
}

}  // namespace
