#pragma once
#include <string>

#include "engine/ui/Text.h"
#include "ui/CustomPopup.h"

// Tells the player what went wrong, and waits until he has chosen what to do about it.
class RetryPopup final : public CustomPopup {
 public:
  enum class Answer { TryAgain, GoHome, BeginAnew };

  engine::Ref<engine::Text> message;
  engine::Ref<engine::SceneObject> home, anew;

  // Ends when the popup is gone again. Trying again can always be chosen, and one other thing besides.
  engine::Task<Answer> Ask(std::string key, Answer other = Answer::TryAgain);

  void TryAgain() { Take(Answer::TryAgain); }
  void GoHome() { Take(Answer::GoHome); }
  void BeginAnew() { Take(Answer::BeginAnew); }
  RECORD_OF(RetryPopup, CustomPopup, message, home, anew)
  ACTIONS_OF(RetryPopup, CustomPopup, TryAgain, GoHome, BeginAnew)

 private:
  void Take(Answer value);
  Answer answer = Answer::TryAgain;
};
