#include "app/RetryPopup.h"

#include "engine/core/Tweens.h"

COMPONENT(RetryPopup);

engine::Task<RetryPopup::Answer> RetryPopup::Ask(std::string key, Answer other) {
  message->SetKey(key);
  home->SetActive(other == Answer::GoHome);
  anew->SetActive(other == Answer::BeginAnew);
  isOpen = true;
  Object().SetActive(true);
  Get<engine::Timelines>()->Play("open");
  co_await engine::WaitUntil([this] { return !isOpen; });
  co_await engine::WaitFor(Get<engine::Timelines>()->Play("close"));
  Object().SetActive(false);
  co_return answer;
}

void RetryPopup::Take(Answer value) {
  isOpen = false;
  answer = value;
}
