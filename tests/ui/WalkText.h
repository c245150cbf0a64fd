#pragma once
#include <string>
#include <utility>
#include <vector>

#include "Differences.h"

// The text of a walk through the game: a step's name, then a line for each thing that has changed since the last one,
// below what it stands on.
namespace WalkText {

std::vector<std::string> NamesIn(const std::string& place);
// The text of one step: each place with its words.
std::string Write(const std::vector<std::pair<std::string, std::vector<std::string>>>& things);
// Differences are grouped by screen if things have only moved, and by time if things come or go at another one.
std::vector<Difference> DifferencesOf(const std::string& before, const std::string& now);

}  // namespace WalkText
