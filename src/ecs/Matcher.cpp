#include "ecs/Matcher.h"

#include <algorithm>

#include "ecs/Error.h"

namespace ecs {
namespace {

void Sort(Matcher::Indices& indices) {
  std::sort(indices.begin(), indices.end());
  indices.erase(std::unique(indices.begin(), indices.end()), indices.end());
}

}  // namespace

Matcher Matcher::AllOfIndices(const std::vector<int>& indices) {
  Matcher matcher;
  matcher.allOf.assign(indices.begin(), indices.end());
  Sort(matcher.allOf);
  return matcher;
}

Matcher Matcher::AnyOfIndices(const std::vector<int>& indices) {
  Matcher matcher;
  matcher.anyOf.assign(indices.begin(), indices.end());
  Sort(matcher.anyOf);
  return matcher;
}

void Matcher::Add(Indices& indices, const Matcher& each) {
  const size_t count = each.allOf.size() + each.anyOf.size() + each.noneOf.size();
  if (count != 1 || each.allOf.empty()) {
    throw Error("a matcher that is combined with others must have one component, this one has " +
                std::to_string(count));
  }
  indices.push_back(each.allOf[0]);
  Sort(indices);
}

std::string Matcher::ToText(const char* const* names) const {
  std::string text;
  const auto add = [&](const char* kind, const Indices& indices) {
    if (indices.empty()) return;
    if (!text.empty()) text += ".";
    text += kind;
    for (size_t i = 0; i < indices.size(); i++) text += (i == 0 ? "(" : ", ") + std::string(names[indices[i]]);
    text += ")";
  };
  add("AllOf", allOf);
  add("AnyOf", anyOf);
  add("NoneOf", noneOf);
  return text;
}

}  // namespace ecs
