#include "ui/TutorialPopup.h"

#include "engine/core/Tweens.h"
#include "player/progress/TrackingEventData.h"

COMPONENT(TutorialPopup);

void TutorialPopup::Initialize(const std::string& context, const std::string& openSource) {
  Open();
  TrackingEventData::SendFeatureImpressionEvent(context, openSource);
}

void TutorialPopup::Open() {
  if (isOpen) return;
  CustomPopup::Open();
  Animate();
}

void TutorialPopup::Animate() {
  tutorialSequence.Kill();
  tutorialSequence = engine::Sequence::New(this).Unscaled();
  float begin = startDelay;
  for (engine::SceneObject* section : tutorialSections) {
    section->SetLocalScale(engine::Vec3(0));
    tutorialSequence.Insert(begin,
                            engine::Tweens::Scale(section, 1, scaleDuration).Eased(engine::Ease::OutBack).Unscaled());
    begin += delayBetweenSections;
  }
}
