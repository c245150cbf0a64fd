#pragma once
#include <string>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

// Tells the player what went wrong, and waits until he has chosen what to do about it.
class RetryPopup final : public engine::Component {
 public:
  enum class Answer { TryAgain, GoHome, BeginAnew };

  engine::Ref<engine::Text> message;
  engine::Ref<engine::SceneObject> home, anew;

  // Ends when the popup is gone again. Trying again can always be chosen, and one other thing besides.
  engine::Task<Answer> Ask(std::string key, Answer other = Answer::TryAgain);
  bool IsOpen() const { return isOpen; }

  void TryAgain() { Take(Answer::TryAgain); }
  void GoHome() { Take(Answer::GoHome); }
  void BeginAnew() { Take(Answer::BeginAnew); }
  RECORD(RetryPopup, message, home, anew)
  ACTIONS(RetryPopup, TryAgain, GoHome, BeginAnew)

 private:
  void Take(Answer value);
  bool isOpen = false;
  Answer answer = Answer::TryAgain;
};
