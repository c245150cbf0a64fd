#pragma once
#include "ecs/Contexts.h"
#include "engine/content/Action.h"
#include "engine/core/List.h"
#include "engine/ui/Image.h"
#include "player/skills/Buffs.h"

// The icon of a buff. If it is timed, its light runs out with it.
class Buff final : public engine::Component, public IGameEndTimeListener {
 public:
  BuffType buffType = BuffType::permaHp;
  engine::Ref<engine::Image> body, mainImage, fillImage;

  void Initialize(float endTime);  // starts the light anew, even while the buff runs
  void Initialize();
  void Close();
  bool IsActive() const { return active; }
  std::vector<std::string> GetSources() const;  // keys of the texts that say what the hero has it from

  // The same kind of buff may begin again just after its light has run out.
  void OnEndTime(GameEntity&, float value) override { active ? void(endTime = value) : Initialize(value); }
  void Update() override;
  RECORD(Buff, buffType, body, mainImage, fillImage)

 private:
  void Show(bool isTimed);
  float endTime = 0, duration = 0;
  bool active = false, timed = false;
};

// The icon of what helps or hinders the hero in today's boss rush.
class GameplayBuffDebuff final : public engine::Component {
 public:
  engine::Ref<engine::Image> body, icon;
  int index = 0;  // value of the GameplayBuff or GameplayDebuff

  void Initialize(GameplayBuff type);
  void Initialize(GameplayDebuff type);
  bool IsInitialized() const { return initialized; }
  std::vector<std::string> GetSources() const;
  RECORD(GameplayBuffDebuff, body, icon)

 private:
  void Show(int type, const engine::AssetRef& picture);
  bool initialized = false;
};

// The row of buffs below the time. A touch opens an explanation.
class BuffManager final : public engine::Component,
                          public IAnyBerserkBuffListener,
                          public IAnyDoubleDamageBuffListener,
                          public IAnyDoubleXpBuffListener,
                          public IAnyOverchargedBuffListener,
                          public IAnySpeedBlessingListener,
                          public IAnyHealthBlessingListener,
                          public IAnyDamageBlessingListener,
                          public IAnyGameplayBuffListener,
                          public IAnyGameplayDebuffListener,
                          public IAnyLowHpListener,
                          public IAnyHighHpListener,
                          public IAnyStationaryListener,
                          public IAnyAvoidanceListener,
                          public IAnyOverwhelmedListener,
                          public IAnyLowHpRemovedListener,
                          public IAnyHighHpRemovedListener,
                          public IAnyStationaryRemovedListener,
                          public IAnyAvoidanceRemovedListener,
                          public IAnyOverwhelmedRemovedListener {
 public:
  engine::List<engine::Ref<Buff>> buffs;
  engine::Ref<GameplayBuffDebuff> gameplayBuff, gameplayDebuff;
  engine::Ref<engine::Image> button;  // lies under the icons; takes touches only while there are buffs

  void OpenBuffInfo();
  void Start() override;
  void Update() override { button->catchesTouches = HasAny(); }

  void OnAnyBerserkBuff(GameEntity& entity) override { InitBuff(BuffType::haste, entity); }
  void OnAnyDoubleDamageBuff(GameEntity& entity) override { InitBuff(BuffType::doubleDamage, entity); }
  void OnAnyDoubleXpBuff(GameEntity& entity) override { InitBuff(BuffType::doubleXp, entity); }
  void OnAnyOverchargedBuff(GameEntity& entity) override { InitBuff(BuffType::overcharged, entity); }
  void OnAnySpeedBlessing(GameEntity&) override { InitBuff(BuffType::permaSpeed); }
  void OnAnyHealthBlessing(GameEntity&) override { InitBuff(BuffType::permaHp); }
  void OnAnyDamageBlessing(GameEntity&) override { InitBuff(BuffType::permaDamage); }
  void OnAnyGameplayBuff(GameEntity&, GameplayBuff value) override;
  void OnAnyGameplayDebuff(GameEntity&, GameplayDebuff value) override;
  void OnAnyLowHp(GameStateEntity&) override { InitBuff(BuffType::lowHp); }
  void OnAnyHighHp(GameStateEntity&) override { InitBuff(BuffType::highHp); }
  void OnAnyStationary(GameStateEntity&) override { InitBuff(BuffType::stationary); }
  void OnAnyAvoidance(GameStateEntity&) override { InitBuff(BuffType::avoidance); }
  void OnAnyOverwhelmed(GameStateEntity&) override { InitBuff(BuffType::overwhelmed); }
  void OnAnyLowHpRemoved(GameStateEntity&) override { CloseBuff(BuffType::lowHp); }
  void OnAnyHighHpRemoved(GameStateEntity&) override { CloseBuff(BuffType::highHp); }
  void OnAnyStationaryRemoved(GameStateEntity&) override { CloseBuff(BuffType::stationary); }
  void OnAnyAvoidanceRemoved(GameStateEntity&) override { CloseBuff(BuffType::avoidance); }
  void OnAnyOverwhelmedRemoved(GameStateEntity&) override { CloseBuff(BuffType::overwhelmed); }
  RECORD(BuffManager, buffs, gameplayBuff, gameplayDebuff, button)
  ACTIONS(BuffManager, OpenBuffInfo)

 private:
  Buff* Find(BuffType type) const;
  void InitBuff(BuffType type, GameEntity& entity);
  void InitBuff(BuffType type);
  void CloseBuff(BuffType type);
  bool HasAny() const;
};
