#include "run/ultimates/SonicLance.h"

#include "base/sounds/SfxManager.h"
#include "player/skills/EntityUtils.h"
#include "run/combat/Hits.h"
#include "run/spells/Targets.h"

namespace {

bool HitBossesHarder(Impact& impact) {
  if (impact.target.isBoss() && !impact.isLasting) impact.force *= 2.5;
  return true;
}

}  // namespace

void FireSonicLance(GameEntity& ulti) {
  constexpr float kLearned = 0.01f;  // with the perk for it each lance raises the hero's damage for the rest of the run
  static const SpellObject kLance{.size = Times(5),
                                  .speed = Fixed(15),
                                  .pierceCount = Fixed(9999),
                                  .critChance = kNone,
                                  .look = "SonicLance",
                                  .body = &IngameAssetRefs::sonicLancePhysicsObjectRef,
                                  .strikes = HitBossesHarder,
                                  .leaves = {.how = Exit::ShrinkAndMove, .seconds = 0.5f, .way = 5}};
  SfxManager::Play2D(SoundEvent::gp_ulti_sonic_lance);
  GameContext& game = Contexts::sharedInstance().game;
  GameEntity& lance = Spell(ulti).Put(kLance, Targets::HeroPlace());
  lance.isUltiSonicLance(true);
  lance.AddDirection(engine::Normalized(Targets::HeroWay()));
  lance.AddRotation(lance.direction().value);
  if (game.hasDived_1()) EntityUtils::AddPermaDamage(*game.playerEntity(), kLearned);
}
