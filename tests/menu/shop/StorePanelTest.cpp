#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "engine/ui/Group.h"
#include "menu/heroes/InsufficientShardsPopup.h"
#include "menu/inventory/ItemPopup.h"
#include "menu/rewards/ChestPopup.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shop/StorePanel.h"
#include "player/economy/CurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/MetaChestData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "player/rewards/EnchantedChestData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

namespace {

class StorePanelTest : public RunGame {
 protected:
  StorePanelTest() {
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupShopComplete = features.newFeaturePopupInventoryComplete = true;
    orvell::OrvellFramework::Settings().skipTutorial = true;
    Go(SceneEnum::UI);
  }
  static void TakeFreeGold() { Saved<AdData>().GetRewardedAdData(RewardedType::GoldFree).currentAttempts = 0; }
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

TEST_F(StorePanelTest, WhereNoAdvertIsGrantedNoneIsOffered) {
  OpenShop();
  for (const int aDay : {1, 0}) {
    Saved<AdData>().GetRewardedAdData(RewardedType::SmallChest).maxAttempts = aDay;
    Wallet().GainGem(ContextCategory::Null, 1);  // makes the card look at the adverts again
    EXPECT_EQ(IsSeen(*Shop().silver->advert), aDay > 0);
  }
}

// The shop shows each piece of the enchanted set before a purchase.
TEST_F(StorePanelTest, TheEnchantedSetIsLookedAtPieceByPiece) {
  OpenShop();
  Finger::Tap(*Shop().enchanted->inspect->Need<CustomButton>());
  StepSeconds(0.6);
  auto& popup = *Popups::Opened("popups/gear")->Get<ItemPopup>();
  const std::string weapon = popup.head->title->Shown();
  ASSERT_TRUE(IsSeen(*popup.previewPanel));
  Finger::Tap(*popup.previewPanel->Object().Child(static_cast<int>(ItemSlot::Ring))->Get<CustomButton>());
  StepSeconds(0.6);
  EXPECT_NE(popup.head->title->Shown(), weapon);
  EXPECT_TRUE(IsSeen(*popup.previewPanel));
}

// The card offers an advert once a day, and shows when the next one comes.
TEST_F(StorePanelTest, AnAdvertOpensAChestADay) {
  const engine::DateTime noon = engine::DateTime::Of(2026, 12, 25, 12);
  ServerTimeController::SetServerTime(noon);
  OpenShop();
  const CustomButton& advert = *Shop().silver->advert;
  Finger::Tap(advert);
  StepSeconds(12);
  Finger::Tap("take");
  SeeChest();
  EXPECT_EQ(Saved<GearsData>().unequippedGears.Count(), 1);
  EXPECT_TRUE(advert.IsDisabled());
  EXPECT_EQ(advert.text->Shown(), "19h 59m");
  Finger::Tap(advert);
  StepSeconds(12);
  EXPECT_FALSE(Finger::Find("take"));
  ServerTimeController::SetServerTime(noon.AddHours(5));
  StepSeconds(0.5);
  EXPECT_TRUE(advert.text->Shown().starts_with("15h") || advert.text->Shown().starts_with("14h"))
      << advert.text->Shown();
  ServerTimeController::SetServerTime(noon.AddSeconds(86400 + 60));
  StepSeconds(2);
  EXPECT_FALSE(advert.IsDisabled());
  EXPECT_EQ(advert.text->Shown(), "");
}

TEST_F(StorePanelTest, WhoLacksShardsIsLedToTheirChests) {
  Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = true;
  GiveKeys(kSilverKey, 1);  // keys for gear would open the first page
  Go(SceneEnum::UI);
  for (int visit = 0; visit < 2; visit++) {
    Popups::Get<InsufficientShardsPopup>("popups/hero-shards")->Open(*Saved<HeroesData>().GetCurrentHero());
    StepSeconds(1);
    Finger::Tap(*Popups::Opened("popups/hero-shards")->Object().FindDescendant("shop")->Need<engine::Button>());
    StepSeconds(1.5);
    EXPECT_EQ((*NavMenuController::instance)->currentPanelIndex, 0);
    EXPECT_EQ(Shop().pages->Current(), 1);
    (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
    StepSeconds(1.5);
  }
  OpenShop();
  EXPECT_EQ(Shop().pages->Current(), 0) << "keys to chests with gear wait there";
}

TEST_F(StorePanelTest, FromTheSecondVisitOnHeIsLedToWhatHisKeysOpen) {
  constexpr float kDown = 100;
  TakeFreeGold();
  GiveKeys(kSilverKey, 1);
  const auto visit = [this] {
    Shop().ResetScroll(true, kDown);
    OpenShop();
    const float place = Shop().scrollRectTransform->AnchoredPosition().y;
    (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
    StepSeconds(1.5);
    return place;
  };
  EXPECT_EQ(visit(), kDown);
  EXPECT_EQ(visit(), 0);
  Wallet().TrySpendKeys(ContextCategory::Null, kSilverKey);
  EXPECT_EQ(visit(), kDown) << "without keys it is as he left it";
}

// The tab's badge called him: it means gold that lies below the edge.
TEST_F(StorePanelTest, WithoutKeysHeIsLedToWhatIsFree) {
  OpenShop();
  const engine::Rect& gift = *engine::SceneObject::Find("goldCategory")->Need<engine::Rect>();
  const engine::Rect& page = *Shop().scrollRectTransform->Object().Parent()->Need<engine::Rect>();
  EXPECT_GE(gift.BoxIn(page).low.y, page.Low().y);
  EXPECT_LE(gift.BoxIn(page).high.y, page.High().y + 1);
}

// The remote configuration can switch this on.
TEST_F(StorePanelTest, TheShopMayForgetWhereHeWas) {
  TakeFreeGold();
  Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = true;
  auto& settings = orvell::OrvellFramework::Settings();
  for (const bool forgets : {false, true}) {
    settings.storeOpensAtTop = settings.storeResetOnClose = settings.enchantedIsRed = forgets;
    OpenShop();
    const std::string card = Shop().enchanted->Need<engine::Image>()->picture.Path();
    EXPECT_EQ(card == Shop().redCard.Path(), forgets) << card;
    Shop().ActivateTab(1);
    StepSeconds(1);
    (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
    StepSeconds(1);
    EXPECT_EQ(Shop().pages->Current(), forgets ? 0 : 1);
    Shop().ActivateTab(0);
    StepSeconds(1);
    Shop().ResetScroll(true, 100);
    OpenShop();
    EXPECT_EQ(Shop().scrollRectTransform->AnchoredPosition().y, forgets ? 0 : 100);
    (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
    StepSeconds(1);
  }
}

TEST_F(StorePanelTest, AKeyToAChestThatIsntThereCallsNobody) {
  for (const RewardedType each :
       {RewardedType::SmallChest, RewardedType::MegaChest, RewardedType::GoldFree, RewardedType::Gold}) {
    Saved<AdData>().GetRewardedAdData(each).currentAttempts = 0;
  }
  GiveKeys(kEnchantedKey, 1);
  for (const bool isThere : {true, false}) {
    Saved<EnchantedChestData>().remoteData.active = isThere;
    OpenShop();
    EXPECT_EQ(IsSeen(*Shop().enchanted), isThere);
    EXPECT_EQ(Shop().storeTabNotif->Object().IsActive(), isThere);
    (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
    StepSeconds(1);
  }
}

TEST_F(StorePanelTest, KeysToHeroesThatCameTogetherAreOneGift) {
  Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = true;
  OpenShop();
  Shop().ActivateTab(1);
  StepSeconds(1);
  const auto& card = *engine::SceneObject::Find("smallHero")->Get<ChestShopItem>();
  for (const bool areSeveral : {false, true}) {
    GiveKeys(kSmallHeroKey, 2);
    StepSeconds(0.5);
    EXPECT_EQ(card.keys->text->Shown().find("Open all") != std::string::npos, areSeveral);
  }
}

TEST_F(StorePanelTest, HeroChestsWaitForHeroes) {
  OpenShop();
  EXPECT_FALSE(Shop().heroTabNotif->Object().IsActive());  // an advert would open one of them
  for (const int stage : {1, 3}) {
    Saved<StageProgressData>().lastUnlockedStage = stage - 1;
    for (const char* lock : {"heroStoreLock", "heroes"}) {
      ToastManager::ShowToast("", ToastType::Warning, false);
      Finger::Tap(lock);
      StepSeconds(1);
      EXPECT_EQ((*ToastManager::instance)->text->Shown(), "Play stage 3") << lock;
    }
  }
  EXPECT_EQ(Shop().pages->Current(), 0);
  Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = true;
  Shop().Activate();
  StepSeconds(0.5);
  EXPECT_TRUE(Shop().heroTabNotif->Object().IsActive());
  Finger::Tap("heroTab");
  StepSeconds(1);
  EXPECT_EQ(Shop().pages->Current(), 1);
}

// After a purchase the shop waits until the thumb has paused, and shows that to whoever taps. Swipes are no such taps:
// else it would stay deaf as long as he looks around.
TEST_F(StorePanelTest, WhoScrollsAfterAPurchaseIsHeardAtOnce) {
  OpenShop();
  const auto& goods = *Shop().Need<engine::Group>();
  const auto tap = [] {
    Tap({540, 1000});
    StepSeconds(0.9);
  };
  StorePanel::AwaitThumb(ThumbRests::AfterPrice());
  for (int i = 0; i < 5; i++) tap();
  EXPECT_FALSE(goods.catchesTouches);
  EXPECT_LT(goods.brightness, 1);
  Press({540, 1000});
  for (const float way : {40.0f, 80.0f, 120.0f}) {
    Move({540, 1000 - way});
    Step();
  }
  Release({540, 880});
  Step(2);
  EXPECT_TRUE(goods.catchesTouches);
  EXPECT_EQ(goods.brightness, 1);
}

// The wallet lies above all goods: who taps there means none of them, and has come to buy.
TEST_F(StorePanelTest, WhoComesByTheWalletMayBuyAtOnce) {
  OpenShop();
  Finger::Tap("buyGems");
  StepSeconds(0.6);
  EXPECT_TRUE(Shop().Need<engine::Group>()->catchesTouches);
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
