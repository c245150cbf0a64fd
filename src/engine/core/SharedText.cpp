#include "engine/core/SharedText.h"

#include <unordered_set>

namespace engine {
namespace {

struct Hash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

}  // namespace

const std::string* SharedText::Find(std::string_view value) {
  static auto* texts = new std::unordered_set<std::string, Hash, std::equal_to<>>;
  const auto found = texts->find(value);
  return &*(found != texts->end() ? found : texts->emplace(value).first);
}

const std::string& SharedText::Empty() {
  static const auto* none = new std::string;
  return *none;
}

}  // namespace engine
