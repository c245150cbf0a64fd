#include "run/combat/LevelUpSystem.h"

#include "base/sounds/SfxManager.h"
#include "run/state/RunKind.h"

using M = GameMatcher;

LevelUpSystem::LevelUpSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Player, M::XpAmount}).NoneOf({M::LevelupBlocked}))),
      game(contexts.game) {}

void LevelUpSystem::React(const std::vector<GameEntity*>& heroes) {
  for (GameEntity* hero : heroes) {
    int level = hero->level().value;
    while (level < kMostLevel && static_cast<float>((level + 1) * kXpOfLevel) <= hero->xpAmount().value) level++;
    if (level == hero->level().value) continue;
    hero->ReplaceLevel(level);
    if (game.hasTalentRecuperate()) {
      const double part = static_cast<double>(game.talentRecuperate().value) / 100;
      hero->ReplaceHealed(hero->healed().value + hero->maxHealth().value * part);
    }
    SfxManager::PlayCoreSfx(CoreType::SpellUnlock);
  }
}

BlockLevelupSystem::BlockLevelupSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Enemy, M::Destroyed, M::Boss}))), contexts(contexts) {}

void BlockLevelupSystem::React(const std::vector<GameEntity*>&) {
  const auto wave = contexts.gameState.waveEntity();
  const bool isLast = wave && wave->isFinalMilestone();
  if (isLast || RunKind::Current().IsBossRush()) contexts.game.playerEntity()->isLevelupBlocked(true);
}
