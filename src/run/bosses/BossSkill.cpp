#include "run/bosses/BossSkill.h"

#include "engine/core/Guard.h"
#include "run/enemies/EnemyData.h"

void BossSkills::SetPace(GameEntity& boss, float pace) {
  boss.ReplaceSpeed(boss.enemyData().value->baseMovementSpeed * pace * boss.enrageMultiplier().value);
}

void BossSkills::End(GameEntity& skill, GameEntity& boss) {
  SetPace(boss, kWalking);
  skill.RemoveStartTime();
  boss.isReady(true);
}

BossSkillStart::BossSkillStart(Contexts& contexts, ecs::Component<GameEntity> skill)
    : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::AllOf({skill, GameMatcher::Active}))),
      game(contexts.game) {}

void BossSkillStart::React(const std::vector<GameEntity*>& skills) {
  for (GameEntity* skill : skills) {
    skill->isActive(false);
    const auto boss = GetEntityWithId(game, skill->linkedEntity().id);
    if (boss && !boss->gettingDestroyed()) engine::Guarded(*this, "Start", [&] { Start(*skill, *boss); });
  }
}

BossSkillUpdate::BossSkillUpdate(Contexts& contexts, const ecs::MatcherOf<GameEntity>& running)
    : game(contexts.game), running(contexts.game.GetGroup(running)) {}

void BossSkillUpdate::Execute() {
  for (GameEntity* skill : running.All()) {
    const auto boss = GetEntityWithId(game, skill->linkedEntity().id);
    if (boss && !boss->gettingDestroyed()) {
      Update(*skill, *boss);
    } else {
      BossIsGone(*skill);
    }
  }
}
