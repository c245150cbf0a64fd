#pragma once
#include "engine/ui/Timelines.h"
#include "ui/CustomPopup.h"
#include "ui/PriceButton.h"
#include "ui/items/RewardRow.h"

// The night guard brings many hours of the watchtower's earnings at once: for a token, and while the player has none,
// for energy or an advert.
class NightGuardPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Timelines> owl;
  engine::Ref<engine::Text> introText;  // says how many hours
  engine::Ref<RewardRow> uiRewards;
  engine::Ref<engine::SceneObject> tokenGo, gemGo, rewardedAdGo;  // the ways to pay
  engine::Ref<engine::Text> nightGuardTokenAmountText, nightGuardTokenText;
  engine::Ref<PriceButton> gemButton;  // for energy
  engine::Ref<engine::Text> remaningAttemptText;
  engine::Ref<CustomButton> adButton;

  static bool HasNews();  // the player can pay, and hasn't looked since

  void Open() override;
  void OnClickToken();
  void OnClickGem();
  void OnClickAd();
  RECORD_OF(NightGuardPopup, CustomPopup, owl, introText, uiRewards, tokenGo, gemGo, rewardedAdGo,
            nightGuardTokenAmountText, nightGuardTokenText, gemButton, remaningAttemptText, adButton)
  ACTIONS_OF(NightGuardPopup, CustomPopup, OnClickToken, OnClickGem, OnClickAd)

 private:
  void UpdateUI();
  void ToggleButtons();
  engine::Task<> Claim(ItemList given);  // shows it
};
