#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace quellon::audio {

// Data that belong to a state, for the code that pushed it.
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
  float TopTimeSeconds = 0, LifeTimeSeconds = 0;  // seconds spent as the top state, and in the stack
  Callback WhenPushed, WhenDropped;
  Callback WhenInterrupted, WhenResumed;  // when another state is pushed above this one; when that one is gone
  std::function<void(bool)> WhenUpdated;  // called each frame; the argument tells whether this state is on top
};

class StateStack {
 public:
  using StateRef = std::shared_ptr<State>;

  StateRef Push(StateRef state);
  StateRef Push(std::string name, std::shared_ptr<StateContent> content = nullptr, State::Callback whenPushed = {});
  void Pop();
  // A name means the topmost state of that name. Without such a state nothing happens.
  void DropStateAndStatesAboveIt(std::string_view lastDroppedStateName);
  void DropOnly(const StateRef& droppedState);
  void DropOnly(std::string_view droppedStateName);
  void DropUntil(const StateRef& resumedState);
  void DropUntil(std::string_view resumedStateName);
  // Drops all states above the topmost one of that name, or pushes a new one if there is none.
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
