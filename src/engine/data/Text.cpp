#include "engine/data/Text.h"

#include <wctype.h>

#include <algorithm>
#include <clocale>
#include <cstddef>
#include <cstdint>

namespace engine {
namespace {

char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; }
bool IsSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool StartsCharacter(char c) { return (c & 0xC0) != 0x80; }

// Bytes of the first character; 0 when it is broken or cut off.
int FirstLength(std::string_view text) {
  if (text.empty()) return 0;
  const auto first = static_cast<uint8_t>(text[0]);
  if (first < 0x80) return 1;
  const size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
  if (first < 0xC2 || first > 0xF4 || text.size() < length) return 0;
  if (std::any_of(text.begin() + 1, text.begin() + static_cast<ptrdiff_t>(length), StartsCharacter)) return 0;
  // Broken, too: longer than needed, halves of UTF-16 pairs, beyond the last character.
  const auto second = static_cast<uint8_t>(text[1]);
  const bool isNone = (first == 0xE0 && second < 0xA0) || (first == 0xED && second >= 0xA0) ||
                      (first == 0xF0 && second < 0x90) || (first == 0xF4 && second >= 0x90);
  return isNone ? 0 : static_cast<int>(length);
}

void AppendCharacter(std::string& text, uint32_t character) {
  const auto byte = [&text](uint32_t value) { text += static_cast<char>(value); };
  if (character < 0x80) return byte(character);
  if (character < 0x800) {
    byte(0xC0 | character >> 6);
  } else {
    byte(0xE0 | character >> 12);
    byte(0x80 | (character >> 6 & 0x3F));
  }
  byte(0x80 | (character & 0x3F));
}

}  // namespace

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
}

std::string ToLower(std::string_view text) {
  std::string lower(text);
  std::transform(lower.begin(), lower.end(), lower.begin(), Lower);
  return lower;
}

std::string InCase(std::string_view text, bool isUpper) {
  static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::string changed;
  bool isTag = false;
  while (!text.empty()) {
    const auto length = static_cast<size_t>(std::max(FirstLength(text), 1));
    isTag = text[0] == '<' || (isTag && text[0] != '>');
    wint_t letter = static_cast<uint8_t>(text[0]);
    if (length > 1) letter &= 0x7Fu >> length;
    for (size_t i = 1; i < length; i++) letter = letter << 6 | (static_cast<uint8_t>(text[i]) & 0x3Fu);
    const bool isOther = isTag || !letters || length > 3 || (length == 1 && letter >= 0x80);
    const wint_t other = isOther ? letter : isUpper ? towupper_l(letter, letters) : towlower_l(letter, letters);
    if (isUpper && !isTag && letter == U'ß') {
      changed += "SS";
    } else if (other == letter) {
      changed += text.substr(0, length);
    } else {
      AppendCharacter(changed, other);
    }
    text.remove_prefix(length);
  }
  return changed;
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

std::string MendCharacters(std::string text) {
  std::string mended;
  size_t taken = 0;
  for (size_t i = 0; i < text.size();) {
    if (const int length = FirstLength(std::string_view(text).substr(i))) {
      i += static_cast<size_t>(length);
      continue;
    }
    mended.append(text, taken, i - taken) += "\uFFFD";
    for (i++; i < text.size() && !StartsCharacter(text[i]);) i++;
    taken = i;
  }
  return taken == 0 ? text : mended.append(text, taken);
}

}  // namespace engine
