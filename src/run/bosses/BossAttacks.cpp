/*
 * Gives a boss separate entities for its basic attack and its skills, linked by id, and sets them
 * `Active` when they are due. The basic attack follows its own cooldown. Skills go round in a
 * loop: a boss that is `Ready` gets a NextActiveTime, the skill begins once that has passed, and
 * the time is removed so that the next `Ready` can set a new one. Anger grows with the length of
 * the fight and shortens these waits, and a boss rush brings some numbers of its own.
 */
#include "run/bosses/BossAttacks.h"

#include "engine/core/Error.h"
#include "player/skills/Buffs.h"
#include "run/bosses/BossSkill.h"
#include "run/bosses/SkillPatternManager.h"
#include "run/state/EnemyData.h"
#include "run/state/RunKind.h"

using M = GameMatcher;

namespace {

using Flag = void (GameEntity::*)(bool);

// These two hold outside a boss rush, which has its own times.
constexpr float kCalm = 30, kFurious = 330;
// Comes on top of 1, so at the end a boss waits about a third of the usual time.
constexpr float kMostAnger = 2;
constexpr float kBulletHell = 0.6f;  // under this debuff a boss waits only that part of the time between attacks
constexpr float kFirstInRush = 10;   // seconds until the first skill in a boss rush: the hero has learned nothing yet

struct AttackKind {
  Flag flag;
  float cooldown;  // seconds between attacks; 0: the attack never stops
};
AttackKind KindOf(BasicAttack attack, const BossValues& his) {
  switch (attack) {
    case BasicAttack::SHOTGUN:
      return {&GameEntity::isShotgun, his.shotgun.cooldown};
    case BasicAttack::MINIGUN:
      return {&GameEntity::isMinigun, his.minigun.cooldown};
    case BasicAttack::BOUNCER:
      return {&GameEntity::isBouncer, 0};
    case BasicAttack::CHASER:
      return {&GameEntity::isChaser, his.chaser.cooldown};
    case BasicAttack::NONE:
      break;
  }
  // Without a flag the entity matches no kind of attack, and a cooldown above 0 keeps it from
  // counting as one that never stops.
  return {nullptr, 1};
}

struct SkillKind {
  Flag flag;
  const char* name;  // names the skill's entity and what the skill throws
  int times;         // how often the boss uses the skill in a row; 0: once
};
SkillKind KindOf(EnemySkill skill, const BossValues& his) {
  switch (skill) {
    case EnemySkill::LASER:
      return {&GameEntity::isEnemyLaser, "EnemyLaser", his.laser.times};
    case EnemySkill::BOMBS:
      return {&GameEntity::isEnemyBombs, "EnemyBombs", his.bombs.times};
    case EnemySkill::CHARGE:
      return {&GameEntity::isEnemyCharge, "EnemyCharge", his.charge.times};
    case EnemySkill::CIRCULARPROJECTILES:
      return {&GameEntity::isEnemyCircularProjectiles, "EnemyProjectile", his.circularProjectiles.times};
    case EnemySkill::SPLITTINGPROJECTILES:
      return {&GameEntity::isEnemySplittingProjectiles, "EnemySplittingProjectile", his.splittingProjectiles.times};
    case EnemySkill::SMASH:
      return {&GameEntity::isEnemySkillSmash, "EnemySkillSmash", his.smash.times};
    case EnemySkill::MOVINGZONES:
      return {&GameEntity::isEnemyMovingZones, "EnemyMovingZones", his.movingZones.times};
    case EnemySkill::SWARM:
      return {&GameEntity::isEnemySkillSwarm, "EnemySkillSwarm", his.swarm.times};
  }
  // A kind without a flag can't be returned here, because AddSkills calls the flag without a
  // check.
  throw engine::Error("nobody knows the skill " + engine::EnumName(skill));
}

// A skill that a boss uses several times in a row becomes that many steps without a pause.
engine::List<SkillPattern> Repeated(const engine::List<SkillPattern>& pattern, const EnemyValues& kind) {
  auto all = engine::List<SkillPattern>::New();
  for (const SkillPattern& step : pattern) {
    all.Add(step);
    // The same wrapping as in BeginStep, so the repeats belong to the skill that will really run:
    // with 2 skills, index 3 means the second. The list of skills must not be empty.
    const EnemySkill skill = kind.skills[step.index % kind.skills.Count()];
    // The step itself is already in, so 0 and 1 add nothing, and 3 adds two more steps with no
    // delay.
    for (int i = 1; i < KindOf(skill, BossSkills::ValuesOf(kind)).times; i++) all.Add({step.index, 0});
  }
  return all;
}

const SkillPattern& NextStep(const GameEntity& boss) {
  const auto& pattern = boss.skillPattern().value;
  // The index only grows, and the remainder makes the pattern start over: with 4 steps, index 5 is
  // the second step.
  return pattern[boss.skillPatternIndex().value % pattern.Count()];
}

}  // namespace

// ---- What a boss gets when it enters the cage

AddEnemySkillSystem::AddEnemySkillSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Boss, M::View}))),
      game(contexts.game),
      state(contexts.gameState),
      rush(RunKind::Current().Rush()) {}

void AddEnemySkillSystem::React(const std::vector<GameEntity*>& bosses) {
  for (GameEntity* boss : bosses) {
    AddBasicAttack(*boss);
    AddPattern(*boss);
    // This sets the list of ids that Filter looks for, so a boss isn't equipped twice. A boss
    // without skills gets an empty list, which counts as well.
    AddSkills(*boss);
  }
}

void AddEnemySkillSystem::AddBasicAttack(GameEntity& boss) const {
  const AttackKind kind = KindOf(boss.enemyData().value->basicAttack, BossSkills::ValuesOf(boss));
  const bool isHell = game.gameplayDebuff().value == GameplayDebuff::BulletHell;
  GameEntity& attack = *game.CreateEntity();
  attack.isBossBasicAttack(true);
  if (kind.flag) (attack.*kind.flag)(true);
  attack.AddId(attack.creationIndex());
  attack.AddLinkedEntity(boss.id().value);
  // Counting from now, the first attack comes only after a full cooldown.
  attack.AddLastActiveTime(state.time().value);
  // The factors multiply: 2 seconds at a rush factor of 0.5 under BulletHell become 0.6. A
  // cooldown of 0 stays 0, so such an attack still never stops.
  attack.AddCooldown(kind.cooldown * (rush ? rush->bossBasicAttackCdMultiplier : 1) * (isHell ? kBulletHell : 1));
  // The link goes both ways, as the attack already knows the boss's id.
  boss.ReplaceLinkedEntity(attack.id().value);
}

// The first boss of a run has no special skills, only its basic attack.
void AddEnemySkillSystem::AddPattern(GameEntity& boss) const {
  const auto wave = state.waveEntity();
  const bool isHard = rush || (wave && wave->isFinalMilestone());
  // A boss that leaves here has no pattern, so EnemySetCooldownSystem passes it over and its
  // skills never begin, though AddSkills still makes their entities.
  if (!isHard && !(wave && wave->isSecondMilestone()) && !boss.isBossEncounter()) return;
  // Repeated divides by the number of skills.
  if (boss.enemyData().value->skills.IsEmpty()) return;
  const auto pattern = SkillPatternManager::GetSkillPattern(isHard, state.stateEntity()->level().value);
  boss.ReplaceSkillPattern(Repeated(pattern, *boss.enemyData().value));
  boss.ReplaceSkillPatternIndex(0);
}

void AddEnemySkillSystem::AddSkills(GameEntity& boss) const {
  engine::List<int> ids = engine::List<int>::New();
  for (const EnemySkill each : boss.enemyData().value->skills) {
    const SkillKind kind = KindOf(each, BossSkills::ValuesOf(boss));
    GameEntity& skill = *game.CreateEntity();
    skill.isBossSkill(true);
    (skill.*kind.flag)(true);
    skill.AddName(kind.name);
    skill.AddId(skill.creationIndex());
    skill.AddLinkedEntity(boss.id().value);
    // Ids stay in the order of the boss's skills, so an index from the pattern means the same
    // skill in both lists.
    ids.Add(skill.id().value);
  }
  boss.ReplaceSkillIdList(ids);
}

// ---- The pattern

EnemySetCooldownSystem::EnemySetCooldownSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Boss, M::Ready}))),
      state(contexts.gameState),
      isRush(RunKind::Current().IsBossRush()) {}

void EnemySetCooldownSystem::React(const std::vector<GameEntity*>& bosses) {
  for (GameEntity* boss : bosses) {
    // True only before the very first step, since the index isn't set back when the pattern starts
    // over.
    const bool isFirst = boss->skillPatternIndex().value == 0;
    const float delay = isRush && isFirst ? kFirstInRush : NextStep(*boss).delay;
    // A delay of 6 at a multiplier of 1.5 becomes 4 seconds. Anger that grows during the wait
    // doesn't shorten it any more.
    boss->AddNextActiveTime(state.time().value + delay / boss->enrageMultiplier().value);
    boss->isReady(false);
  }
}

EnemySkillSpawnSystem::EnemySkillSpawnSystem(Contexts& contexts)
    : game(contexts.game), state(contexts.gameState), bosses(game.GetGroup(M::AllOf({M::Boss, M::LastActiveTime}))) {
  const auto rush = RunKind::Current().Rush();
  calm = rush ? rush->enrageStartTime : kCalm;
  furious = rush ? rush->enrageEndTime : kFurious;
}

void EnemySkillSpawnSystem::Execute() {
  for (GameEntity* boss : bosses.All()) {
    Enrage(*boss);
    // A boss has no NextActiveTime while its skill is under way, which keeps a second skill from
    // starting meanwhile.
    if (boss->hasNextActiveTime() && boss->nextActiveTime().value < state.time().value) BeginStep(*boss);
  }
}

void EnemySkillSpawnSystem::Enrage(GameEntity& boss) const {
  const float seconds = state.time().value - boss.lastActiveTime().value;
  // Outside this span the multiplier keeps its last value, so an angry boss stays angry. Between
  // 30 and 330, second 180 gives 1 + 2 * 150 / 300 = 2.
  if (seconds <= calm || seconds >= furious) return;
  boss.ReplaceEnrageMultiplier(1 + kMostAnger * (seconds - calm) / (furious - calm));
}

void EnemySkillSpawnSystem::BeginStep(GameEntity& boss) const {
  const auto& skills = boss.skillIdList().value;  // a boss may have fewer skills than the pattern names
  const auto skill = GetEntityWithId(game, skills[NextStep(boss).index % skills.Count()]);
  // Moves on only after the skill has been picked, as NextStep reads this index.
  boss.ReplaceSkillPatternIndex(boss.skillPatternIndex().value + 1);
  // Left in place, it would begin another step in the next frame and make Filter turn down the
  // next `Ready`.
  boss.RemoveNextActiveTime();
  skill->ReplaceStartTime(state.time().value);
  skill->ReplaceCount(0);
  // Comes last, so that start time and step are already fresh for whatever reacts to `Active`.
  skill->isActive(true);
}

// ---- The basic attack

BasicBossAttackActivationSystem::BasicBossAttackActivationSystem(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      attacks(game.GetGroup(M::AllOf({M::BossBasicAttack, M::LastActiveTime, M::LinkedEntity, M::Cooldown}))) {}

void BasicBossAttackActivationSystem::Execute() {
  const float now = state.time().value;
  for (GameEntity* attack : attacks.All()) {
    const auto boss = GetEntityWithId(game, attack->linkedEntity().id);
    // The attack is an entity of its own and has to go when its boss does.
    if (!boss || boss->gettingDestroyed()) {
      attack->gettingDestroyed(true);
    } else if (!boss->isUntargetable() && attack->cooldown().value == 0) {
      // Set anew each frame, without a look at the time of the last attack.
      attack->isActive(true);
    } else if (!boss->isUntargetable() && now > attack->lastActiveTime().value + attack->cooldown().value) {
      attack->isActive(true);
      // Counts from now, not from when the attack was due, so lost time isn't made up. While a
      // boss is untargetable the clock runs on, and an attack that fell due meanwhile comes as
      // soon as he can be targeted.
      attack->ReplaceLastActiveTime(now);
    }
  }
}
