#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "player/heroes/HeroSettings.h"

// The hero's ultimate is one entity for the whole run (`ultiEntity`); a hero without stars has none.
namespace Ultimate {

void Create(UltiType type, const UltiData& data, int stars);  // called at a run's start

}  // namespace Ultimate

// What a kind of ultimate does when it is fired.
template <bool (GameEntity::*kIsKind)() const, void (*kFire)(GameEntity& ulti)>
class UltiActivation final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UltiActivation(Contexts& contexts)
      : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::AllOf({GameMatcher::Ulti, GameMatcher::Active}))) {}
  bool Filter(GameEntity& ulti) const override { return (ulti.*kIsKind)() && ulti.isActive(); }
  void React(const std::vector<GameEntity*>& fired) override { kFire(*fired[0]); }
};

// What a kind of ultimate that lasts does when it is over.
template <bool (GameEntity::*kIsKind)() const, void (*kEnd)(GameEntity& ulti)>
class UltiDeactivation final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UltiDeactivation(Contexts& contexts)
      : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::AllOf({GameMatcher::Ulti, GameMatcher::Active}),
                                                     ecs::GroupEvent::Removed)) {}
  bool Filter(GameEntity& ulti) const override { return (ulti.*kIsKind)() && !ulti.isActive(); }
  void React(const std::vector<GameEntity*>& over) override { kEnd(*over[0]); }
};
