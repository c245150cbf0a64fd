#pragma once
#include <functional>
#include <string_view>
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
    OneByOne,    // one at a time, until as many are there as the source has; a new level ends channels
    OnceALevel,  // at once; its objects stay until a new level, or its evolution, brings others
  };
  enum class Heard {
    Once,        // a cast, where its first object is
    Each,        // object, where that is
    Everywhere,  // once a cast, as loud wherever its objects are
    Humming,     // all the while that one of its objects is there
    Never,       // but by what its form does itself, as weapons
  };

  struct Form {
    SkillType skill;
    SpellObject object = {};
    Casts casts = Casts::Always;
    std::function<bool()> when = {};                       // it casts only then
    std::function<float(const Spell& spell)> period = {};  // seconds from cast to cast; else its source's cooldown
    bool canRepeat = true;                                 // with the perk for it some casts are repeated at once
    bool repeatsByCooldown = false;  // the repeated cast waits for the cooldown of its first source, not for `period`
    bool forgetsHits = true;  // who may be hit once a cast can be hit again; else `ForgetHits` is called elsewhere
    float stagger = 0;        // seconds from one object of a cast to the next
    std::function<int(const GameEntity& source)> count = {};  // of objects; else the source's `ProjectileCount`
    // Changes the objects of a cast, such as giving all of them their places at once.
    std::function<void(const Spell& spell, const Objects& objects)> onCast = {};
    Heard heard = Heard::Once;
    SkillType hums = SkillType::count;  // besides, like that one, while something of its kind is there: beams, rocks
  };

  CastingSystem(Contexts& contexts, Form form);
  void Execute() final;
  void TearDown() final;
  // The hero's arm. Forms say when: at each cast of a weapon, and so many times as fast as usual.
  static void Swing(std::string_view movement = "attack", float speed = 1);

 private:
  // What is heard as long as some of its objects are there.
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
  ecs::GroupOf<GameEntity> casters, sent, before;  // `before`: of a basic spell that has evolved
  std::vector<Hum> hums;
  Objects objects;    // of the present cast
  int lastLevel = 0;  // at which it has cast, counted from 1
};

// A spell that is nothing but its form: `Casting<&Forms::Fireball>`.
template <CastingSystem::Form (*kForm)()>
class Casting final : public CastingSystem {
 public:
  explicit Casting(Contexts& contexts) : CastingSystem(contexts, kForm()) {}
};

// For a form's `period` and `count`: the same for all spells.
constexpr auto Exactly(auto value) {
  return [value](const auto&) { return value; };
}
