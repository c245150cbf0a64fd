#pragma once
#include <string>
#include <vector>

// Translations have the places for values and the tags of the English texts, and letters that the fonts have. A line
// "file: key: what is wrong" for each fault.
std::vector<std::string> CheckTexts();
// Texts that a language lacks and shows in English, and texts that aren't used any more.
std::vector<std::string> TellMissingTexts();
