/*
 * Gives an attack made by a test the components that decide how the game's own attack of that kind
 * hits. For the kinds in a table it really sends such an attack from a source made for the
 * purpose, copies what matters and removes all traces. The others are described from the object of
 * their skill. The marks on the attack choose the way, so they must be set before the call.
 */
#include "run/combat/OwnAttacks.h"

#include "ecs/Contexts.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/AllSkills.h"
#include "run/spells/Spell.h"
#include "run/spells/Weapons.h"
#include "run/ultimates/DivinePalm.h"
#include "run/ultimates/FrostAura.h"
#include "run/ultimates/InfernoRush.h"
#include "run/ultimates/SonicLance.h"
#include "run/ultimates/UnstableSurge.h"

using E = GameEntity;
using M = GameMatcher;

namespace {

GameContext& Game() { return Contexts::sharedInstance().game; }

void Rush(E& ulti) {
  // The hero must exist. He gets a bonus speed for the start of the rush, and afterwards loses
  // both that and the mark of rushing, so that no rush goes on in the test.
  E& hero = *Game().playerEntity();
  hero.ReplaceBonusMovementSpeed(1);
  InfernoRush::Begin(ulti);
  hero.isInfernoRushing(false);
  hero.RemoveBonusMovementSpeed();
}

void ExplodeStaff(E& staff) {
  E& bolt = Spell(staff).Put(Forms::Staff().object, {});
  // The explosion is made by the end of a bolt, so one is put, marked as exploding and ended at
  // once.
  bolt.isExploding(true);
  Forms::Staff().object.onEnd(bolt);
}

void SwingGreatly(E& sword) {
  sword.ReplaceCount(2);
  // The perk is on only while the swing is cast and is off afterwards, so a test that wants it
  // must set it later.
  Game().hasWeapon3_2(true);
  const SpellObjects blades = Spell(sword).Send(Forms::Sword().object, 8);
  Forms::Sword().onCast(Spell(sword), blades);
  Game().hasWeapon3_2(false);
}

// Marks of attacks that aren't simply of a spell's kind.
const struct {
  std::initializer_list<ecs::Component<E>> marks;
  void (*send)(E& source);
} kSenders[] = {{{M::UltiDivinePalm}, StrikeDivinePalm},    {{M::UltiSonicLance}, FireSonicLance},
                {{M::UltiFrostAura}, FrostAura::Put},       {{M::UltiInfernoRush}, Rush},
                {{M::StaffExplosion}, ExplodeStaff},        {{M::Sword, M::Exploding}, SwingGreatly},
                {{M::UltiUnstableSurge}, OpenUnstableSurge}};

// The values only have to be there for the senders. None of them reaches the test's attack, which
// keeps its own damage.
E& AddSource() {
  E& source = *Game().CreateEntity();
  source.AddId(source.creationIndex());
  source.AddName("Staff");
  source.AddDamage(1);
  source.AddSize(1);
  source.AddSpeed(1);
  source.AddDuration(1);
  source.AddPierceCount(1);
  source.AddCritChance(0);
  source.AddProjectileCount(1);
  source.AddUltiStar(1);
  source.AddProjectilePhysicsPrefab("run/physics/shot");
  return source;
}

void Copy(const E& own, E& attack) {
  if (own.hasAgain()) attack.AddAgain(own.again().value);
  if (own.hasImpact()) attack.AddImpact(own.impact().strikes, own.impact().fliesOn);
}

}  // namespace

void HitAsOwn(E& attack) {
  const bool isSurgeThatBursts = attack.isUltiUnstableSurge() && attack.isExploding();
  const bool isPair = attack.isElectroBridge() && !attack.isAOE();
  if (isSurgeThatBursts || isPair) return;  // these two kinds of surges hit like shots
  for (const auto& [marks, send] : kSenders) {
    // All marks of an entry must be present: a sword that isn't exploding passes its entry by and
    // is described below.
    if (!std::ranges::all_of(marks, [&](const auto& mark) { return attack.HasComponent(mark.index); })) continue;
    // Remembers the projectiles of the test, so that only those sent here are destroyed
    // afterwards.
    const std::vector<E*> before = Game().GetGroup(M::Projectile).Copy();
    E& source = AddSource();
    send(source);
    const std::vector<E*> all = Game().GetGroup(M::Projectile).Copy();
    // The last projectile of the group is taken as the one just sent.
    Copy(*all.back(), attack);
    for (E* each : all) {
      if (std::ranges::find(before, each) == before.end()) each->Destroy();
    }
    return source.Destroy();
  }
  Spell::Describe(attack, AllSkills::ObjectOf(EntityUtils::GetSkillTypeFromEntity(attack)));
}
