#pragma once
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace engine {
class SceneObject;
}

// The visible pictures and texts in words: how each looks and where it stands.
struct Look {
  using Words = std::vector<std::string>;
  using Thing = std::pair<std::string, Words>;   // the object's name with those above it, and what is seen of it
  std::vector<Thing> things;                     // as they cover each other, the lowest first
  size_t covered = 0;                            // how many of `things` lie behind a popup
  std::map<std::string, std::string> movements;  // by places: what timelines and figures play, or have played last

  // Endless movements, such as a light that breathes, are put back to their beginning and told by their names.
  static Look Now();
  static std::string PlaceOf(const engine::SceneObject& object);
  Look InFront() const;                    // leaves out what a popup covers
  std::vector<std::string> Shown() const;  // the texts, and the pictures with the names of their objects
  void Compare(const Look& other, std::set<std::string>& different) const;  // adds the places that differ
  // Replaces parts that differ in the other look by "~", such as a clock.
  void Blur(const Look& other);
  void Replace(const std::string& text, const std::string& by);
};
