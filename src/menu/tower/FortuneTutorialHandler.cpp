#include "menu/tower/FortuneTutorialHandler.h"

#include <algorithm>
#include <utility>

#include "engine/core/Time.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Group.h"
#include "engine/ui/Timelines.h"
#include "menu/tower/FortuneCardHandler.h"
#include "ui/CustomButton.h"
#include "ui/Rows.h"

using namespace engine;

COMPONENT(FortuneTutorialHandler);

namespace {

constexpr float kAbove = 190;  // units from a card's middle to its arrow

}  // namespace

void FortuneTutorialHandler::Initialize(bool isFirstJoin) {
  EndStep();
  Object().SetActive(false);
  IsTutorialExist = isFirstJoin;
  reached = -1;
}

// A floor that is dealt anew, after a trap, has been explained.
void FortuneTutorialHandler::AnimateTutorial(int currentRound) {
  EndStep();
  if (std::exchange(reached, currentRound) == currentRound) return;
  const auto step = std::ranges::find(tutorialSteps, currentRound, &TutorialStep::tutorialActivateRound);
  if (!IsTutorialExist || step == tutorialSteps.end()) return;
  const auto index = static_cast<int>(step - tutorialSteps.begin());
  waiting = Tweens::Delay(this, step->waitBeforeStartDuration, [this, index] { Begin(index); }).Unscaled();
}

void FortuneTutorialHandler::Begin(int index) {
  const TutorialStep& step = tutorialSteps[index];
  running = index;
  StartTime = Time::UnscaledNow();
  Object().SetActive(true);
  Need<Group>()->catchesTouches = true;
  if (step.meansCards) PointAtCards();
  Need<Timelines>()->Play(step.timeline);
  if (step.canSkip) waiting = Tweens::Delay(this, step.autoSkipDuration, &FortuneTutorialHandler::EndStep).Unscaled();
}

void FortuneTutorialHandler::PointAtCards() {
  const auto& cards = cardHandler->activeCards;
  Rows::Fill<Group>(arrows, "popups/fortune-arrow", static_cast<int>(cards.size()), [&cards](Group& arrow, int index) {
    const Vec2 card = cards[static_cast<size_t>(index)]->Get<Rect>()->AnchoredPosition();
    arrow.Get<Rect>()->SetAnchoredPosition(card + Vec2(0, kAbove));
  });
}

void FortuneTutorialHandler::SkipTutorial() {
  if (running < 0 || !tutorialSteps[running].canSkip) return;
  if (Time::UnscaledNow() > StartTime + tutorialSteps[running].minSkipDuration) EndStep();
}

void FortuneTutorialHandler::EndStep() {
  waiting.Kill();
  if (std::exchange(running, -1) < 0) return;
  Need<Group>()->catchesTouches = false;
  Need<Timelines>()->Play("end");
}

void FortuneTutorialHandler::OnClick(const TouchEvent& event) {
  if (running < 0) return;
  if (tutorialSteps[running].meansCards) {
    for (const auto& card : cardHandler->activeCards) {
      if (card->Get<Rect>()->SeenArea().Contains(event.start)) return card->Need<CustomButton>()->Click();
    }
  }
  SkipTutorial();
}
