#include "menu/meter/RewardMeterPopup.h"

#include "base/save/SaveLoadManager.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/HomeIcons.h"
#include "player/offers/OffersData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "ui/Popups.h"
#include "ui/Rows.h"
#include "ui/ToastManager.h"
#include "ui/UIScenePopupManager.h"
#include "ui/buying/Sale.h"

COMPONENT(RewardMeterPopup);
COMPONENT(RewardMeterItem);

namespace {

RewardMeterData& Meter() { return Saved<RewardMeterData>(); }
const engine::List<RewardedMeterReward>& Stops() { return RewardMeterPopup::Offer()->Settings().RewardedMeterRewards; }
RewardData PrizeOf(const RewardedMeterReward& stop) {
  return stop.reward.GetRewardData(Saved<StageProgressData>().GetLastUnlockedStageIndex(), false);
}

HOME_ICON(
    AdvertMeter, .picture = "ui/home-adverts", .name = "ui_rewardMeter",
    .isThere =
        [] {
          const auto offer = RewardMeterPopup::Offer();
          return offer && offer->IsOpen();
        },
    .open = [] { Popups::Open("popups/reward-meter"); },
    .end = [] { return RewardMeterPopup::Offer()->GetCloseTime(); });

// Gives the prize that this advert has reached, if it has. Null: it has not.
ItemList CountAdvert() {
  if (!RewardMeterPopup::Offer()) return {};
  Meter().Count++;
  Meter().SetDirty();
  for (const RewardedMeterReward& stop : Stops()) {
    if (stop.adCount != Meter().Count) continue;
    const ItemList prize = PrizeOf(stop).GetItemsToGain();
    ConvertedPlayerData::CollectRewards(ContextCategory::RewardMeter, prize, true);
    return prize;
  }
  return {};
}

// The part of the way between two stops. Of equal ones the second is reached together with the first.
float PartOf(int count, int from, int to) {
  if (count >= to) return 1;
  return count > from ? static_cast<float>(count - from) / static_cast<float>(to - from) : 0;
}

}  // namespace

void RewardMeterItem::Show(const RewardedMeterReward& stop, int count) {
  const bool isReached = count >= stop.adCount;
  rewardItem->Show(PrizeOf(stop).GetItemsToShow()[0], isReached);
  rewardCount->SetText(std::to_string(stop.adCount));
  rewardCount->color = isReached ? reached : engine::Color();
}

std::shared_ptr<OfferData> RewardMeterPopup::Offer() {
  const auto offer = Saved<OffersData>().GetOfferDataFromGroupId(OfferData::kRewardMeter);
  return offer && !offer->Settings().RewardedMeterRewards.IsEmpty() ? offer : nullptr;
}

void RewardMeterPopup::Open() {
  const auto offer = Offer();
  if (!offer) return;
  timeText->Initialize(offer->GetEnd(), [this] { Close(); });
  Refresh();
  CustomPopup::Open();
  UIScenePopupManager::CountShowing(
      this, [offer](bool isForced) { offer->OnShown(isForced); }, [] { HomeIcons::FlyTo(HomeIconPlace::AdvertMeter); });
}

// The prizes stand at equal distances, whatever they cost.
void RewardMeterPopup::Refresh() {
  const auto& stops = Stops();
  const int count = Offer()->NeverShownBefore() ? 0 : Meter().Count, last = stops.Count() - 1;
  const float width = bar->sizeDelta.x, step = width / static_cast<float>(stops.Count());
  Rows::Fill<RewardMeterItem>(itemParent, item, last, [&](RewardMeterItem& each, int index) {
    each.Show(stops[index], count);
    each.Get<engine::Rect>()->SetAnchoredPosition({step * static_cast<float>(index + 1) - width / 2, 0});
  });
  finalItem->Show(stops[last], count);
  float way = 0;
  int before = 0, next = 0;
  for (const RewardedMeterReward& stop : stops) {
    way += PartOf(count, before, stop.adCount);
    before = stop.adCount;
    if (next == 0 && stop.adCount > count) next = stop.adCount;
  }
  fill->SetFillAmount(way / static_cast<float>(stops.Count()));
  adCountText->SetText(std::to_string(count));
  next > 0 ? mainText->Show("ui_rewardMeter_next", next - count) : mainText->SetKey("ui_allRewardsClaimed");
  next > 0 ? button->Enable() : button->Disable();
}

void RewardMeterPopup::OnButtonClick() {
  if (button->IsDisabled()) return ToastManager::Show("ui_allRewardsClaimed");
  const auto show = [popup = engine::Ref<RewardMeterPopup>(this)](const ItemList& prize) {
    if (!popup) return false;
    if (prize) Popups::Get<RewardsPopup>("popups/rewards")->Open(prize);
    if (popup->isOpen) popup->Refresh();
    return true;
  };
  Sale::GiveForAdvert(RewardedType::RewardMeter, &CountAdvert, show);
}
