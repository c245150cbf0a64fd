#pragma once
#include <initializer_list>
#include <string>
#include <vector>

namespace ecs {

class Context;

// Which entities a group or collector is about: they have all of these components, any of those, none of others.
// Matchers with the same content are equal.
class Matcher {
 public:
  Matcher& AllOf(std::initializer_list<Matcher> matchers) { return Add(allOf, matchers); }
  Matcher& AnyOf(std::initializer_list<Matcher> matchers) { return Add(anyOf, matchers); }
  Matcher& NoneOf(std::initializer_list<Matcher> matchers) { return Add(noneOf, matchers); }

  static Matcher Of(int index) {
    Matcher matcher;
    matcher.allOf = {index};
    return matcher;
  }
  static Matcher AllOfIndices(std::vector<int> indices);
  static Matcher AnyOfIndices(std::vector<int> indices);

  const std::vector<int>& All() const { return allOf; }
  const std::vector<int>& Any() const { return anyOf; }
  const std::vector<int>& None() const { return noneOf; }
  bool operator==(const Matcher&) const = default;
  std::string ToText(const char* const* componentNames) const;

 private:
  Matcher& Add(std::vector<int>& indices, std::initializer_list<Matcher> matchers);
  std::vector<int> allOf, anyOf, noneOf;  // each sorted, without doubles
};

// The matcher of one component, as the generated matcher classes hold them.
template <class Entity>
struct Component {
  int index;
  operator Matcher() const { return Matcher::Of(index); }
};

}  // namespace ecs
