#pragma once
#include <array>
#include <map>
#include <set>
#include <string>

#include "engine/core/Random.h"

namespace engine {
class Button;
class SceneObject;
}  // namespace engine

// Taps his way through the menu and knows nothing of it but what is drawn: a badge, an arrow upwards or breathing light
// calls him, then what he has never tried and the large button; what he can pay he buys. What leads back he takes last.
class Explorer {
 public:
  explicit Explorer(int seed) : random(seed) {}

  void BeginVisit(bool isThorough);  // once a day he looks everywhere
  // One tap, or none while there is nothing to tap. False: nothing calls him any more, he would rather play.
  bool Tap();
  void HadNoAnswer();  // to that tap: he hasn't tried it yet
  static constexpr std::string_view kPlay = "ui_home_play";
  static engine::Button* PlayButton();                                   // null while it can't be tapped
  static bool Says(const engine::Button& button, std::string_view key);  // the text of this key, in any language
  // Where it stands: its names from the top. Of a list's rows all have the same.
  static std::string PlaceOf(const engine::SceneObject& object, bool tellsRows);

  std::map<std::string, int> taps;  // that were answered, of each button that he has ever seen
  std::string last;                 // what he tapped; none while he sees an advert to its end

 private:
  float Wish(const engine::Button& button) const;
  bool HasTried(const engine::Button& button) const;
  bool IsAdvert(const engine::Button& button) const;

  engine::RandomGenerator random;
  std::map<std::string, int> visit;   // taps of this one, each row for itself
  std::array<std::string, 2> before;  // his last taps
  std::set<std::string> useful;       // they led to what he could buy
  bool wasCalled = false;             // by a badge, to what he sees now
  bool isBetter = false;              // the piece that he looks at: it bore a badge
  bool isUseless = false;             // it has levels that help nobody
  bool hasChoice = false;             // between two pieces or heroes
  bool isThorough = true;
};
