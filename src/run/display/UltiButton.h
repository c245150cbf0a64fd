#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "engine/ui/Touch.h"

// Fires the hero's ultimate. Its ring fills up until the ultimate is ready. Movements: "ready", "used", "refused".
// Spells cast themselves: whoever has never fired one is shown by a hand that this waits for him.
class UltiButton final : public engine::Component,
                         public engine::TouchHandler,
                         public IGameLastActiveTimeListener,
                         public IGameCountListener,
                         public IMaxedListener {
 public:
  engine::Ref<engine::Image> icon, cdFill;
  engine::Ref<engine::SceneObject> chargeGO;  // number of charges; hidden if the ultimate can hold only one
  engine::Ref<engine::Text> charge;
  engine::Ref<engine::Rect> rt;
  engine::Ref<engine::SceneObject> hand;
  bool onTrap = false;  // stops the ring

  void Start() override { Watch(); }
  void Update() override;
  void OnPress(const engine::TouchEvent& event) override;
  void OnRelease(const engine::TouchEvent& event) override;
  void OnLastActiveTime(GameEntity& ulti, float value) override;
  void OnCount(GameEntity& ulti, int value) override;
  void OnMaxed(GameEntity& ulti) override;
  RECORD(UltiButton, icon, cdFill, chargeGO, charge, rt, hand, onTrap)

 private:
  engine::Task<> Watch();
  void Play(const char* movement) const { Need<engine::Timelines>()->Play(movement); }

  int charges = 0;
  bool onCooldown = false;
  float cooldownStartTime = 0, cooldown = 0;
};
