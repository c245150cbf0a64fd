#include "run/ultimates/DivinePalm.h"

#include "base/sounds/SfxManager.h"
#include "run/combat/Hits.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using M = GameMatcher;

namespace {

// The palm marks the enemy, who goes on suffering from it.
bool Mark(Impact& impact) {
  constexpr double kPart = 1 / 30.0;  // part of the palm's damage that hurts each second
  if (impact.isLasting) return true;
  Contexts& contexts = Contexts::sharedInstance();
  const auto ulti = contexts.game.ultiEntity();
  if (ulti && ulti->ultiStar().value >= 5) ulti->ReplaceLastActiveTime(ulti->lastActiveTime().value - 1);
  const double before = impact.target.hasPalmed() ? impact.target.palmed().damage : 0;
  impact.target.ReplacePalmed(contexts.gameState.time().value, before + impact.force * kPart);
  return true;
}

}  // namespace

void StrikeDivinePalm(GameEntity& ulti) {
  constexpr float kAhead = 2;
  static const SpellObject kPalm{.size = Fixed(1),
                                 .speed = Fixed(5),
                                 .pierceCount = Fixed(9999),
                                 .critChance = kNone,
                                 .duration = Fixed(0.2f),
                                 .look = "DivinePalm",
                                 .body = &IngameAssetRefs::divinePalmPhysicsObjectRef,
                                 .strikes = Mark,
                                 .leaves = {.seconds = 1, .isThrownAway = true, .isUnscaled = true}};
  SfxManager::Play2D(SoundEvent::gp_ulti_divine_palm);
  const engine::Vec3 way = engine::Normalized(Targets::HeroWay());
  GameEntity& palm = Spell(ulti).Put(kPalm, Targets::HeroPlace() + way * kAhead);
  palm.isUltiDivinePalm(true);
  palm.AddDirection(way);
  palm.AddRotation(way);
}

DivinePalmDotSystem::DivinePalmDotSystem(Contexts& contexts)
    : state(contexts.gameState), marked(contexts.game.GetGroup(M::AllOf({M::Health, M::Palmed}))) {}

// Hurts a marked enemy once a second, for all the time since the last time.
void DivinePalmDotSystem::Execute() {
  if (marked.Count() == 0) return;
  const float now = state.time().value;
  for (GameEntity* enemy : marked.All()) {
    const auto [last, damage] = enemy->palmed();
    const float since = now - last;
    if (since <= 1) continue;
    Hits::AddDamage(*enemy, damage * static_cast<double>(since), enemy->hasDamaged() && enemy->damaged().isCrit);
    enemy->ReplacePalmed(now, damage);
  }
}

PalmedDamageEffectSystem::PalmedDamageEffectSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Palmed)), game(contexts.game) {}

void PalmedDamageEffectSystem::React(const std::vector<GameEntity*>& marked) {
  static const SpellObject kPrint{.size = Fixed(1),
                                  .speed = kNone,
                                  .pierceCount = kNone,
                                  .critChance = kNone,
                                  .look = "DivinePalmDamage",
                                  .hasBody = false,
                                  .move = [](GameEntity& print) { Ways::Ride(print); }};
  const auto ulti = game.ultiEntity();
  if (!ulti) return;
  for (GameEntity* enemy : marked) {
    GameEntity& print = Spell(*ulti).Put(kPrint, enemy->position().value);
    print.AddTargetEntity(enemy->id().value);
    enemy->AddPalmEffectId(print.id().value);
    SfxManager::Play2D(SoundEvent::gp_ulti_divine_palm_mark);
  }
}
