#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace quellon::audio {

// What a state is about, for whoever pushed it.
class StateContent {
 public:
  virtual ~StateContent() = default;
  virtual bool Equals(const StateContent* another) const { return another == this; }
};

// Sounds may have states that lie above each other: a menu above a fight above the music of a level.
struct State {
  using Callback = std::function<void()>;

  explicit State(std::string name, std::shared_ptr<StateContent> content = nullptr, Callback whenPushed = {})
      : Name(std::move(name)), Content(std::move(content)), WhenPushed(std::move(whenPushed)) {}

  std::string Name;
  std::shared_ptr<StateContent> Content;
  float TopTimeSeconds = 0, LifeTimeSeconds = 0;  // on top of the others; in the stack
  Callback WhenPushed, WhenDropped;
  Callback WhenInterrupted, WhenResumed;  // by one that comes above it; when it is the top again
  std::function<void(bool)> WhenUpdated;  // and whether it is the top
};

class StateStack {
 public:
  using StateRef = std::shared_ptr<State>;

  StateRef Push(StateRef state);
  StateRef Push(std::string name, std::shared_ptr<StateContent> content = nullptr, State::Callback whenPushed = {});
  void Pop();
  // Names mean the topmost state of that name; without one nothing happens.
  void DropStateAndStatesAboveIt(std::string_view lastDroppedStateName);
  void DropOnly(const StateRef& droppedState);
  void DropOnly(std::string_view droppedStateName);
  void DropUntil(const StateRef& resumedState);
  void DropUntil(std::string_view resumedStateName);
  // Down to the state of that name, or a new one on top.
  StateRef SwitchTo(std::string name, std::shared_ptr<StateContent> content = nullptr, State::Callback whenPushed = {});

  bool Contains(const StateRef& state) const;
  bool Contains(std::string_view name) const { return FindTopmost(name) != nullptr; }
  bool Contains(std::string_view name, const StateContent* content) const;
  StateRef Top() const { return stack.empty() ? nullptr : stack.back(); }
  StateRef Get(int index) const { return stack.at(static_cast<size_t>(index)); }  // the lowest first
  int Count() const { return static_cast<int>(stack.size()); }

  void Update(float deltaTimeInSeconds);

 private:
  StateRef FindTopmost(std::string_view name) const;
  void Drop(const StateRef& state);
  void DropAbove(const StateRef& state);

  std::vector<StateRef> stack;
};

}  // namespace quellon::audio
