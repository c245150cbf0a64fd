#include "menu/races/RandomNameGenerator.h"

#include "engine/content/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"

ASSET(Nicknames);

std::vector<std::string> RandomNameGenerator::GenerateRandomNicknames(int count, int seed) {
  const auto nicknames = engine::Assets::Load<Nicknames>("races/nicknames");
  std::vector<std::string> left(nicknames->names.begin(), nicknames->names.end());
  if (std::ssize(left) < count) {
    engine::Log::Error("[RandomNameGenerator]: Not enough elements in the list.");
    return {};
  }
  engine::RandomGenerator random(seed);  // its own: the game's draws stay as they are
  std::vector<std::string> drawn;
  while (std::ssize(drawn) < count) {
    const auto name = left.begin() + random.Range(0, static_cast<int>(left.size()));
    drawn.push_back(*name);
    left.erase(name);
  }
  return drawn;
}
