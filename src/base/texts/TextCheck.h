#pragma once
#include <string>
#include <vector>

// Translations have the places for values and the tags of the English texts. A line "file: key: what is wrong" for each
// fault.
std::vector<std::string> CheckTexts();
// Which texts a language lacks, and shows in English, and which ones nobody asks for any more.
std::vector<std::string> TellMissingTexts();
