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

  enum class Casts {
    Always,      // as soon as its cooldown is over
    OnceGone,    // not before the objects of the last cast are gone
    OneByOne,    // one at a time, until as many are there as the source has
    OnceALevel,  // at once; its objects stay until a new level, or its evolution, brings others
  };

  struct Form {
    SkillType skill;
    SpellObject object = {};  // an evolved spell says of which `kind` it is
    Casts casts = Casts::Always;
    std::function<bool()> when = {};                          // it casts only then
    std::function<float(const Spell& spell)> period = {};     // seconds from cast to cast; else its source's cooldown
    bool canRepeat = true;                                    // with the perk for it some casts follow at once
    float stagger = 0;                                        // seconds from one object of a cast to the next
    std::function<int(const GameEntity& source)> count = {};  // of objects; else the source's `ProjectileCount`
    // Changes the objects of a cast, such as giving all of them their places at once.
    std::function<void(const Spell& spell, const Objects& objects)> onCast = {};
    // Gives an object its place and its way when it appears. False: there is no target, and it is never seen.
    std::function<bool(GameEntity& object)> appear = {};
    bool waits = false;                                 // it is seen once there is a target
    std::function<void(GameEntity& object)> move = {};  // in each frame that it is seen, unless it flies straight ahead
    std::function<void(GameEntity& object)> sound = {};  // as it appears; else the spell's own, from where it is
    bool hums = false;  // its sound goes on as long as one of its objects is there, instead
  };

  CastingSystem(Contexts& contexts, Form form);
  void Execute() final;
  void TearDown() final { Hum(false); }
  static void Swing();  // the hero's arm, as at each cast of a weapon

 private:
  bool IsDue(const Spell& spell) const;
  int CountOf(const GameEntity& source) const;
  void Hum(bool isHeard);
  float PeriodOf(const Spell& spell) const;
  void Cast(const Spell& spell);
  void Appear(GameEntity& object) const;

  Contexts& contexts;
  Form form;
  ecs::GroupOf<GameEntity> casters, sent, waiting, moving, before;  // `before`: of a basic spell that has evolved
  Objects objects;                                                  // of the present cast
  int lastLevel = 0;                                                // at which it has cast, counted from 1
  bool isHumming = false;
};
