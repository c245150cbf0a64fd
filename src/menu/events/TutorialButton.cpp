#include "menu/events/TutorialButton.h"

#include "ui/Popups.h"

COMPONENT(TutorialButton);

namespace {

const char* ContextOf(TutorialButton::TutorialType type) {
  switch (type) {
    case TutorialButton::TutorialType::TowerOfFortune:
      return "tower_of_fortune_tutorial_popup";
    case TutorialButton::TutorialType::Tournament:
      return "tournament_tutorial_popup";
    case TutorialButton::TutorialType::Collaborate:
      return "collaborate_tutorial_popup";
  }
  return "default_tutorial_popup";
}

}  // namespace

void TutorialButton::Start() { clicked.Add(this, &TutorialButton::CreatePopup); }

void TutorialButton::CreatePopup() {
  auto* tutorial = Popups::Get<TutorialPopup>(popup);
  Opening(*tutorial);
  tutorial->Initialize(ContextOf(type), "tutorial_button");
}
