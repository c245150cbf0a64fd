/*
 * Builds the small world in which combat systems can run: a hero with neutral values, enemies,
 * attacks and contacts, all as bare entities. Contacts name both sides by id, so whoever touches
 * or is touched needs the id that Add gives.
 */
#include "run/combat/CombatTest.h"

#include "player/skills/Buffs.h"

using engine::Vec3;

// AddHero uses `game`, which has to stay declared before `hero` in the class, since members are
// set up in that order.
CombatTest::CombatTest() : hero(AddHero()) {
  SetTime(10);
  state.isState(true);
  state.stateEntity()->AddLevel(0);
  game.ReplaceGameplayBuff(GameplayBuff::None);
  game.ReplaceGameplayDebuff(GameplayDebuff::None);
}

GameEntity& CombatTest::Add(Vec3 place) {
  GameEntity& entity = *game.CreateEntity();
  entity.AddId(entity.creationIndex());
  entity.AddPosition(place);
  return entity;
}

GameEntity& CombatTest::AddHero() {
  GameEntity& player = Add(Vec3(0));
  player.isPlayer(true);
  player.AddHealth(100);
  player.AddMaxHealth(100);
  player.AddHealed(0);
  player.AddKillCount(0);
  player.AddLevel(0);
  player.AddXpAmount(0);
  player.AddXpMultiplier(1);
  player.AddDodge(0);
  player.AddDamageReduction(0);
  player.AddDamageMultiplier(1);
  player.AddCritChance(0);
  player.AddCooldownReduction(0);
  player.AddSpeed(4);
  return player;
}

GameEntity& CombatTest::AddEnemy(Vec3 place, double health) {
  GameEntity& enemy = Add(place);
  enemy.isEnemy(true);
  enemy.AddHealth(health);
  enemy.AddMaxHealth(health);
  enemy.AddKnockbackInfo(5, 1);
  return enemy;
}

GameEntity& CombatTest::AddAttack(double damage) {
  GameEntity& attack = Add(Vec3(0));
  attack.isProjectile(true);
  attack.AddDamage(damage);
  return attack;
}

GameEntity& CombatTest::With(GameEntity& entity, Flags flags) {
  for (const Flag flag : flags) (entity.*flag)(true);
  return entity;
}

void CombatTest::Touch(GameEntity& touched, GameEntity& attacker, Flag kind, Flag source) {
  // The contact is an entity of its own that waits for the next Pass: `kind` says how they touch
  // and `source` from which side it comes.
  GameEntity& event = *game.CreateEntity();
  (event.*kind)(true);
  (event.*source)(true);
  event.AddPhysicInfo(touched.id().value, attacker.id().value);
}
