#pragma once
#include "run/bosses/BossSkill.h"

// Skills that shoot several times, and slow their boss down meanwhile.
class Volleys : public BossSkillUpdate {
 protected:
  using BossSkillUpdate::BossSkillUpdate;
  virtual const VolleyValues& Choose(const BossValues& values) const = 0;  // the values of this skill
  virtual void Fire(const GameEntity& skill, const GameEntity& boss) = 0;

 private:
  void Update(GameEntity& skill, GameEntity& boss) final;
};

// Rings of shots: the angrier the boss, the denser the rings.
class EnemyCircularProjectilesActivationSystem final : public BossSkillStart {
 public:
  explicit EnemyCircularProjectilesActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& skill, GameEntity& boss) override;
};
class EnemyCircularProjectilesUpdateSystem final : public Volleys {
 public:
  explicit EnemyCircularProjectilesUpdateSystem(Contexts& contexts);

 private:
  const VolleyValues& Choose(const BossValues& values) const override { return values.circularProjectiles; }
  void Fire(const GameEntity& skill, const GameEntity& boss) override;
};

// Shots that split into several at the wall of the cage.
class EnemySplittingProjectilesActivationSystem final : public BossSkillStart {
 public:
  explicit EnemySplittingProjectilesActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& skill, GameEntity& boss) override;
};
class EnemySplittingProjectilesUpdateSystem final : public Volleys {
 public:
  explicit EnemySplittingProjectilesUpdateSystem(Contexts& contexts);

 private:
  const VolleyValues& Choose(const BossValues& values) const override { return values.splittingProjectiles; }
  void Fire(const GameEntity& skill, const GameEntity& boss) override;
};
class SplitProjectileSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit SplitProjectileSystem(Contexts& contexts);
  bool Filter(GameEntity& shot) const override;
  void React(const std::vector<GameEntity*>& ended) override;
};
