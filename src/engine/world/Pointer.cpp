/*
 * Turns a stream of finger inputs into touches that hold still for a whole frame. Feed only
 * queues; BeginFrame drops the touches that ended in the last frame, clears the press marks and
 * then applies what waits, so the queries give the same answers until the next BeginFrame. Inputs
 * that do not fit into this frame stay queued in their order.
 */
#include "engine/world/Pointer.h"

#include <algorithm>

#include "engine/core/Static.h"

namespace engine {
namespace {

struct State {
  std::vector<Pointer::Touch> touches;
  // Inputs not applied yet, and those that the last BeginFrame applied.
  std::vector<Pointer::Input> waiting, taken;
  Vec2 position{0};
  int64_t primary = -1;  // the finger that counts as the pointer
};
Static<State> state;

Pointer::Touch* Find(int64_t finger) {
  const auto found = std::find_if(state->touches.begin(), state->touches.end(),
                                  [finger](const Pointer::Touch& each) { return each.finger == finger; });
  return found == state->touches.end() ? nullptr : &*found;
}

// False when an input has to wait for the next frame.
bool Take(const Pointer::Input& input) {
  Pointer::Touch* touch = Find(input.finger);
  switch (input.change) {
    case Pointer::Change::Press:
      if (touch) return !touch->isReleased;  // the finger's old touch ends in this frame
      // Only a press on an empty screen chooses the primary finger. When that one lifts while
      // others stay, none of them takes its place.
      if (state->touches.empty()) state->primary = input.finger;
      state->touches.push_back({input.finger, input.position, input.position, true});
      break;
    case Pointer::Change::Move:
      if (touch && !touch->isReleased) touch->position = input.position;
      break;
    case Pointer::Change::Release:
      if (!touch) return true;
      // A touch must show as pressed for one frame before it can show as released.
      if (touch->isPressed) return false;
      touch->position = input.position;
      touch->isReleased = true;
      break;
  }
  return true;
}

}  // namespace

const std::vector<Pointer::Touch>& Pointer::Touches() { return state->touches; }

bool Pointer::IsPressed() {
  const Touch* touch = Find(state->primary);
  return touch && touch->isPressed;
}
bool Pointer::IsHeld() {
  const Touch* touch = Find(state->primary);
  return touch && !touch->isReleased;
}
bool Pointer::IsReleased() {
  const Touch* touch = Find(state->primary);
  return touch && touch->isReleased;
}
Vec2 Pointer::Position() { return state->position; }

void Pointer::Feed(const Input& input) { state->waiting.push_back(input); }

void Pointer::ReleaseAll() {
  // A copy, because Feed appends to the very list that the second loop goes through.
  const std::vector<Input> waiting = state->waiting;
  for (const Touch& touch : state->touches) Feed({Change::Release, touch.finger, touch.position});
  for (const Input& input : waiting) {  // a finger whose press still waits must not stay down for ever
    if (input.change == Change::Press) Feed({Change::Release, input.finger, input.position});
  }
}

void Pointer::BeginFrame() {
  std::erase_if(state->touches, [](const Touch& each) { return each.isReleased; });
  for (Touch& touch : state->touches) touch.isPressed = false;
  state->taken.clear();
  std::vector<Input> later;
  for (const Input& input : state->waiting) {
    // Once an input of a finger waits, its later ones wait too, which keeps their order, while
    // other fingers go on. Press, release and press of one finger in one batch take three frames.
    const bool fingerWaits =
        std::any_of(later.begin(), later.end(), [&input](const Input& each) { return each.finger == input.finger; });
    (!fingerWaits && Take(input) ? state->taken : later).push_back(input);
  }
  state->waiting = std::move(later);
  if (const Touch* touch = Find(state->primary)) state->position = touch->position;
}

std::vector<Pointer::Input> Pointer::TakenThisFrame() { return state->taken; }

}  // namespace engine
