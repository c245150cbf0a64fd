#pragma once
#include <memory>

#include "menu/events/PriceButtonContainer.h"
#include "menu/tower/FortuneChallengeController.h"
#include "menu/tower/UIPrize.h"
#include "ui/CustomPopup.h"

class TowerOfFortuneEventHandler;

// The tower: its board, what was won so far, the prize at the top. Without a climb it lies in the dark, and sells one.
class TowerOfFortuneOnGoingPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Timelines> states;  // "joined" and "joinable"
  engine::Ref<engine::Graphic> darkSurface;
  engine::Ref<CustomButton> quitButton;
  engine::Ref<RewardPanel> rewardPanel;
  engine::Ref<PriceButtonContainer> priceButtonContainer;
  engine::Ref<UIPrize> prize;
  engine::Ref<FortuneChallengeController> challengeController;

  std::shared_ptr<TowerOfFortuneEventHandler> tower;  // set it before it opens

  void Open() override;
  void Close() override;
  void OnClosed() override;
  void TryQuit();   // the way out
  void Continue();  // after a trap
  void Update() override;
  RECORD_OF(TowerOfFortuneOnGoingPopup, CustomPopup, states, darkSurface, quitButton, rewardPanel, priceButtonContainer,
            prize, challengeController)
  ACTIONS_OF(TowerOfFortuneOnGoingPopup, CustomPopup, TryQuit)

 private:
  void Initialize();
  void ToggleJoin(bool isJoinable);
  void TryJoin(bool isPaid, ItemType lacking);
  void ShowWallet(bool isShown);
  void ToggleTrap(bool isOpen);
  FortuneChallengeController::Calls Calls();
  void OnPreFail();
  void OnPostFail();
  void AskAgain();
  void PostCompleteChallenge();

  bool isJoined = false;
  bool isDecided = false;  // a trap has been turned, or the top's card: there is nothing to go home with
  ItemList given;          // at the top
};
