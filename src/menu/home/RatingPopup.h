#pragma once
#include "engine/ui/Image.h"
#include "ui/CustomPopup.h"

// Asks the player whether he likes to rate the game.
class RatingPopup final : public CustomPopup {
 public:
  engine::Ref<engine::LivePicture> hero;  // the player's own hero asks

  void Open() override;
  void Close() override;  // the question may come again later
  void Rate();
  RECORD_OF(RatingPopup, CustomPopup, hero)
  ACTIONS_OF(RatingPopup, CustomPopup, Rate)
};
