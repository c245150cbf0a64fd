#pragma once
#include "engine/physics/Body.h"
#include "engine/world/LineRenderer.h"
#include "run/spells/Evolutions.h"
#include "run/spells/SpellTest.h"

// What spells have sent out goes its way here. The hero looks up.
class MovingSpellTest : public SpellTest {
 protected:
  MovingSpellTest() {
    hero.AddRotation({0, 1, 0});
    hero.AddExtraRadius(0);
    engine::SceneObject* head = engine::SceneObject::Make("head");
    head->SetPosition({0, 2, -3});
    game.ReplacePlayerHead(head);
    Use<ActiveSkillLevelUpSystem, SetEvolvedSystem>();
  }
  // Gives what has appeared a body and a look, and takes the world so much farther.
  void Go(float seconds) {
    for (GameEntity* each : game.GetGroup(GameMatcher::AllOf({GameMatcher::Projectile, GameMatcher::Prefab})).Copy()) {
      if (!each->hasView()) GiveBody(*each);
    }
    PassAt(state.time().value + seconds);
    Step();
    for (GameEntity* each : game.GetGroup(GameMatcher::Rigidbody).Copy()) {
      each->ReplacePosition(engine::Vec3(each->rigidbody().value->Position(), 0));
    }
  }
  // The same for spells with channels, which are drawn as lines.
  void GoWithChannels(int count, float seconds) {
    for (int i = 0; i < count; i++) {
      Go(seconds);
      for (GameEntity* channel : Objects(SkillType::CHANNELLIGHTNING)) {
        if (!channel->hasLineRenderer()) channel->AddLineRenderer({});
      }
    }
  }
  // The line of a lightning that has a look.
  static engine::LineRenderer& Draw(GameEntity& lightning) {
    auto* line = lightning.visual().gameObject->Add<engine::LineRenderer>();
    lightning.AddLineRenderer(engine::List<engine::Ref<engine::LineRenderer>>{line});
    return *line;
  }
  static engine::Vec2 PlaceOf(const GameEntity& object) { return object.rigidbody().value->Position(); }
};
