#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {
class Button;
}

// Touches the game like a player: only buttons that are visible, work and would get a touch in their middle.
namespace Finger {

bool CanTap(const engine::Button& button);
void Tap(const engine::Button& button, int64_t finger = 0);  // the game hears of it in its next two frames

engine::Button* Find(std::string_view name);  // a button of that name, or below an object of that name; null for none
std::vector<engine::Button*> FindAll();       // all buttons that a finger could tap now
void Tap(std::string_view name);              // throws when there is none

}  // namespace Finger
