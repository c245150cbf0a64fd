#include "GoldenText.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/data/Files.h"
#include "engine/data/Text.h"

using engine::Files;

namespace {

// The first lines that differ, below the last one before them that begins a part.
std::string WhereTheyDiffer(const std::string& before, const std::string& now) {
  const auto old = engine::Split(before, '\n'), found = engine::Split(now, '\n');
  size_t first = 0, part = 0;
  for (; first < std::min(old.size(), found.size()) && old[first] == found[first]; first++) {
    if (!old[first].starts_with(' ')) part = first;
  }
  const auto some = [first](const auto& lines) {
    std::string text;
    for (size_t i = first; i < std::min(first + 5, lines.size()); i++) text += std::string(lines[i]) + "\n";
    return text;
  };
  return fmt::format("line {}, below \"{}\"\nbefore:\n{}now:\n{}", first + 1, old[part], some(old), some(found));
}

}  // namespace

void ExpectAsBefore(const std::string& name, const std::string& lines) {
  const std::string file = GAME_FOLDER "/tests/golden/" + name + ".txt";
  if (std::getenv("GOLDEN")) return Files::Write(file, lines);
  const std::string before = Files::Read(file).value_or("");
  EXPECT_TRUE(lines == before) << file << ", " << WhereTheyDiffer(before, lines) << "accept it with GOLDEN=write";
}
