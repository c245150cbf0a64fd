#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "ecs/System.h"
#include "run/spells/Spell.h"

// A spell that casts whenever its cooldown is over. All objects of a cast are made at once and appear one after
// another. What `Targets` offers fits into its form.
class CastingSystem : public ecs::System {
 public:
  using Objects = SpellObjects;

  struct Form {
    SkillType skill;
    SpellObject object = {};          // an evolved spell says of which `kind` it is
    std::function<bool()> when = {};  // it casts only then; else as soon as its cooldown is over
    Stat period = Times(1);           // seconds from cast to cast, or so many cooldowns of the object's source
    // Its objects stay for good: it casts when it is new, has a higher level or has evolved, and ends those before.
    bool lasts = false;
    float stagger = 0;                                        // seconds from one object of a cast to the next
    std::function<int(const GameEntity& source)> count = {};  // of objects; else the source's `ProjectileCount`
    // Changes the objects of a cast, such as giving all of them their places at once.
    std::function<void(const Spell& spell, const Objects& objects)> onCast = {};
    // Gives an object its place and its way when it appears. False: there is no target, and it is never seen.
    std::function<bool(GameEntity& object)> appear = {};
    bool waits = false;                                 // it is seen once there is a target
    std::function<void(GameEntity& object)> move = {};  // in each frame that it is seen, unless it flies straight ahead
    std::function<void(GameEntity& object)> sound = {};  // as it appears; else the spell's own, from where it is
  };

  CastingSystem(Contexts& contexts, Form form);
  void Execute() final;
  static void Swing();  // the hero's arm, as at each cast of a weapon

 private:
  bool IsDue(const Spell& spell) const;
  float PeriodOf(const Spell& spell) const;
  void Cast(const Spell& spell);
  void Appear(GameEntity& object) const;

  Contexts& contexts;
  Form form;
  ecs::GroupOf<GameEntity> casters, waiting;
  std::optional<ecs::GroupOf<GameEntity>> moving, before;
  Objects objects;      // of the present cast
  int lastingFrom = 0;  // the level, counted from 1, that those come from that are there for good
};
