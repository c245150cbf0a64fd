#include "menu/tower/TowerOfFortuneOnGoingPopup.h"

#include "menu/shell/MenuWallet.h"
#include "menu/tower/FortuneFinalAnimationHandler.h"
#include "menu/tower/TowerOfFortuneEventHandler.h"
#include "menu/tower/TowerOfFortuneFailPopup.h"
#include "menu/tower/TowerOfFortuneQuitPopup.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"
#include "ui/buying/MiniShopPopup.h"

COMPONENT(TowerOfFortuneOnGoingPopup);

void TowerOfFortuneOnGoingPopup::Open() {
  if (isOpen || (tower && !tower->IsUnderWay() && !tower->CanJoin())) return;  // the time has passed
  CustomPopup::Open();
  if (tower) Initialize();
}

void TowerOfFortuneOnGoingPopup::Initialize() {
  const bool isClimbing = tower->IsUnderWay();
  priceButtonContainer->Initialize(
      tower->JoinPrice(), [this](bool isPaid, ItemType lacking) { TryJoin(isPaid, lacking); },
      [this](int gems) { tower->OnGemSpent(gems); });
  prize->Initialize(tower->FinalPrize());
  rewardPanel->Initialize(isClimbing ? tower->CollectedRewards() : RemoteRewardData{.ignoreScale = true});
  challengeController->Initialize({tower, tower->Config()}, tower->FirstJoin(), Calls());
  challengeController->InitializeChallenge(isClimbing ? tower->CurrentFloor() : 0,
                                           isClimbing ? tower->TrapDecreaseCount() : 0);
  ToggleJoin(!isClimbing);
  TrackingEventData::SendFeatureImpressionEvent("tower_of_fortune_ongoing_popup",
                                                isClimbing ? "force" : "tower_of_fortune_scene_icon");
  if (!isClimbing) TowerOfFortuneEventHandler::OnInitEventSend();
  tower->OnBoardShown(this);
  if (tower->IsTrapped()) AskAgain();
}

// The game ended before the player had answered. At once: no card is to be turned now.
void TowerOfFortuneOnGoingPopup::AskAgain() {
  isDecided = true;
  challengeController->SetPauseState(FortuneChallengeController::Trap, true);
  states->Play("joined").Complete();  // else it would bring back what the trap hides
  OnPostFail();
}

FortuneChallengeController::Calls TowerOfFortuneOnGoingPopup::Calls() {
  return {.onCardSelected =
              [this](const RemoteRewardData& reward) {
                tower->OnRewardWon(reward);
                rewardPanel->CurrentRewards = tower->CollectedRewards();  // which is seen as the card lands
              },
          .onEventSend = [this](const std::string& action) { tower->OnEventSend(action); },
          .onFloorUpdated = [this] { tower->OnFloorUpdated(); },
          .onPreFail = [this] { OnPreFail(); },
          .onPostFail = [this] { OnPostFail(); },
          .onPreComplete =
              [this] {
                isDecided = true;
                given = tower->OnComplete();
              },
          .onPostComplete = [this] { PostCompleteChallenge(); }};
}

// Where gems are paid the player sees how many he has.
void TowerOfFortuneOnGoingPopup::ShowWallet(bool isShown) { Need<WithoutWallet>()->SetEnabled(!isShown); }

// While the trap asks there is no other way out, and what was won lies between its teeth.
void TowerOfFortuneOnGoingPopup::ToggleTrap(bool isOpen) {
  ShowWallet(isOpen);
  quitButton->Object().SetActive(!isOpen);
  rewardPanel->Object().SetActive(!isOpen);
}

void TowerOfFortuneOnGoingPopup::ToggleJoin(bool isJoinable) {
  isJoined = !isJoinable;
  states->Play(isJoinable ? "joinable" : "joined");
  challengeController->SetPauseState(FortuneChallengeController::NotJoined, isJoinable);
  darkSurface->catchesTouches = isJoinable;
  isDecided = false;
  quitButton->Object().SetActive(true);
  quitButton->text->SetKey(isJoinable ? "ui_exit" : "ui_collectAndQuit");
  ShowWallet(isJoinable);
}

// Dealt anew, so that a thumb that goes on tapping turns no card unseen.
void TowerOfFortuneOnGoingPopup::TryJoin(bool isPaid, ItemType lacking) {
  if (!isPaid) return MiniShopPopup::OpenFor(lacking, IapMenu::MINISHOP_TOF_JOIN);
  tower->OnJoin();
  ToggleJoin(false);
  challengeController->InitializeChallenge(0, 0);
}

// Nobody begins a climb when the event ends; one that is under way goes on.
void TowerOfFortuneOnGoingPopup::Update() {
  if (isOpen && challengeController->isAsking) {
    challengeController->isAsking = Popups::Opened("popups/fortune-quit") != nullptr;
  }
  if (isOpen && tower && !isJoined && !tower->CanJoin()) Close();
}

void TowerOfFortuneOnGoingPopup::TryQuit() {
  if (!tower || !isJoined) return Close();
  if (isDecided) return;
  auto* question = Popups::Get<TowerOfFortuneQuitPopup>("popups/fortune-quit");
  question->tower = tower;
  question->Open();
  challengeController->isAsking = true;
}

void TowerOfFortuneOnGoingPopup::OnPreFail() {
  isDecided = true;
  tower->OnPreFail();
}

void TowerOfFortuneOnGoingPopup::OnPostFail() {
  if (!isOpen) return;
  ToggleTrap(true);
  auto* trap = Popups::Get<TowerOfFortuneFailPopup>("popups/fortune-fail");
  trap->tower = tower;
  trap->Open();
}

void TowerOfFortuneOnGoingPopup::Continue() {
  isDecided = false;
  ToggleTrap(false);
  challengeController->Continue();
}

void TowerOfFortuneOnGoingPopup::PostCompleteChallenge() {
  auto* top = Popups::Get<FortuneFinalAnimationHandler>("popups/fortune-top");
  Close();
  top->Celebrate(given, tower->FinalPrize(), tower->Config()->floors.Count());
}

void TowerOfFortuneOnGoingPopup::Close() {
  if (isOpen && tower) challengeController->Stop();
  CustomPopup::Close();
}

void TowerOfFortuneOnGoingPopup::OnClosed() {
  if (tower) tower->OnBoardClosed();
}
