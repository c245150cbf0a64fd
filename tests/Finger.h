#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {
class Button;
}

// Touches the game as somebody does who sees it: only what is shown, works and would get a touch in its middle.
namespace Finger {

bool CanTap(const engine::Button& button);
void Tap(const engine::Button& button, int64_t finger = 0);  // the game hears of it in its next two frames

engine::Button* Find(std::string_view name);  // one that has this name or stands in what has it; null for none
std::vector<engine::Button*> FindAll();       // that can be tapped now
void Tap(std::string_view name);              // throws when there is none: a player couldn't do it either

}  // namespace Finger
