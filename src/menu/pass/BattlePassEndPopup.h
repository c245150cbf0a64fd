#pragma once
#include "engine/ui/Text.h"
#include "menu/pass/SeasonPopup.h"
#include "ui/CustomButton.h"

// A season is over: how far the player came, and what lies in his bank. The button pays all that he has earned, and the
// next season begins.
class BattlePassEndPopup final : public SeasonPopup {
 public:
  engine::Ref<engine::Text> tierText, gemText;
  engine::Ref<engine::Text> waitingText;              // how many rewards the button pays
  engine::Ref<engine::SceneObject> bankGo, noBankGo;  // with gems in the bank, and without
  engine::Ref<CustomButton> claim;

  void Open() override;
  void Claim();
  RECORD_OF(BattlePassEndPopup, SeasonPopup, tierText, gemText, waitingText, bankGo, noBankGo, claim)
  ACTIONS_OF(BattlePassEndPopup, SeasonPopup, Claim)

 private:
  void SetTexts();
  bool EndsWithSeason() const override { return false; }
};
