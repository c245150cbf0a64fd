#pragma once
#include "ui/CustomButton.h"
#include "ui/TutorialPopup.h"

// Opens the popup that explains an event.
class TutorialButton final : public CustomButton {
 public:
  MEMBER_ENUM(TutorialType, TowerOfFortune, Tournament, Collaborate)
  TutorialType type = TutorialType::TowerOfFortune;
  engine::AssetRef popup;                 // a TutorialPopup
  engine::Event<TutorialPopup&> Opening;  // it may still be changed, such as to look like the event

  void Start() override;
  RECORD_OF(TutorialButton, CustomButton, type, popup)

 private:
  void CreatePopup();
};
