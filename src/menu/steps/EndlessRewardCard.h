#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Text.h"
#include "player/offers/EndlessRewardData.h"
#include "ui/CustomButton.h"
#include "ui/items/RewardRow.h"

// A card of a step offer: what it holds, and how it is had. Until its turn it is locked.
class EndlessRewardCard final : public engine::Component {
 public:
  engine::Ref<RewardRow> rewards;
  engine::Ref<CustomButton> button, rewardedButton;  // the latter for an advert
  engine::Ref<engine::Text> priceLater;              // while it is locked

  void Initialize(const EndlessRewardItemData& itemData, bool isClaimable);
  void Unlock();
  const EndlessRewardItemData& Shown() const { return shown; }
  RECORD(EndlessRewardCard, rewards, button, rewardedButton, priceLater)

 private:
  EndlessRewardItemData shown;
};
