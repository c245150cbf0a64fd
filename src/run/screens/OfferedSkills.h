#pragma once
#include "ecs/Entity.h"
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/core/Static.h"

class GameEntity;

// The offer of skills after a level-up.
class OfferedSkills : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<OfferedSkills>> instance;  // of the current run

  engine::List<ecs::EntityRef<GameEntity>> lastShownSkills;  // the cards on screen; shown again after a restart
  int lastPlayerLevel = 0;                                   // offers answered in this run
  int targetLevel = 0;                                       // the hero's
  bool rerolled = false;

  void Awake() override { instance = this; }
};
