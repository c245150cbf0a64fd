#include "menu/tower/TowerOfFortuneFailPopup.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Group.h"
#include "menu/events/RewardPanel.h"
#include "menu/tower/TowerOfFortuneEventHandler.h"
#include "player/progress/AdData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"
#include "ui/Rows.h"
#include "ui/buying/MiniShopPopup.h"
#include "ui/buying/Sale.h"
#include "ui/items/RewardTile.h"

COMPONENT(TowerOfFortuneFailPopup);
COMPONENT(TowerOfFortuneGiveUpPopup);

namespace {

constexpr int kInSight = 3;  // rewards

}  // namespace

void TowerOfFortuneFailPopup::Open() {
  if (isOpen) return;
  CustomPopup::Open();
  ToggleButtons(true);
  if (!tower) return;
  AwaitThumb();  // it comes while the thumb turns cards, and its price lies there
  priceButtonContainer->Initialize(
      tower->FailPrice(), [this](bool isPaid, ItemType lacking) { OnContinueWithGem(isPaid, lacking); },
      [this](int gems) { tower->OnGemSpent(gems); });
  prize->Initialize(tower->FinalPrize());
  rewardedAdsGo->SetActive(tower->CanRewarded());
  ShowRewards();
  TrackingEventData::SendFeatureImpressionEvent("tower_of_fortune_fail_popup", "force");
}

// Of many, all pass by once.
void TowerOfFortuneFailPopup::ShowRewards() {
  const ItemList items = RewardPanel::GetItemsToShow(tower->CollectedRewards());
  Rows::Fill<RewardTile>(scroll->content, "popups/fortune-lost", items.Count(),
                         [&items](RewardTile& each, int index) { each.Show(items[index], false); });
  scroll->horizontal = items.Count() > kInSight;
  if (!scroll->horizontal) return;
  const auto now = [this] { return scroll->NormalizedPosition().x; };
  const auto set = [this](float to) { scroll->SetNormalizedPosition({to, 0}); };
  set(1);
  engine::Tweens::To(this, now, set, 0.0f, scrollDuration).Delayed(scrollDelay).Unscaled();
}

void TowerOfFortuneFailPopup::OnClickAd() {
  const engine::Ref<TowerOfFortuneFailPopup> popup(this);
  // A late one may find that he has paid, or given up: then he gets what going on costs.
  const auto goOn = [popup, price = tower->FailPrice()] {
    const bool isUndecided = popup && popup->isOpen && !Popups::Opened("popups/fortune-give-up");
    isUndecided ? popup->GoOnForAdvert() : Sale::GiveInstead(RewardPanel::GetItemsToGain(price));
  };
  const auto closed = [popup] {
    if (popup) popup->ToggleButtons(true);
  };
  AdData& adverts = Saved<AdData>();
  if (adverts.GetRewardedAdData(RewardedType::TowerOfFortune).TryShowAd(&adverts, goOn, closed)) ToggleButtons(false);
}

void TowerOfFortuneFailPopup::GoOnForAdvert() {
  tower->OnEventSend("video_continue");
  tower->OnRewardedWatch();
  Close();
  tower->OnPlayOn();
}

void TowerOfFortuneFailPopup::OnContinueWithGem(bool isPaid, ItemType lacking) {
  tower->OnEventSend("continue");
  if (!isPaid) return MiniShopPopup::OpenFor(lacking, IapMenu::MINISHOP_TOF_FAIL);
  Close();
  tower->OnPlayOn();
}

void TowerOfFortuneFailPopup::AskToGiveUp() {
  auto* question = Popups::Get<TowerOfFortuneGiveUpPopup>("popups/fortune-give-up");
  question->onGiveUp = [this] { GiveUp(); };
  question->Open();
}

void TowerOfFortuneFailPopup::GiveUp() {
  Close();
  tower->OnEventSend("forfeit");
  tower->OnGiveUp();
}

void TowerOfFortuneGiveUpPopup::OnGiveUp() {
  Close();
  if (onGiveUp) onGiveUp();
}
