#pragma once
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace engine {
class SceneObject;
}

// What a player sees, in words: of each picture and text that is drawn how it looks and where it stands.
struct Look {
  using Words = std::vector<std::string>;
  using Thing = std::pair<std::string, Words>;   // its name with those above it
  std::vector<Thing> things;                     // as they lie on each other, the lowest first
  size_t covered = 0;                            // so many of them lie behind a popup
  std::map<std::string, std::string> movements;  // by places: what timelines and figures play, or have played last

  // Endless movements, such as a light that breathes, are put back to their beginning and told by their names.
  static Look Now();
  static std::string PlaceOf(const engine::SceneObject& object);
  Look InFront() const;                    // without what lies behind a popup
  std::vector<std::string> Shown() const;  // its texts, and its pictures with the names of what they are on
  void Compare(const Look& other, std::set<std::string>& different) const;  // adds the places
  // What differs in the other one becomes "~": a clock, say.
  void Blur(const Look& other);
  void Replace(const std::string& text, const std::string& by);
};
