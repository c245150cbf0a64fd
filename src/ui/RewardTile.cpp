#include "ui/RewardTile.h"

#include "base/texts/CalcUtils.h"

COMPONENT(RewardTile);

void RewardTile::Show(const ItemPtr& shown, bool isTaken) {
  item = shown;
  icon->sprite = nullptr;
  item->GetSprite([this, self = engine::Ref<RewardTile>(this), shown](std::shared_ptr<const engine::Sprite> sprite) {
    if (self && item == shown) icon->sprite = std::move(sprite);  // it may show another one by now
  });
  amountText->SetText(item->GetAmount() > 1 ? "x" + CalcUtils::FormatNumber(item->GetAmount()) : "");
  checkGo->SetActive(isTaken);
}

void RewardTile::Flow() { item->Flow(&Object()); }
