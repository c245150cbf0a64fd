#pragma once
#include <functional>

#include "engine/ui/Text.h"
#include "player/progress/AdData.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"

// Stands in for an advert: who waits until it has counted down is rewarded.
class AdvertPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> countText;
  engine::Ref<CustomButton> leave, take;  // a tap beside the frame means the first, and the other once it is earned

  void Begin(RewardedType type, std::function<void()> onSuccess, std::function<void()> onFailure);
  void Open() override;
  void Close() override;  // without the reward, when that has not been taken
  void TakeReward();
  RECORD_OF(AdvertPopup, CustomPopup, countText, leave, take)
  ACTIONS_OF(AdvertPopup, CustomPopup, TakeReward)

 private:
  engine::Task<> Count();
  engine::Task<> counting;
  RewardedType placement = RewardedType::Revive;
  std::function<void()> reward, refusal;
};

// Shows adverts as long as there is nobody who pays for them: all who ask get the popup above.
class PlaceholderAdverts final : public AdPresenter {
 public:
  void ShowInterstitial(const std::string&) override {}  // nobody would look at it
  void ShowAttemptToast(int secondsToNext) override;

 private:
  bool ShowRewarded(RewardedType type, std::function<void()> onSuccess, std::function<void()> onFailure) override;
};
