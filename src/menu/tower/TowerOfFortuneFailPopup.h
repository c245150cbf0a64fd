#pragma once
#include <functional>
#include <memory>

#include "engine/ui/ScrollView.h"
#include "menu/events/PriceButtonContainer.h"
#include "menu/tower/UIPrize.h"
#include "ui/CustomPopup.h"

class TowerOfFortuneEventHandler;

// A trap has all that was won between its teeth: the player pays, watches an advert, or lets it go.
class TowerOfFortuneFailPopup final : public CustomPopup {
 public:
  engine::Ref<engine::ScrollView> scroll;  // what would be lost
  engine::Ref<UIPrize> prize;
  engine::Ref<PriceButtonContainer> priceButtonContainer;
  engine::Ref<engine::SceneObject> rewardedAdsGo;
  engine::Ref<engine::Group> answers;
  float scrollDuration = 0.75f, scrollDelay = 0.75f;  // seconds

  std::shared_ptr<TowerOfFortuneEventHandler> tower;  // set it before it opens

  void Open() override;
  void OnClickAd();
  void AskToGiveUp();
  RECORD_OF(TowerOfFortuneFailPopup, CustomPopup, scroll, prize, priceButtonContainer, rewardedAdsGo, answers,
            scrollDuration, scrollDelay)
  ACTIONS_OF(TowerOfFortuneFailPopup, CustomPopup, OnClickAd, AskToGiveUp)

 private:
  void ShowRewards();
  void ToggleButtons(bool state) { answers->isInteractable = state; }
  void GoOnForAdvert();
  void OnContinueWithGem(bool isPaid, ItemType lacking);
  void GiveUp();
};

// Asks again before the trap may keep everything.
class TowerOfFortuneGiveUpPopup final : public CustomPopup {
 public:
  std::function<void()> onGiveUp;

  void OnGiveUp();
  RECORD_OF(TowerOfFortuneGiveUpPopup, CustomPopup)
  ACTIONS_OF(TowerOfFortuneGiveUpPopup, CustomPopup, OnGiveUp)
};
