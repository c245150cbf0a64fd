#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Task.h"
#include "engine/data/Json.h"

namespace engine {

// Content that arrives after the game was shipped, as data only. A catalogue says which bundle holds an asset:
//   { "bundles": { "halloween": ["events/halloween/popup", "events/halloween/names.txt"] } }
// and a bundle is a JSON object with these assets by name, texts as texts. What the game ships under the same name
// serves until the bundle is there, and when it can't be had.
class Bundles {
 public:
  // A catalogue read again replaces what it said before; what was there already serves until the new bundles are. When
  // it is damaged, the last sound one serves; without one it throws, and nothing has changed then.
  static void ReadCatalogue(const std::string& file);
  // The hash file of a catalogue has another text whenever the catalogue has changed.
  static void FollowCatalogue(const std::string& file, const std::string& hashFile);
  static std::vector<std::string> ChangedCatalogues();  // whose hash file has changed since they were read

  // Gets a bundle from the network or a folder. Called once for all who wait; again after an error.
  using Provider = std::function<Task<Json>(const std::string& bundle)>;
  static void ProvideBy(Provider provider);

  // Gets the bundles of these assets and of all that they name in turn, such as the templates that they use. Done at
  // once when nothing is missing. Throws the provider's first error, after all have answered.
  static Task<> Download(std::vector<std::string> assets);
  static const std::string* TextOf(const std::string& asset);  // null unless its bundle is there
};

}  // namespace engine
