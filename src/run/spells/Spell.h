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

// How an object gets a statistic: from its source, times a factor; as a fixed number; or not at all.
struct Stat {
  enum Origin { Source, Own, None } origin = Source;
  float value = 1;
};
constexpr Stat Times(float factor) { return {Stat::Source, factor}; }
constexpr Stat Fixed(float value) { return {Stat::Own, value}; }
constexpr Stat kNone{Stat::None, 0};

// A kind of object that spells send out, and what each of them does. Values that aren't given are those of its source.
struct SpellObject {
  SkillType kind = SkillType::count;  // the basic spell like which it hits and ends; count: that of its source
  int source = 0;                     // 1: the second spell of an evolved one
  float damage = 1;                   // times the source's damage
  Stat size, speed, pierceCount, critChance;
  Stat duration = kNone;  // from when it is due; without one it ends at a hit or off the screen
  // Its look, if that isn't named after its source. An object with a look of its own needs a `kind`, too, or has none.
  const char* look = "";
  engine::AssetRef IngameAssetRefs::* body = nullptr;  // the template of its body; null: the source's definition …
  int bodyNumber = 1;                                  // … names up to three, and this is the one to take
  bool hasBody = true;                                 // false: it touches nothing, such as a line that is only drawn

  // How it hits, and how it leaves the screen. Values that aren't given are those of its kind.
  const Again* again = nullptr;  // when it may hit the same enemy again; null: at each touch
  // Called as the object touches an enemy: changes the hit, or does something else to the enemy. False: no damage.
  ImpactRule strikes = nullptr;
  ImpactRule fliesOn = nullptr;  // true: it survives a hit although it can't pierce. Sets the damage that is left
  const char* sparks = nullptr;  // sparks of its hits, a name in `visualRefs`
  LeavesComponent leaves = {};   // how its look ends, and whether it lives on off the screen

  // The life of an object, in this order (SentObjects.h). `appear` gives it a place and a direction when it is due, or
  // returns false if there is no target: then it never shows.
  std::function<bool(GameEntity& object)> appear = {};
  bool waits = false;                                   // true: an object without a target waits for one
  std::function<void(GameEntity& object)> onSeen = {};  // called once, when its look and body exist
  std::function<void(GameEntity& object)> move = {};    // called in each frame; empty: it flies straight ahead
  std::function<void(GameEntity& object, GameEntity& enemy)> onHit = {};  // once a frame, for the last enemy hit
  std::function<void(GameEntity& object)> onEnd = {};                     // called however it ends, if it was seen
};

using SpellObjects = engine::FreeListVector<GameEntity*>;  // the objects of one cast

// A skill that casts, and the sources of its statistics. A spell or weapon is its own source; an evolved spell has the
// two that it was made of; an object that leaves something behind is the source of that. So the same code works for all
// of them.
class Spell {
 public:
  explicit Spell(GameEntity& caster);
  static Spell Of(GameEntity& object);  // the spell that sent the object out, directly or through another object

  GameEntity& Caster() const { return caster; }
  GameEntity& Source(int index) const { return *sources[static_cast<size_t>(index)]; }
  int Count(int index = 0) const;  // how many objects a source sends out at once
  double DamageOf(const SpellObject& object) const;

  // Makes an object with the present statistics. It shows and hits nothing before `due`. By then it needs a `Position`,
  // unless `appear` gives it one.
  GameEntity& Create(const SpellObject& object, float due) const;
  SpellObjects Send(const SpellObject& object, int count, float delay = 0) const;  // `delay`: seconds until they appear
  // Makes an object that shows at once: what another one leaves behind, or an explosion.
  GameEntity& Put(const SpellObject& object, engine::Vec3 place) const;
  void Show(GameEntity& created, const SpellObject& object) const;

  // Sets how an attack hits and leaves the screen, as far as that isn't set yet.
  static void Describe(GameEntity& attack, const SpellObject& object);

 private:
  engine::SharedText LookOf(const SpellObject& object) const;
  const engine::AssetRef& BodyOf(const SpellObject& object) const;
  SkillType KindOf(const SpellObject& object) const;

  GameEntity& caster;
  std::array<GameEntity*, 2> sources;
};
