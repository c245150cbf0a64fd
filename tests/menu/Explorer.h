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
// calls him, then what he has never tried and the large button; what he can pay he buys, and once a day he asks what he
// lacks for the rest. What leads back he takes last.
class Explorer {
 public:
  explicit Explorer(int seed) : random(seed), habit(static_cast<Habit>(seed % 3)) {}

  void BeginVisit(bool isThorough);  // thorough: once a day he looks everywhere
  // Taps once if there is a button. False: no badge calls, and he would rather play.
  bool Tap();
  void HadNoAnswer();  // the last tap did nothing: that button counts as untried
  static constexpr std::string_view kPlay = "ui_home_play";
  static engine::Button* PlayButton();                                   // null while it can't be tapped
  static bool Says(const engine::Button& button, std::string_view key);  // the text of this key, in any language
  // The names of all parents from the top. All rows of a list have the same.
  static std::string PlaceOf(const engine::SceneObject& object, bool tellsRows);

  std::map<std::string, int> taps;  // how often each button has answered a tap
  std::string last;                 // the button tapped last; empty while an advert is seen to its end

 private:
  float Wish(const engine::Button& button) const;
  bool HasTried(const engine::Button& button) const;
  bool IsAdvert(const engine::Button& button) const;

  engine::RandomGenerator random;
  // What he tries first of all that is new to him: some popups come once in a life, and one tap closes them.
  enum class Habit { SmallThingsFirst, MainButtonFirst, WayBackFirst };
  const Habit habit;
  std::map<std::string, int> visit;   // taps of this visit, each row of a list counted by itself
  std::array<std::string, 2> before;  // the last two taps
  std::set<std::string> useful;       // places that led to what he could buy
  bool wasCalled = false;             // whether a badge led him to the present screen
  bool isBetter = false;              // the piece in sight bore a badge
  bool isUseless = false;             // the piece in sight has levels that help nobody
  bool hasChoice = false;             // between two pieces or heroes
  bool isThorough = true;
};
