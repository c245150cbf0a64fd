#include "menu/races/RewardChestNode.h"

#include <utility>

#include "base/texts/CalcUtils.h"

COMPONENT(RewardChestNode);

void RewardChestNode::Initialize(const Chest& shown, std::function<bool()> collect) {
  chest = shown;
  onCollected = std::move(collect);
  chestImage->SetPicture(chest.isSpecial ? specialChestSprite : normalChestSprite);
  sliderImage->SetFillAmount(chest.fillAmount);
  requiredCollectableText->Show("xAmount", CalcUtils::FormatWhole(chest.requiredCollectableAmount));
  tooltip->Hold(chest.items);
  Need<engine::Timelines>()->Play(chest.isCollected ? "open" : chest.isCollectable ? "ready" : "locked");
}

void RewardChestNode::OnClick() {
  if (chest.isCollected) return;
  if (!chest.isCollectable) return tooltip->Explain();
  if (!onCollected()) return;
  chest.isCollected = true;
  Need<engine::Timelines>()->Play("burst");
}
