#include "audio/engine/extras/StateStack.h"

#include <algorithm>

namespace quellon::audio {
namespace {

void Call(const State::Callback& callback) {
  if (callback) callback();
}

}  // namespace

StateStack::StateRef StateStack::FindTopmost(std::string_view name) const {
  const auto found =
      std::find_if(stack.rbegin(), stack.rend(), [name](const StateRef& each) { return each->Name == name; });
  return found == stack.rend() ? nullptr : *found;
}

// ---- In

StateStack::StateRef StateStack::Push(StateRef state) {
  const StateRef before = Top();
  stack.push_back(state);
  if (before) Call(before->WhenInterrupted);
  Call(state->WhenPushed);
  return state;
}
StateStack::StateRef StateStack::Push(std::string name, std::shared_ptr<StateContent> content,
                                      State::Callback whenPushed) {
  return Push(std::make_shared<State>(std::move(name), std::move(content), std::move(whenPushed)));
}

StateStack::StateRef StateStack::SwitchTo(std::string name, std::shared_ptr<StateContent> content,
                                          State::Callback whenPushed) {
  if (const StateRef found = FindTopmost(name)) {
    DropUntil(found);
  } else {
    Push(std::move(name), std::move(content), std::move(whenPushed));
  }
  return Top();
}

// ---- Out. Callbacks may change the stack, so that leaving states are found by identity, not by index.

void StateStack::Drop(const StateRef& state) {
  Call(state->WhenDropped);
  std::erase(stack, state);
}
void StateStack::DropAbove(const StateRef& state) {
  while (Contains(state) && Top() != state) Drop(Top());
}

void StateStack::Pop() {
  if (stack.empty()) return;
  Drop(Top());
  if (const StateRef resumed = Top()) Call(resumed->WhenResumed);
}

void StateStack::DropStateAndStatesAboveIt(std::string_view lastDroppedStateName) {
  const StateRef last = FindTopmost(lastDroppedStateName);
  if (!last) return;
  DropAbove(last);
  Pop();
}

void StateStack::DropOnly(const StateRef& droppedState) {
  if (!Contains(droppedState)) return;
  if (droppedState == Top()) return Pop();
  Drop(droppedState);
}
void StateStack::DropOnly(std::string_view droppedStateName) { DropOnly(FindTopmost(droppedStateName)); }

void StateStack::DropUntil(const StateRef& resumedState) {
  if (!Contains(resumedState)) return;
  DropAbove(resumedState);
  Call(resumedState->WhenResumed);
}
void StateStack::DropUntil(std::string_view resumedStateName) { DropUntil(FindTopmost(resumedStateName)); }

// ----

bool StateStack::Contains(const StateRef& state) const {
  return state && std::find(stack.begin(), stack.end(), state) != stack.end();
}
bool StateStack::Contains(std::string_view name, const StateContent* content) const {
  return std::any_of(stack.begin(), stack.end(), [&](const StateRef& each) {
    return each->Name == name && (each->Content ? each->Content->Equals(content) : !content);
  });
}

void StateStack::Update(float deltaTimeInSeconds) {
  const std::vector<StateRef> all = stack;
  for (const StateRef& each : all) {
    each->LifeTimeSeconds += deltaTimeInSeconds;
    if (each == Top()) each->TopTimeSeconds += deltaTimeInSeconds;
  }
  for (const StateRef& each : all) {
    if (each->WhenUpdated) each->WhenUpdated(each == Top());
  }
}

}  // namespace quellon::audio
