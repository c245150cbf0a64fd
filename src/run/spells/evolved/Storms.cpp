#include "run/spells/evolved/Storms.h"

#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using E = GameEntity;
using M = GameMatcher;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Casts;
using enum CastingSystem::Heard;

// ---- Thunderstorm

// Clouds from both sides, twice as many as there were whirlwinds.
Form Forms::Thunderstorm() {
  return {.skill = THUNDERSTORM,
          .object = {.source = 1, .damage = 2.4f, .duration = Times(1), .appear = Targets::EnterInTurn},
          .casts = OnceGone,
          .stagger = 0.2f,
          .count = [](const E& tornado) { return static_cast<int>(std::ceil(2 * tornado.projectileCount().value)); },
          .heard = Everywhere};
}

ThunderstormReactiveSystem::ThunderstormReactiveSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::TornadoImmunity)),
      storms(contexts.game.GetGroup(M::AllOf({M::Thunderstorm, M::EvolveSkill, M::Evolved}).NoneOf({M::Dead}))) {}

void ThunderstormReactiveSystem::React(const std::vector<E*>& touched) {
  static const SpellObject kStrike{.damage = 2.4f, .speed = kNone, .critChance = kNone, .duration = Fixed(0.1f)};
  const auto storm = storms.Single();
  if (!storm) return;
  SpellObjects strikes;
  for (const E* enemy : touched) strikes.push_back(&Spell(*storm).Put(kStrike, enemy->position().value));
  Ways::MakeFifthCritical(*storm, strikes);
  if (!strikes.empty()) strikes.front()->AddSkillCastSound(LIGHTNINGSTRIKE);
}
