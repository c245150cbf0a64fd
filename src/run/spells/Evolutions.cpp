#include "run/spells/Evolutions.h"

#include <array>

#include "player/skills/SkillData.h"
#include "run/spells/DamageMeters.h"
#include "run/spells/SkillStatistics.h"

using M = GameMatcher;

namespace {

constexpr int kLastLevel = 5;

std::array<GameEntity*, 2> SourcesOf(GameContext& game, const GameEntity& evolution) {
  const engine::IVec2 links = evolution.evolveLinks().value;
  return {&*GetEntityWithId(game, links.x), &*GetEntityWithId(game, links.y)};
}

bool IsReady(const GameEntity& source) {
  return !source.isEvolved() && source.hasLevel() && source.level().value == kLastLevel;
}

}  // namespace

CheckEvolveReadySystem::CheckEvolveReadySystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Skill, M::Level, M::Active}).NoneOf({M::Evolved}))),
      game(contexts.game),
      evolutions(game.GetGroup(M::EvolveSkill.NoneOf({M::Evolved, M::EvolveReady}))) {}

void CheckEvolveReadySystem::React(const std::vector<GameEntity*>&) {
  for (GameEntity* evolution : evolutions.All()) {
    const auto [x, y] = SourcesOf(game, *evolution);
    if (IsReady(*x) && IsReady(*y)) evolution->isEvolveReady(true);
  }
}

SetEvolvedSystem::SetEvolvedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Evolved)),
      contexts(contexts),
      ready(contexts.game.GetGroup(M::EvolveReady.NoneOf({M::Evolved}))) {}

void SetEvolvedSystem::React(const std::vector<GameEntity*>& taken) {
  for (GameEntity* evolution : taken) {
    evolution->AddLastActiveTime(0);
    DamageMeters::Open(contexts, *evolution, 0);
    for (GameEntity* source : SourcesOf(contexts.game, *evolution)) source->isEvolved(true);
  }
  for (GameEntity* other : ready.All()) {
    const auto [x, y] = SourcesOf(contexts.game, *other);
    if (x->isEvolved() || y->isEvolved()) other->isEvolveReady(false);
  }
}

ActiveSkillEvolvedSystem::ActiveSkillEvolvedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Active, M::Evolved, M::Skill}))) {}

void ActiveSkillEvolvedSystem::React(const std::vector<GameEntity*>& fused) {
  for (GameEntity* spell : fused) spell->ReplaceSize(SkillStatistics::DataOf(*spell).size[spell->level().value]);
}
