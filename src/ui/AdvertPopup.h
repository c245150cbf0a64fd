#pragma once
#include "engine/ui/Text.h"
#include "partners/brennet/Ads.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"

// Stands in for an advert that covers the game. One that pays a reward has to be seen until it has counted down; others
// can be closed soon.
class AdvertPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> promise, countText;
  engine::Ref<CustomButton> leave, take;  // a tap beside the frame clicks `leave`, or `take` once the reward is earned

  brennet::Ads::Format format = brennet::Ads::Format::Rewarded;
  bool isSeen = false;  // true: long enough to earn the reward
  void Open() override;
  void Close() override;
  RECORD_OF(AdvertPopup, CustomPopup, promise, countText, leave, take)

 private:
  engine::Task<> Count();
  engine::Task<> LetLeave();
  engine::Task<> counting;
};
