#include "ui/RewardTile.h"

#include "base/texts/CalcUtils.h"
#include "engine/ui/Timelines.h"

COMPONENT(RewardTile);

namespace {

constexpr int kHeap = 10;  // so many coins are one

}  // namespace

void RewardTile::Show(const ItemPtr& shown, bool isTaken) {
  item = shown;
  ShowSprite(&Item::GetBackgroundSprite, background);
  ShowSprite(&Item::GetSprite, icon);
  const engine::AssetRef* const much = item->GetAmount() >= kHeap ? heaps.Find(item->type) : nullptr;
  heap->Object().SetActive(much);
  icon->Object().SetActive(!much);
  if (much) heap->SetPicture(*much);
  amountText->SetText(item->GetAmount() > 1 ? "x" + CalcUtils::FormatNumber(item->GetAmount()) : "");
  checkGo->SetActive(isTaken);
  if (details) details->SetText("<color=gold>" + item->GetName() + "</color>\n" + item->GetDescription());
}

void RewardTile::ShowSprite(void (Item::*get)(const SpriteAction&) const, engine::LivePicture* where) {
  where->sprite = nullptr;
  ((*item).*get)([this, self = engine::Ref<RewardTile>(this), where = engine::Ref<engine::LivePicture>(where),
                  shown = item](std::shared_ptr<const engine::Sprite> sprite) {
    if (self && item == shown) where->sprite = std::move(sprite);  // it may show another one by now
  });
}

void RewardTile::Flow() {
  item->Flow(&Object());
  Need<engine::Timelines>()->Play("land");
}
