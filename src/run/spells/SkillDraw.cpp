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

constexpr int kOwnedChance = 30, kPassiveChance = 85;  // percent: cards of owned skills; last cards that are passive

Skills OfKind(const Skills& all, bool isActive) {
  Skills kind;
  std::ranges::copy_if(all, std::back_inserter(kind),
                       [=](const GameEntity* skill) { return skill->isActive() == isActive; });
  return kind;
}

// Sometimes only skills that the hero has already may be drawn: so he gets better at them.
Skills OwnedByChance(const Skills& pool) {
  Skills owned = pool;
  std::erase_if(owned, [](const GameEntity* skill) { return !skill->hasLevel(); });
  return !owned.empty() && Random::Range(0, 100) < kOwnedChance ? owned : pool;
}

// `Maxed` is set a frame later, and a chest may have raised the skill just now.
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
  std::erase_if(possible, IsSpent);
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

bool SkillDraw::AreSpellsFull() {
  GameContext& game = Contexts::sharedInstance().game;
  const M::Of learned = M::AllOf({M::Skill, M::Active, M::Level});
  return game.GetGroup(learned).Count() >= kMostOfAKind &&
         game.GetGroup(M::Of(learned).NoneOf({M::Maxed})).Count() == 0 &&
         game.GetGroup(M::AllOf({M::EvolveSkill, M::EvolveReady}).NoneOf({M::Evolved})).Count() == 0;
}

bool SkillDraw::IsSpent(const GameEntity* skill) {
  GameStateContext& state = Contexts::sharedInstance().gameState;
  const bool isLate = state.hasWave() && state.wave().value >= kHalf;
  return isLate && (skill->isXPGainSkill() || skill->isLootRadiusSkill());
}

// Late in a run cards come seldom (`SeldomLevelsSystem`), and each must be worth it: a passive skill gets all its
// levels. In a boss rush there is no time for many cards.
int SkillDraw::LevelsOf(const GameEntity& skill) {
  const bool isPassive = !skill.isActive() && !skill.isEvolveSkill();
  if (isPassive && AreSpellsFull()) return GameConfigData::Of(skill).maxLevel;
  if (!RunKind::Current().IsBossRush()) return 1;
  return isPassive && !skill.hasLevel() ? 4 : 3;
}

void SkillDraw::Learn(GameEntity& skill) {
  const std::string& name = skill.name().value;
  if (skill.isEvolveReady()) {
    skill.isEvolved(true);
  } else {
    const bool isNew = !skill.hasLevel();
    const int last = GameConfigData::Of(skill).maxLevel - 1, present = isNew ? -1 : skill.level().value;
    if (isNew) skill.isFirstLevel(!skill.isActive());
    skill.ReplaceLevel(std::min(last, present + LevelsOf(skill)));
  }
  Saved<ConvertedPlayerData>().SetUsedSkill(name);
}
