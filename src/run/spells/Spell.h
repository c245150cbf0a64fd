#pragma once
#include <array>
#include <functional>
#include <string>
#include <vector>

#include "ecs/Contexts.h"
#include "player/config/IngameAssetRefs.h"
#include "player/skills/EntityUtils.h"
#include "run/world/Again.h"
#include "run/world/Exits.h"

// A statistic of an object: its source's, more or less of that, a number of its own, or none.
struct Stat {
  enum Origin { Source, Own, None } origin = Source;
  float value = 1;
};
constexpr Stat Times(float factor) { return {Stat::Source, factor}; }
constexpr Stat Fixed(float value) { return {Stat::Own, value}; }
constexpr Stat kNone{Stat::None, 0};

// A kind of object that spells send out, and what each of them does. What is not said is as its source has it.
struct SpellObject {
  SkillType kind = SkillType::count;  // the basic spell like whose objects it hits and ends, unless that is its source
  int source = 0;                     // 1: the second one of an evolved spell
  float damage = 1;                   // of its source's
  Stat size, speed, pierceCount, critChance;
  Stat duration = kNone;  // from when it is due; without one it ends by what it hits, or out of sight
  // What it looks like, unless it is named after its source. It is of no kind then, unless one is said.
  const char* look = "";
  engine::AssetRef IngameAssetRefs::* body = nullptr;  // what it touches, unless its source's definition names that …
  int bodyNumber = 1;                                  // … as one of up to three templates
  bool hasBody = true;                                 // false: it touches nobody, such as a line that is only drawn

  // How it hits and how it goes. What isn't said is as its kind has it.
  const Again* again = nullptr;  // when it may hurt the same enemy again; without one at each touch
  // As it touches somebody: changes how hard it hits, or does something to him. False: then it doesn't hurt him.
  ImpactRule strikes = nullptr;
  ImpactRule fliesOn = nullptr;  // true: a hit doesn't use it up though it doesn't pierce. Writes the damage left
  const char* sparks = nullptr;  // what flies off where it hits, one of `visualRefs`
  LeavesComponent leaves = {};   // what is seen of it after its end, and whether it lives on off the screen

  // In the order of its life (SentObjects.h). The first one gives it a place and a way when it is due. False: there is
  // no target, and it is never seen.
  std::function<bool(GameEntity& object)> appear = {};
  bool waits = false;                                   // it is seen once there is a target
  std::function<void(GameEntity& object)> onSeen = {};  // once, as soon as its look and its body are there
  std::function<void(GameEntity& object)> move = {};    // from then on in each frame; else it flies straight ahead
  std::function<void(GameEntity& object, GameEntity& enemy)> onHit = {};  // once a frame, with the last one it has hurt
  std::function<void(GameEntity& object)> onEnd = {};                     // however it ends, if it was seen
};

using SpellObjects = engine::FreeListVector<GameEntity*>;  // of one cast

// A skill that casts, and the skills whose statistics its objects have. Spells and weapons have their own, an evolved
// spell those of the two that it was made of; what leaves something behind is the source of that. So the same code
// serves all of them.
class Spell {
 public:
  explicit Spell(GameEntity& caster);
  static Spell Of(GameEntity& object);  // that has sent it out, or whose object has left it behind

  GameEntity& Caster() const { return caster; }
  GameEntity& Source(int index) const { return *sources[static_cast<size_t>(index)]; }
  int Count(int index = 0) const;  // of objects that a source sends out at once
  double DamageOf(const SpellObject& object) const;

  // Makes one with the statistics of now. Nobody sees or meets it before that time; it needs a `Position` by then,
  // unless `appear` gives it one.
  GameEntity& Create(const SpellObject& object, float due) const;
  SpellObjects Send(const SpellObject& object, int count, float delay = 0) const;  // so many, seconds from now
  // One that is there at once: for what is left behind, or goes off somewhere.
  GameEntity& Put(const SpellObject& object, engine::Vec3 place) const;
  void Show(GameEntity& created, const SpellObject& object) const;

  // Writes how an attack hits and goes, as far as that isn't known yet.
  static void Describe(GameEntity& attack, const SpellObject& object);

 private:
  engine::SharedText LookOf(const SpellObject& object) const;
  const engine::AssetRef& BodyOf(const SpellObject& object) const;
  SkillType KindOf(const SpellObject& object) const;

  GameEntity& caster;
  std::array<GameEntity*, 2> sources;
};
