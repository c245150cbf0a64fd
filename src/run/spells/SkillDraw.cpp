#include "run/spells/SkillDraw.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Random.h"
#include "player/progress/ConvertedPlayerData.h"
#include "run/state/GameConfigData.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"

using engine::Random;
using M = GameMatcher;
using Skills = SkillDraw::Skills;

namespace {

constexpr int kOwnedChance = 30, kPassiveChance = 85;  // percent

Skills OfKind(const Skills& all, bool isActive) {
  Skills kind;
  std::ranges::copy_if(all, std::back_inserter(kind),
                       [=](const GameEntity* skill) { return skill->isActive() == isActive; });
  return kind;
}

// He who has some of them gets better at those now and then.
Skills OwnedByChance(const Skills& pool) {
  Skills owned = pool;
  std::erase_if(owned, [](const GameEntity* skill) { return !skill->hasLevel(); });
  return !owned.empty() && Random::Range(0, 100) < kOwnedChance ? owned : pool;
}

// The flag comes a frame later, and a chest may have taught him just now.
bool IsFull(const GameEntity* skill) {
  return skill->isMaxed() || (skill->hasLevel() && skill->level().value >= GameConfigData::Of(*skill).maxLevel - 1);
}

GameEntity* Pick(const Skills& pool) {
  return pool[static_cast<size_t>(Random::Range(0, static_cast<int>(pool.size())))];
}

}  // namespace

SkillDraw::SkillDraw(GameContext& game)
    : possible(game.GetGroup(M::Skill).Copy()),
      evolutions(game.GetGroup(M::AllOf({M::EvolveSkill, M::EvolveReady}).NoneOf({M::Evolved})).Copy()) {
  for (const bool isActive : {true, false}) {
    const Skills kind = OfKind(possible, isActive);
    if (std::ranges::count_if(kind, &GameEntity::hasLevel) < kMostOfAKind) continue;
    std::erase_if(possible,
                  [=](const GameEntity* skill) { return skill->isActive() == isActive && !skill->hasLevel(); });
  }
  std::erase_if(possible, IsFull);
}

Skills SkillDraw::Draw() {
  Skills cards;
  if (!possible.empty()) cards.push_back(TakeSpell(true));
  if (!possible.empty()) cards.push_back(TakeSpell(false));
  if (!possible.empty()) cards.push_back(PickLast());
  if (evolutions.empty()) return cards;
  GameEntity* evolution = Pick(evolutions);
  if (cards.size() == 3) {
    cards.front() = evolution;
  } else {
    cards.insert(cards.begin(), evolution);
  }
  return cards;
}

GameEntity* SkillDraw::TakeSpell(bool mayBeOwned) {
  const Skills spells = OfKind(possible, true);
  GameEntity* taken = Pick(spells.empty() ? possible : mayBeOwned ? OwnedByChance(spells) : spells);
  std::erase(possible, taken);
  return taken;
}

GameEntity* SkillDraw::PickLast() const {
  const Skills spells = OfKind(possible, true), passives = OfKind(possible, false);
  const bool isPassive = !passives.empty() && (spells.empty() || Random::Range(0, 100) < kPassiveChance);
  return Pick(isPassive ? OwnedByChance(passives) : spells);
}

void SkillDraw::Learn(GameEntity& skill) {
  const std::string& name = skill.name().value;
  const bool isRush = RunKind::Current().IsBossRush();  // in which he learns faster
  if (skill.hasLevel()) {
    const int last = GameConfigData::Of(skill).maxLevel - 1;
    skill.ReplaceLevel(std::min(last, skill.level().value + (isRush ? 2 : 1)));
  } else if (skill.isEvolveReady()) {
    skill.isEvolved(true);
  } else {
    skill.isFirstLevel(!skill.isActive());
    skill.AddLevel(!isRush ? 0 : skill.isActive() ? 1 : 2);
  }
  Saved<ConvertedPlayerData>().SetUsedSkill(name);
}
