#pragma once
#include <string>

#include "ui/CustomPopup.h"

// Explains an event or a feature: its sections pop in one after the other.
//   Popups::Get<TutorialPopup>("popups/race-tutorial")->Initialize("tournament_tutorial_popup", "tutorial_button");
class TutorialPopup : public CustomPopup {
 public:
  engine::List<engine::Ref<engine::SceneObject>> tutorialSections;
  float scaleDuration = 0.3f, delayBetweenSections = 0.25f, startDelay = 0.15f;  // seconds

  void Initialize(const std::string& context, const std::string& openSource);  // opens it, and tells analytics
  void Open() override;
  RECORD_OF(TutorialPopup, CustomPopup, tutorialSections, scaleDuration, delayBetweenSections, startDelay)

 private:
  void Animate();

  engine::Sequence tutorialSequence;
};
