#include "run/ultimates/Ultimate.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Error.h"
#include "player/heroes/UltiStars.h"

namespace {

// What stars bring an ultimate beside strength and haste, which grow alike for all kinds.
struct Kind {
  void (GameEntity::*mark)(bool);
  int starOfSize = 0;
  float size = 1;  // how much larger from `starOfSize` on
  int starOfCharges = 0;
  int charges = 1;  // how many it can hold from `starOfCharges` on
};

Kind KindOf(UltiType type) {
  switch (type) {
    case UltiType::InfernoRush:
      return {&GameEntity::isUltiInfernoRush};
    case UltiType::Counterspell:
      return {.mark = &GameEntity::isUltiCounterspell, .starOfSize = 3, .size = 1.5f};
    case UltiType::UnstableSurge:
      return {.mark = &GameEntity::isUltiUnstableSurge, .starOfCharges = 3, .charges = 3};
    case UltiType::SonicLance:
      return {.mark = &GameEntity::isUltiSonicLance, .starOfSize = 3, .size = 2, .starOfCharges = 5, .charges = 2};
    case UltiType::DivinePalm:
      return {.mark = &GameEntity::isUltiDivinePalm, .starOfCharges = 3, .charges = 2};
    case UltiType::FrostAura:
      return {&GameEntity::isUltiFrostAura};
    default:
      throw engine::Error("there is no ultimate " + engine::EnumName(type));
  }
}

}  // namespace

void Ultimate::Create(UltiType type, const UltiData& data, int stars) {
  GameContext& game = Contexts::sharedInstance().game;
  const Kind kind = KindOf(type);
  const UltiStar better = UltiStarsUpTo(stars);
  const double damage =
      data.damage * (1 + better.harder / 100.0) * orvell::OrvellFramework::Settings().ultiDamageMultiplier / 100;
  game.isUlti(true);
  GameEntity& ulti = *game.ultiEntity();
  (ulti.*kind.mark)(true);
  ulti.AddUltiStar(stars);
  ulti.AddBaseDamage(damage);
  ulti.AddDamage(damage);
  ulti.AddBaseCooldown(static_cast<float>(data.cooldown * (1 - better.sooner / 100.0)));
  ulti.AddDuration(data.duration);
  ulti.AddBaseCritChance(data.crit);
  ulti.AddLastActiveTime(0);
  ulti.AddCount(0);
  ulti.AddSize(stars >= kind.starOfSize ? kind.size : 1);
  ulti.AddMaxCharge(data.additionalCharge + (stars >= kind.starOfCharges ? kind.charges : 1));
}
