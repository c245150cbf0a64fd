#pragma once
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Tween.h"
#include "engine/data/Record.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Touch.h"

class FortuneCardHandler;

// Guides a player through his first floors: all is dark but what he is told of. A tap passes it over; one on a card
// turns that, where cards are meant.
class FortuneTutorialHandler final : public engine::Component, public engine::TouchHandler {
 public:
  struct TutorialStep {
    std::string timeline;  // shows it
    int tutorialActivateRound = 0;
    bool canSkip = true, meansCards = false;
    float waitBeforeStartDuration = 0, minSkipDuration = 0, autoSkipDuration = 0;  // seconds
    RECORD(TutorialStep, timeline, tutorialActivateRound, canSkip, meansCards, waitBeforeStartDuration, minSkipDuration,
           autoSkipDuration)
  };
  engine::List<TutorialStep> tutorialSteps;
  engine::Ref<FortuneCardHandler> cardHandler;
  engine::Ref<engine::Rect> arrows;  // one for each card

  void Initialize(bool isFirstJoin);
  void AnimateTutorial(int currentRound);  // that floor's cards lie there
  void SkipTutorial();
  void EndStep();  // also one that has yet to begin

  void OnClick(const engine::TouchEvent& event) override;
  RECORD(FortuneTutorialHandler, tutorialSteps, (cardHandler, Optional()), arrows)

 private:
  void Begin(int index);
  void PointAtCards();

  bool IsTutorialExist = false;
  int running = -1;  // the step that is shown
  int reached = -1;  // the floor that was dealt last
  double StartTime = 0;
  engine::Tween waiting;  // for the step's beginning, then for its end
};
