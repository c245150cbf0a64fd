#include "app/RetryPopup.h"

#include "engine/core/SceneObject.h"

COMPONENT(RetryPopup);

engine::Task<RetryPopup::Answer> RetryPopup::Ask(std::string key, Answer other) {
  message->SetKey(key);
  home->SetActive(other == Answer::GoHome);
  anew->SetActive(other == Answer::BeginAnew);
  Open();
  co_await Closed();
  co_return answer;
}

void RetryPopup::Take(Answer value) {
  answer = value;
  Close();
}
