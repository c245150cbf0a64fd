#include "menu/snitch/SnitchPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Tweens.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/NavMenuController.h"
#include "menu/snitch/SnitchData.h"
#include "menu/snitch/SnitchManager.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "ui/Popups.h"
#include "ui/buying/Sale.h"

COMPONENT(SnitchPopup);

namespace {

constexpr float kDrop = 1;  // seconds until the bag has burst

// Shows the first thing of each bag.
ItemList AllBags() {
  ItemList all = ItemList::New();
  const auto& config = Saved<SnitchData>().remoteData;
  if (!config) return all;
  const int stage = Saved<StageProgressData>().GetLastUnlockedStageIndex();
  for (const RemoteRewardData& bag : config->rewards) {
    const RewardData held = bag.GetRewardData(stage, false);
    if (!held.GetItemsToShow().IsEmpty()) all.Add(held.GetItemsToShow()[0]);
  }
  return all;
}

ItemList Catch() {
  const ItemList given = Saved<SnitchData>().GetRewards();
  ConvertedPlayerData::CollectRewards(ContextCategory::Snitch, given, true);
  return given;
}

}  // namespace

void SnitchPopup::Open() {
  rewards->Show(AllBags());
  CustomPopup::Open();
}

void SnitchPopup::OnClickAd() {
  Sale::GiveForAdvert(RewardedType::Snitch, &Catch, [popup = engine::Ref<SnitchPopup>(this)](const ItemList& given) {
    if (popup) popup->OnSnitchCaught(given);
    return static_cast<bool>(popup);
  });
}

void SnitchPopup::OnSnitchCaught(const ItemList& given) {
  if (SnitchManager* home = *SnitchManager::instance) home->HideSnitch();
  Rest(kDrop);
  scene->Play("drop");
  SfxManager::Play2D(SoundEvent::ui_meta_blackbird_drop);
  Popups::Get<RewardsPopup>("popups/rewards")->OpenAfter(kDrop, given);
  engine::Tweens::Delay(this, kDrop, &SnitchPopup::Close).Unscaled();
  NavMenuController::AwaitThumb();
}
