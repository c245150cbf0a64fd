#include "run/bosses/BossFight.h"

#include "run/enemies/EnemyData.h"

using engine::Vec3;
using M = GameMatcher;

void BossFight::Enter() {
  Play();
  Disarm();
  hero().ReplaceMaxHealth(1e6);
  hero().ReplaceHealth(1e6);
}

GameEntity& BossFight::AddBoss(Vec3 place, float anger) {
  const auto kind = std::make_shared<EnemyData>();
  kind->baseMovementSpeed = kSpeed;
  kind->baseDamage = kDamage;
  kind->baseHealth = 100;
  kind->guid = "enemies/boss-demon";
  GameEntity& boss = *game.CreateEntity();
  boss.AddEnemyData(kind);
  boss.AddHealthMultiplier(1);
  boss.AddDamageMultiplier(1);
  boss.AddInitialPosition(place);
  boss.AddEnrageMultiplier(anger);
  Step(2);
  return boss;
}

void BossFight::Attack(GameEntity& boss, Flag flag) {
  GameEntity& attack = *game.CreateEntity();
  attack.isBossBasicAttack(true);
  (attack.*flag)(true);
  attack.AddLinkedEntity(boss.id().value);
  attack.isActive(true);
  Step();
}

GameEntity& BossFight::Begin(GameEntity& boss, Flag flag, const char* name) {
  GameEntity& skill = *game.CreateEntity();
  skill.isBossSkill(true);
  (skill.*flag)(true);
  skill.AddName(name);
  skill.AddId(skill.creationIndex());
  skill.AddLinkedEntity(boss.id().value);
  skill.AddStartTime(state.time().value);
  skill.AddCount(0);
  skill.isActive(true);
  Step();
  return skill;
}

std::vector<GameEntity*> BossFight::Thrown(ecs::Component<GameEntity> flag) const {
  std::vector<GameEntity*> all;
  for (GameEntity* each : game.GetGroup(M::AllOf({M::Projectile, flag}).NoneOf({M::Destroyed})).All()) {
    all.push_back(each);
  }
  return all;
}
