#include "menu/tower/UIPrize.h"

#include "base/texts/CalcUtils.h"
#include "engine/ui/Counter.h"
#include "menu/events/RewardPanel.h"

COMPONENT(UIPrize);

namespace {

constexpr int kHeap = 10;  // gems

}  // namespace

void UIPrize::Initialize(const RemoteRewardData& reward) {
  const ItemPtr item = RewardPanel::GetFirstItemToShow(reward);
  const engine::AssetRef* const heap = item->GetAmount() >= kHeap ? heaps.Find(item->type) : nullptr;
  rewardImage->SetAlpha(heap ? 1 : 0);
  if (heap) rewardImage->SetPicture(*heap);
  icon->Object().SetActive(!heap);
  const auto put = [icon = icon](std::shared_ptr<const engine::Sprite> sprite) {
    if (icon) icon->sprite = std::move(sprite);
  };
  const bool isRiddle = item->questionMark && item->type == ItemType::Material;
  isRiddle ? item->GetBackgroundSprite(put) : item->GetSprite(put);
  if (auto* counter = amountText->Get<engine::Counter>()) {
    counter->write = &CalcUtils::FormatWhole;
    counter->value = item->GetAmount();
  } else {
    amountText->Show("xAmount", CalcUtils::FormatWhole(item->GetAmount()));
  }
}
