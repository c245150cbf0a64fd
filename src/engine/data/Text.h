#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Here letter case concerns only a to z: keys and names.
bool EqualsIgnoringCase(std::string_view a, std::string_view b);
std::string ToLower(std::string_view text);
// For what players read, in any alphabet; tags such as <color=gold> stay.
std::string InCase(std::string_view text, bool isUpper);
std::string_view Trim(std::string_view text);
std::vector<std::string_view> Split(std::string_view text, char separator);  // an empty text gives one empty piece
std::string ReplaceAll(std::string_view text, std::string_view part, std::string_view by);

// UTF-8 counted in characters.
int CountCharacters(std::string_view text);
std::string_view CutCharacters(std::string_view text, int most);
std::string MendCharacters(std::string text);  // broken ones become U+FFFD

}  // namespace engine
