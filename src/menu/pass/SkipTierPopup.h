#pragma once
#include "engine/ui/Text.h"
#include "menu/pass/SeasonPopup.h"
#include "ui/PriceButton.h"
#include "ui/items/RewardTile.h"

// Asks before gems open the next tier of the pass.
class SkipTierPopup final : public SeasonPopup {
 public:
  static inline engine::Static<engine::Event<>> OnBought;  // raised when a tier was paid for

  engine::Ref<RewardTile> free, premium;  // what the tier holds
  engine::Ref<engine::SceneObject> lock;  // on the second one: only the Magic Pass has it
  engine::Ref<engine::Text> tierText;
  engine::Ref<PriceButton> skip;

  void Open() override;
  void TrySkipStep();
  static void ShowPrice(PriceButton& button);  // of the next tier
  static bool Pay();                           // false: nothing was paid; who lacks gems is in the small shop
  RECORD_OF(SkipTierPopup, SeasonPopup, free, premium, lock, tierText, skip)
  ACTIONS_OF(SkipTierPopup, SeasonPopup, TrySkipStep)
};
