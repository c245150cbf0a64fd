#pragma once
#include "ecs/Contexts.h"
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"

// A skill's icon at the side of the screen: its level, and how soon it casts again.
class SkillBarUI final : public engine::Component {
 public:
  engine::Ref<engine::Image> icon, cooldown;
  engine::Ref<engine::SceneObject> gotSkill;  // everything that shows only once there is a skill
  engine::List<engine::Ref<engine::Image>> levelFills;
  engine::Color filled, empty;                 // colours of `levelFills`
  engine::Ref<engine::SceneObject> evolvedGO;  // lies behind the icon of a fused spell

  void SetValues(const engine::AssetRef& iconSpriteRef, GameEntity& skill);
  void SetLevel(int value);  // counts from 0
  void Evolve(GameEntity& evolution);
  void Leave();
  void Update() override;
  RECORD(SkillBarUI, icon, cooldown, gotSkill, levelFills, filled, empty, evolvedGO)

 private:
  ecs::EntityRef<GameEntity> entity;
};

// The hero's spells at one side of the screen and his passive skills at the other, in the order in which he got them.
// When two spells fuse, the first one's place shows the new spell.
class SkillBars final : public engine::Component, public IGameLevelListener, public IAnyEvolvedListener {
 public:
  engine::List<engine::Ref<SkillBarUI>> activeSkillBarUis, passiveSkillBarUis;

  void Start() override { Watch(); }
  void OnLevel(GameEntity& skill, int value) override;
  void OnAnyEvolved(GameEntity& entity) override;
  RECORD(SkillBars, activeSkillBarUis, passiveSkillBarUis)

 private:
  engine::Task<> Watch();
  SkillBarUI* Find(GameEntity& skill);  // null when the row is full

  struct Slot {
    ecs::EntityRef<GameEntity> skill;
    engine::Ref<SkillBarUI> bar;
  };
  std::vector<Slot> slots;
  int activeSkillCount = 0, passiveSkillCount = 0;
};

// A plain row of icons: either the spells or the passive skills that were gained since `Initialize`.
class MenuSkillBar final : public engine::Component, public IGameLevelListener {
 public:
  bool isActiveBar = false;
  engine::List<engine::Ref<engine::Image>> icons;

  void Initialize();
  void OnLevel(GameEntity& skill, int value) override;
  RECORD(MenuSkillBar, isActiveBar, icons)
  ACTIONS(MenuSkillBar, Initialize)

 private:
  int lastCount = 0;
};
