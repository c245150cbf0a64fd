#pragma once
#include <vector>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Memory.h"
#include "player/config/IngameAssetRefs.h"
#include "run/state/BossValues.h"

// A special skill of a boss is an entity with the skill's flag that belongs to the boss (`LinkedEntity`). A step of the
// boss's pattern starts it: it becomes `Active`, with `Count` 0. It goes on for as long as it has a `StartTime`; then
// the boss is `Ready` for the next. `BossSkillStart` begins a skill, `BossSkillUpdate` goes on with it.

struct EnemyValues;

namespace BossSkills {

const BossValues& ValuesOf(const EnemyValues& kind);
const BossValues& ValuesOf(const GameEntity& boss);  // the values of the boss's kind

void SetPace(GameEntity& boss, float pace);
void End(GameEntity& skill, GameEntity& boss);  // the boss walks on, ready for the next skill

// `Warn` plays the sound before a blow. `WindUp` also lets the boss lean back: it strikes `kWindUp` seconds later.
void Warn(const SkillValues& skill);
constexpr float kWindUp = 0.33f;
void WindUp(GameEntity& boss, const SkillValues& skill);
void Recoil(GameEntity& boss);  // the boss jerks back as it shoots

void ShowImpact(engine::Vec3 place);  // the ground breaks where a boss has crashed

// Shots of a boss in all directions.
inline void MarkShot(GameEntity& shot) { shot.isBossSkill(true); }
void ThrowRing(const GameEntity& boss, const RingValues& ring, void (*mark)(GameEntity& shot) = &MarkShot);

// Puts down a hazard that belongs to this skill: see `BossSkillUpdate::ThingsOf`.
GameEntity& Put(const GameEntity& skill, const GameEntity& boss, engine::AssetRef IngameAssetRefs::* body,
                engine::Vec3 place, double damage);

}  // namespace BossSkills

class BossSkillStart : public ecs::ReactiveSystem<GameEntity> {
 public:
  bool Filter(GameEntity& skill) const final { return skill.isActive(); }
  void React(const std::vector<GameEntity*>& skills) final;

 protected:
  BossSkillStart(Contexts& contexts, ecs::Component<GameEntity> skill);
  virtual void Start(GameEntity& skill, GameEntity& boss) = 0;

 private:
  GameContext& game;
};

class BossSkillUpdate : public ecs::System {
 public:
  void Execute() final;

 protected:
  BossSkillUpdate(Contexts& contexts, ecs::Component<GameEntity> skill);
  virtual void Update(GameEntity& skill, GameEntity& boss) = 0;
  virtual void BossIsGone(GameEntity& skill) { Clear(skill); }  // called once: what the boss has left behind goes, too

  // What this boss has put down with the skill: another boss may be using the same one.
  engine::FreeListVector<GameEntity*> ThingsOf(const GameEntity& skill) const;
  void Clear(const GameEntity& skill);  // ends all that the skill has put down

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> running, things;
};
