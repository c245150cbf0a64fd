#include "run/ultimates/FrostAura.h"

#include "base/sounds/SfxManager.h"
#include "engine/core/Random.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using M = GameMatcher;

namespace {

const Again kHit{ONCE_IN(0.5f, frostAuraImmunity, FrostAuraImmunity), Again::kFreely, {0.5}};

constexpr float kBurstSize = 2, kBurstDamage = 37;  // the burst's damage, in times of the ultimate's

M::Of Auras() { return M::AllOf({M::Projectile, M::UltiFrostAura}).NoneOf({M::Destroyed, M::Exploding}); }

}  // namespace

void FrostAura::Put(GameEntity& ulti) {
  static const SpellObject kAura{.size = Fixed(1),
                                 .speed = kNone,
                                 .pierceCount = kNone,
                                 .critChance = kNone,
                                 .look = "FrostAura",
                                 .body = &IngameAssetRefs::frostAuraPhysicsObjectRef,
                                 .again = &kHit,
                                 .move = [](GameEntity& aura) { Ways::Place(aura, Targets::HeroPlace()); }};
  Spell(ulti).Put(kAura, Targets::HeroPlace()).isUltiFrostAura(true);
}

bool FrostAura::IsFree(const GameEntity& ulti) {
  constexpr int kChance = 20;  // percent
  return ulti.isUltiFrostAura() && ulti.ultiStar().value >= 5 && engine::Random::Range(0, 100) < kChance;
}

void FrostAura::Burst(GameEntity&) {
  GameContext& game = Contexts::sharedInstance().game;
  for (GameEntity* aura : game.GetGroup(M::AllOf({M::Projectile, M::UltiFrostAura})).All())
    aura->gettingDestroyed(true);
  game.CreateEntity()->AddFrostAuraExplode(kBurstSize, kBurstDamage);
}

FrostAuraSystem::FrostAuraSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Ulti, M::UltiFrostAura, M::Ready}))),
      auras(contexts.game.GetGroup(Auras())) {}

UpdateFrostAuraDamageSystem::UpdateFrostAuraDamageSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Ulti, M::UltiFrostAura, M::Damage, M::Ready}))),
      auras(contexts.game.GetGroup(Auras())) {}

void UpdateFrostAuraDamageSystem::React(const std::vector<GameEntity*>& changed) {
  for (GameEntity* aura : auras.All()) aura->ReplaceDamage(changed[0]->damage().value);
}

FrostAuraExplosionSystem::FrostAuraExplosionSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::FrostAuraExplode)), game(contexts.game) {}

void FrostAuraExplosionSystem::React(const std::vector<GameEntity*>& requests) {
  SfxManager::Play2D(SoundEvent::gp_ulti_frost_aura);
  for (GameEntity* request : requests) {
    const auto [size, damage] = request->frostAuraExplode();
    const SpellObject burst{.damage = damage,
                            .size = Times(size),
                            .speed = kNone,
                            .pierceCount = Fixed(9999),
                            .critChance = kNone,
                            .duration = Fixed(0.1f),
                            .look = "FrostAuraExplosion",
                            .body = &IngameAssetRefs::frostAuraExplosionPhysicsObjectRef,
                            .again = &kHit,
                            .leaves = {.seconds = 2}};
    GameEntity& created = Spell(*game.ultiEntity()).Put(burst, Targets::HeroPlace());
    created.isUltiFrostAura(true);
    created.isExploding(true);
    request->gettingDestroyed(true);
  }
}
