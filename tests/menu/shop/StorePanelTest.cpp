#include "Finger.h"
#include "menu/rewards/ChestPopup.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shop/StorePanel.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/MetaChestData.h"
#include "player/progress/TrackingEventData.h"
#include "player/progress/TutorialData.h"
#include "run/RunGame.h"

namespace {

class StorePanelTest : public RunGame {
 protected:
  StorePanelTest() {
    Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
    Saved<TutorialData>().keyTutorialDone = true;
    Go(SceneEnum::UI);
  }
  void OpenShop() {
    (*NavMenuController::instance)->ChangePanel(0);
    StepSeconds(1.5);
  }
  static StorePanel& Shop() { return **StorePanel::instance; }
  static CurrencyData& Wallet() { return Saved<CurrencyData>(); }
  static bool IsSeen(const engine::Component& part) { return part.Object().IsActiveInTree(); }
  static void GiveKeys(int kind, int amount) {
    const auto key = std::make_shared<ItemKey>();
    key->subType = kind;
    key->amount = amount;
    key->Gain(ContextCategory::Null);
  }
  void SeeChest() {
    StepSeconds(1);
    EXPECT_FALSE(ChestPopup::IsDone());
    for (int i = 0; i < 4 && !ChestPopup::IsDone(); i++) {
      Tap({540, 480});
      StepSeconds(5);
    }
    EXPECT_TRUE(ChestPopup::IsDone());
  }
};

TEST_F(StorePanelTest, ACardOffersKeysWhereThereAreSomeAndElseGems) {
  OpenShop();
  EXPECT_FALSE(IsSeen(*Shop().silver->keys));
  Wallet().GainGem(ContextCategory::Null, 60);
  StepSeconds(0.5);
  Finger::Tap(*Shop().silver->buyOne->Need<CustomButton>());
  SeeChest();
  EXPECT_EQ(Wallet().gem, 0);
  EXPECT_EQ(Saved<TrackingEventData>().totalOpenedSmallChests, 1);

  GiveKeys(kSilverKey, 2);
  StepSeconds(0.5);
  EXPECT_FALSE(IsSeen(*Shop().silver->buyOne));
  Finger::Tap(*Shop().silver->keys);
  SeeChest();
  EXPECT_EQ(Saved<TrackingEventData>().totalOpenedSmallChests, 3);
  EXPECT_TRUE(IsSeen(*Shop().silver->buyOne));
}

TEST_F(StorePanelTest, HeroChestsWaitForHeroes) {
  OpenShop();
  Finger::Tap("heroStoreLock");
  StepSeconds(1);
  EXPECT_EQ(Shop().pages->Current(), 0);
  Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = true;
  Shop().Activate();
  Finger::Tap("heroTab");
  StepSeconds(1);
  EXPECT_EQ(Shop().pages->Current(), 1);
}

TEST_F(StorePanelTest, WhatWavesHaveFilledFliesInAndOpens) {
  Saved<MetaChestData>().Unlock();
  Go(SceneEnum::UI);
  StepSeconds(4);
  EXPECT_FALSE(Saved<MetaChestData>().CanFlow());
  Finger::Tap("metaChest");
  SeeChest();
  EXPECT_EQ(Saved<MetaChestData>().GetTotalKeyCount(), 0);
  EXPECT_TRUE(Saved<FeatureUnlockData>().metaChestTutorialComplete);
}

}  // namespace
