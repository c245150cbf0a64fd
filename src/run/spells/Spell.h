#pragma once
#include <array>
#include <string>
#include <vector>

#include "ecs/Contexts.h"
#include "player/config/IngameAssetRefs.h"
#include "player/skills/EntityUtils.h"

// A statistic of an object: its source's, more or less of that, a number of its own, or none.
struct Stat {
  enum Origin { Source, Own, None } origin = Source;
  float value = 1;
};
constexpr Stat Times(float factor) { return {Stat::Source, factor}; }
constexpr Stat Fixed(float value) { return {Stat::Own, value}; }
constexpr Stat kNone{Stat::None, 0};

// A kind of object that spells send out. What is not said is as its source has it.
struct SpellObject {
  SkillType kind = SkillType::count;  // the basic spell like whose objects it moves and hits, unless that is its source
  int source = 0;                     // 1: the second one of an evolved spell
  float damage = 1;                   // of its source's
  Stat size, speed, pierceCount, critChance;
  Stat duration = kNone;  // from when it is due; without one it ends by what it hits, or out of sight
  std::string look = {};  // what it looks like, unless it is named after its source
  engine::AssetRef IngameAssetRefs::* body = nullptr;  // what it touches, unless that is its source's
  bool hasBody = true;                                 // false: it touches nobody, such as a line that is only drawn
};

using SpellObjects = engine::FreeListVector<GameEntity*>;  // of one cast

// Who casts, and whose statistics his objects have. Spells and weapons have their own, an evolved spell those of the
// two that it was made of; what leaves something behind is the source of that. So the same code serves all of them.
class Spell {
 public:
  explicit Spell(GameEntity& caster);

  GameEntity& Caster() const { return caster; }
  GameEntity& Source(int index) const { return *sources[static_cast<size_t>(index)]; }
  double DamageOf(const SpellObject& object) const;

  // Makes one with the statistics of now. Nobody sees or meets it before it is shown, which needs its `Position`.
  GameEntity& Create(const SpellObject& object, float due) const;
  void Show(GameEntity& created, const SpellObject& object) const;
  // Both at once: for what is left behind, or goes off somewhere.
  GameEntity& Put(const SpellObject& object, engine::Vec3 place) const;

 private:
  std::string LookOf(const SpellObject& object) const;
  SkillType KindOf(const SpellObject& object) const;

  GameEntity& caster;
  std::array<GameEntity*, 2> sources;
};
