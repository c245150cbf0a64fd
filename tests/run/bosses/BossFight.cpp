/*
 * Sets up the fights that the boss tests share: a run with a disarmed hero, bosses of a fixed
 * kind, and attacks that start on demand. Enter comes first, then AddBoss, then Attack or Begin,
 * which link a new entity to the boss by his id and play one frame so that its first effects can
 * be seen. Thrown finds the resulting projectiles.
 */
#include "run/bosses/BossFight.h"

#include "engine/data/ToJson.h"
#include "run/state/EnemyData.h"

using engine::Vec3;
using M = GameMatcher;

// Each call parses a new object, so a test may copy and change it without touching another boss.
// Damage is a part of the boss's own: 0.7 for the laser means 7 with kDamage. Fields left out,
// such as the bouncer's cooldown, rely on their defaults.
std::shared_ptr<const BossValues> EveryAttack() {
  return std::make_shared<BossValues>(engine::FromJsonText<BossValues>(R"({
  "MINIGUN": { "cooldown": 0.4, "size": 0.9, "speed": 9, "jitter": 0.45, "damage": 0.5 },
  "SHOTGUN": { "cooldown": 1.5, "shots": [10, 13], "size": [0.85, 1.2], "speed": [6, 10], "aimedSpeed": 12.5, "jitter": 0.6, "damage": 0.2857143 },
  "BOUNCER": { "shots": 15, "size": 1.25, "speed": [6, 8], "damage": 0.5555556 },
  "CHASER": { "cooldown": 3, "shots": 6, "gap": 0.4, "size": 0.85, "firstSpeed": 20, "speed": 9, "slowing": 10, "followSeconds": [2.5, 3], "damage": 0.5 },
  "LASER": { "sound": "gp_boss_laser", "pace": 0.006, "warning": 2, "seconds": 5, "turn": 25, "damage": 0.7 },
  "BOMBS": { "sound": "gp_boss_bombs", "pace": 0.01, "warning": 2.5, "size": 3, "damage": 2.5, "rings": [[4, 4], [8, 10], [12, 16], [16, 22]] },
  "CHARGE": { "sound": "gp_boss_charge", "aim": 0.4, "hold": 0.3, "speed": 28, "ring": { "shots": 14, "size": 1.5, "speed": [9, 9.75], "damage": 1.8 } },
  "CIRCULARPROJECTILES": { "sound": "gp_boss_volley", "pace": 0.01, "volleys": 6, "gap": 0.5, "ring": { "shots": 8, "size": 1, "speed": [6, 6.5], "damage": 1 } },
  "SPLITTINGPROJECTILES": { "sound": "gp_boss_volley", "pace": 0.008, "volleys": 4, "gap": 2, "shots": 3, "size": 1.2, "speed": 14, "damage": 0.6,
      "pieces": 3, "angle": 72, "pieceSize": 0.8, "pieceSeconds": 4 },
  "SMASH": { "sound": "gp_boss_smash", "hang": 1, "ring": { "shots": 14, "size": 1.5, "speed": [6.9, 7.475], "damage": 1.5 } },
  "MOVINGZONES": { "sound": "gp_boss_call", "pace": 0.01, "seconds": 12, "zones": 6, "size": 7, "speed": 8, "damage": 0.5 },
  "SWARM": { "sound": "gp_boss_call", "pace": 0.01, "seconds": 2, "flocks": 2, "speed": 15, "damage": 0.2 } })"));
}

void BossFight::Enter() {
  Play();
  Disarm();
  // Enough health to outlive the attacks; BossSkillsTest measures losses from this very number.
  hero().ReplaceMaxHealth(1e6);
  hero().ReplaceHealth(1e6);
}

GameEntity& BossFight::AddBoss(Vec3 place, float anger) {
  // A kind for each boss, so that a test can swap the values of one alone.
  const auto kind = std::make_shared<EnemyData>();
  kind->baseMovementSpeed = kSpeed;
  kind->baseDamage = kDamage;
  kind->baseHealth = 100;
  kind->attacks = EveryAttack();
  kind->guid = "enemies/boss-demon";
  GameEntity& boss = *game.CreateEntity();
  boss.AddEnemyData(kind);
  boss.AddHealthMultiplier(1);
  boss.AddDamageMultiplier(1);
  boss.AddInitialPosition(place);
  boss.AddEnrageMultiplier(anger);
  // Tests use his speed and his body as soon as this returns, and those need a few frames to
  // appear.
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
  // Skills are found by id, for instance through a boss's list of skills.
  skill.AddId(skill.creationIndex());
  skill.AddLinkedEntity(boss.id().value);
  // It has a start time for as long as it runs; tests take its absence as the end.
  skill.AddStartTime(state.time().value);
  skill.AddCount(0);
  skill.isActive(true);
  Step();
  return skill;
}

// Leaves out what is already destroyed. Tests count on the order, older projectiles before newer
// ones. The pointers are no longer good once their entities are gone, so ask again after frames
// have passed.
std::vector<GameEntity*> BossFight::Thrown(ecs::Component<GameEntity> flag) const {
  std::vector<GameEntity*> all;
  for (GameEntity* each : game.GetGroup(M::AllOf({M::Projectile, flag}).NoneOf({M::Destroyed})).All()) {
    all.push_back(each);
  }
  return all;
}
