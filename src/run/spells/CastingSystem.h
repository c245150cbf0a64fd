#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "ecs/System.h"
#include "run/spells/Spell.h"

// A spell that casts whenever its cooldown is over. All objects of a cast are made at once and appear one after
// another. Its `Form` says how; `Targets` has functions for it.
class CastingSystem : public ecs::System {
 public:
  using Objects = SpellObjects;

  enum class Casts {
    Always,      // as soon as the cooldown is over
    OnceGone,    // not before the objects of the last cast are gone
    OneByOne,    // one at a time, up to the source's number of objects; a new level ends channels
    OnceALevel,  // at once; the objects stay until a new level or an evolution replaces them
  };
  enum class Heard {
    Once,        // once a cast, from the first object's place
    Each,        // for each object, from its place
    Everywhere,  // once a cast, equally loud wherever the objects are
    Humming,     // in a loop, as long as one of the objects exists
    Never,       // the form plays sounds itself, as weapons do
  };

  struct Form {
    SkillType skill;
    SpellObject object = {};
    Casts casts = Casts::Always;
    std::function<bool()> when = {};                       // a condition for casts
    std::function<float(const Spell& spell)> period = {};  // seconds from cast to cast; empty: the source's cooldown
    bool canRepeat = true;                                 // with the perk for it some casts are repeated at once
    bool repeatsByCooldown = false;  // a repeated cast waits for the first source's cooldown, not for `period`
    bool forgetsHits = true;         // a new cast may hit the same enemies again; if false, call `ForgetHits` elsewhere
    float stagger = 0;               // seconds from one object of a cast to the next
    std::function<int(const GameEntity& source)> count = {};  // how many objects; empty: the source's `ProjectileCount`
    // Changes the objects of a cast, for example gives all of them their places at once.
    std::function<void(const Spell& spell, const Objects& objects)> onCast = {};
    Heard heard = Heard::Once;
    SkillType hums = SkillType::count;  // a second loop, which plays while an object of this kind exists: beams, rocks
  };

  CastingSystem(Contexts& contexts, Form form);
  void Execute() final;
  void TearDown() final;
  // Swings the hero's arm, `speed` times as fast as usual. Forms call it, as at each cast of a weapon.
  static void Swing(std::string_view movement = "attack", float speed = 1);

 private:
  // A loop that plays as long as some of these objects exist.
  struct Hum {
    SkillType like;
    ecs::GroupOf<GameEntity> objects;
    bool isHeard = false;

    void Hear(bool now);
  };
  void EndChannels(const Spell& spell);
  bool IsDue(const Spell& spell) const;
  bool HasObjects(const Spell& spell) const;
  int CountOf(const Spell& spell) const;
  float PeriodOf(const Spell& spell) const;
  void Cast(const Spell& spell);
  void BeginPeriod(const Spell& spell);
  void Sound() const;

  Contexts& contexts;
  Form form;
  ecs::GroupOf<GameEntity> casters, sent, before;  // `before`: objects of the basic spell, which its evolution replaces
  std::vector<Hum> hums;
  Objects objects;    // objects of the present cast
  int lastLevel = 0;  // the level at which it last cast, counted from 1
};

// A spell that needs nothing but its form: `Casting<&Forms::Fireball>`.
template <CastingSystem::Form (*kForm)()>
class Casting final : public CastingSystem {
 public:
  explicit Casting(Contexts& contexts) : CastingSystem(contexts, kForm()) {}
};

// The same value at any time, for a form's `period` or `count`.
constexpr auto Exactly(auto value) {
  return [value](const auto&) { return value; };
}
