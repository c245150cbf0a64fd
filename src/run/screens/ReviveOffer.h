#pragma once
#include "engine/content/Action.h"
#include "engine/core/Event.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "ui/CustomButton.h"
#include "ui/items/RewardRow.h"

// A pack for money on the revive screen, as a quiet strip at its foot: what is in it helps a fallen hero. While nobody
// can pay it isn't there.
class ReviveOffer final : public engine::Component {
 public:
  engine::Ref<RewardRow> rewards;
  engine::Ref<engine::Text> titleText, subtitleText, dealText;
  engine::Ref<engine::SceneObject> dealGo;
  engine::Ref<CustomButton> buyButton;

  engine::Event<> OnReviveOfferClicked, OnReviveFailed, OnReviveBought;

  void Init();  // as the revive screen opens: shows it, if there is one for this player
  void OnClick();
  RECORD(ReviveOffer, rewards, titleText, subtitleText, dealText, dealGo, buyButton)
  ACTIONS(ReviveOffer, OnClick)

 private:
  void ShowDeal(int discount, int extra);
  bool OnBought();
};
