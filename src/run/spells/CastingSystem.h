#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "ecs/System.h"
#include "run/spells/Spell.h"

// A spell that casts whenever its cooldown is over. All objects of a cast are made at once and appear one after
// another.
class CastingSystem : public ecs::System {
 public:
  using Objects = std::vector<GameEntity*>;
  struct Immunity {
    ecs::Component<GameEntity> holders;
    void (GameEntity::*flag)(bool);
  };

  struct Form {
    SkillType skill;
    SpellObject object = {};                        // of the skill's own kind, unless it names another
    std::vector<ecs::MatcherOf<GameEntity>> notOf;  // evolved spells that have such objects, too, and release them
    std::function<bool()> when = {};                // it casts only then; else as soon as its cooldown is over
    float stagger = 0;                              // seconds from one object of a cast to the next
    std::optional<Immunity> clears = {};            // at each cast: whom the last one has hit can be hit again
    std::function<int(const GameEntity& source)> count = {};  // of objects; else the source's `ProjectileCount`
    // Changes the objects of a cast, such as giving all of them their places at once.
    std::function<void(const Spell& spell, const Objects& objects)> onCast = {};
    // Gives an object its place and its way when it appears. False: there is no target, and it is never seen.
    std::function<bool(GameEntity& object)> appear = {};
    bool waits = false;                                  // it is seen once there is a target
    std::function<void(GameEntity& object)> move = {};   // in each frame, unless it flies straight ahead
    std::function<void(GameEntity& object)> sound = {};  // as it appears; else the spell's own, from where it is
  };

  CastingSystem(Contexts& contexts, Form form);
  void Execute() final;

 private:
  void Cast(const Spell& spell);
  void Appear(GameEntity& object) const;

  Contexts& contexts;
  Form form;
  ecs::GroupOf<GameEntity> casters, waiting;
  std::optional<ecs::GroupOf<GameEntity>> immune, moving;
  Objects objects;  // of the present cast
};
