#include "engine/data/Text.h"

#include <algorithm>

namespace engine {
namespace {

char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; }
bool IsSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool StartsCharacter(char c) { return (c & 0xC0) != 0x80; }

}  // namespace

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
}

std::string ToLower(std::string_view text) {
  std::string lower(text);
  std::transform(lower.begin(), lower.end(), lower.begin(), Lower);
  return lower;
}

std::string_view Trim(std::string_view text) {
  while (!text.empty() && IsSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsSpace(text.back())) text.remove_suffix(1);
  return text;
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
  std::vector<std::string_view> pieces;
  for (;;) {
    const size_t end = text.find(separator);
    pieces.push_back(text.substr(0, end));
    if (end == std::string_view::npos) return pieces;
    text.remove_prefix(end + 1);
  }
}

std::string ReplaceAll(std::string_view text, std::string_view part, std::string_view by) {
  std::string result;
  for (size_t place; !part.empty() && (place = text.find(part)) != std::string_view::npos;) {
    result.append(text.substr(0, place)).append(by);
    text.remove_prefix(place + part.size());
  }
  return result.append(text);
}

int CountCharacters(std::string_view text) {
  return static_cast<int>(std::count_if(text.begin(), text.end(), StartsCharacter));
}

std::string_view CutCharacters(std::string_view text, int most) {
  for (size_t i = 0; i < text.size(); i++) {
    if (StartsCharacter(text[i]) && most-- <= 0) return text.substr(0, i);
  }
  return text;
}

}  // namespace engine
