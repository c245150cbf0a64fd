#pragma once
#include <string>
#include <vector>

// What translations take from the English texts: their keys, the places for values, and tags. A line
// "file: key: what is wrong" for each fault.
std::vector<std::string> CheckTexts();
// A line for each language that lacks some: those are shown in English.
std::vector<std::string> TellMissingTexts();
