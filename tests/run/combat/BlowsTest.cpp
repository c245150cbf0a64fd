/*
 * Plays single blows between bare entities, writes down as text what each one changes, and
 * compares the whole with a golden text. The tables name attacks, victims, foes, ways to touch and
 * perks; the test turns them into a list of blows, each with a function that sets up the scene,
 * touches up to twice and returns the text. All blows are asked once without perks and again under
 * each set of perks, where only what differs is written. Hero and clock are shared, so each blow
 * has to clean up with Rest.
 */
#include <fmt/format.h>

#include <algorithm>
#include <functional>

#include "Golden.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "player/skills/Buffs.h"
#include "run/combat/CombatTest.h"
#include "run/combat/EnemyHitSystem.h"
#include "run/combat/OwnAttacks.h"
#include "run/combat/ProjectileHits.h"
#include "run/combat/TakeDamageSystem.h"
#include "run/flow/Perks.h"
#include "run/world/Cleanups.h"

using E = GameEntity;
using M = GameMatcher;

namespace {

using Mark = void (E::*)(bool);
// The marks are setters that are called with true, on top of what Stand or Send sets. Health
// counts only for who is put up by Stand, as Send does not read it.
struct Kind {
  const char* name;
  std::vector<Mark> marks;
  double health = 150;  // of 1000
};

const Kind kAttacks[] = {{"shot", {}},
                         {"frostbolt", {&E::isFrostbolt}},
                         {"fireball", {&E::isFireball}},
                         {"frost nova", {&E::isFrostNova}},
                         {"cone of cold", {&E::isConeOfCold}},
                         {"lightning strike", {&E::isLightningStrike}},
                         {"tornado", {&E::isTornado}},
                         {"fire circle", {&E::isFireCircle}},
                         {"arcane blast", {&E::isArcaneBlast}},
                         {"lightning aura", {&E::isLightningAura}},
                         {"evolved aura", {&E::isLightningAura, &E::isEvolved}},
                         {"meteor", {&E::isMeteor}},
                         {"arcane beam", {&E::isArcaneBeam}},
                         {"fire breath", {&E::isFireBreath}},
                         {"fiery boots", {&E::isFieryBoots}},
                         {"staff", {&E::isStaff}},
                         {"staff's explosion", {&E::isStaffExplosion}},
                         {"sword", {&E::isSword}},
                         {"great swing", {&E::isSword, &E::isExploding}},
                         {"spellbook", {&E::isSpellbook}},
                         {"chakram", {&E::isChakram}},
                         {"ring of bridges", {&E::isElectroBridge, &E::isAOE}},
                         {"inferno rush", {&E::isUltiInfernoRush}},
                         {"frost aura", {&E::isUltiFrostAura}},
                         {"sonic lance", {&E::isUltiSonicLance}},
                         {"divine palm", {&E::isUltiDivinePalm}},
                         {"unstable surge", {&E::isUltiUnstableSurge}},
                         {"surge that bursts", {&E::isUltiUnstableSurge, &E::isExploding}}};
// The others are compared with the first victim, so the plain enemy has to stay in front. All can
// have 1000: 150 is 15 percent of it, and 30 is 3 percent, less than the 40 damage of an attack.
const Kind kVictims[] = {{"enemy", {}}, {"elite", {&E::isElite}}, {"boss", {&E::isBoss}}, {"weak one", {}, 30}};
// Everything that can hurt the hero by touching him.
const Kind kFoes[] = {{"body", {&E::isEnemy}},
                      {"elite", {&E::isEnemy, &E::isElite}},
                      {"boss", {&E::isEnemy, &E::isBoss}},
                      {"shooter", {&E::isEnemy, &E::isRanged}},
                      {"frozen one", {&E::isEnemy, &E::isFrozen}},
                      {"bomb that runs", {&E::isEnemy, &E::isRunner3}},
                      {"arriving one", {&E::isEnemy, &E::isCasting, &E::isSpawnScaling}},
                      {"shot", {&E::isProjectile, &E::isRanged}},
                      {"lasting shot", {&E::isProjectile}},
                      {"laser", {&E::isProjectile, &E::isEnemyLaser}},
                      {"moving zone", {&E::isProjectile, &E::isEnemyMovingZones}},
                      {"orb", {&E::isProjectile, &E::isEnemyOrbs}},
                      {"aura", {&E::isProjectile, &E::isEnemyAura}},
                      {"poison", {&E::isProjectile, &E::isEnemyPoisonZone}},
                      {"shooter's laser", {&E::isProjectile, &E::isEnemyRangeLaser}}};
const std::pair<const char*, Mark> kTouches[] = {
    {"touch", &E::isTriggerEnter}, {"stay", &E::isTriggerStay}, {"bump", &E::isCollisionStay}};

// Each perk alone, or with the one that it needs.
const std::vector<const char*> kPerks[] = {{"Weapon1_1"},
                                           {"Weapon1_2"},
                                           {"Weapon2_1"},
                                           {"Weapon3_1"},
                                           {"Weapon4_2"},
                                           {"Amulet1_2"},
                                           {"Amulet2_2"},
                                           {"Ring2_1"},
                                           {"Ring2_2"},
                                           {"Boot4_2"},
                                           {"Vaverov_2"},
                                           {"Dived_2"},
                                           {"Zoz_2"},
                                           {"TalentCoupDeGrace"},
                                           {"TalentMercy"},
                                           {"Glove4_2"},
                                           {"Boot1_1"},
                                           {"Boot1_2"},
                                           {"Boot2_2"},
                                           {"TalentDeflect"},
                                           {"Glove3_1"},
                                           {"Glove3_1", "Glove3_2"},
                                           {"Armor2_1"},
                                           {"Armor2_1", "Armor2_2"},
                                           {"OverchargeDuration"},
                                           {"OverchargeDuration", "Ring5_3"}};

// An entity before a blow, and what it is afterwards.
struct Before {
  // Keeps a reference and copies only health and the set of components, so Changes compares this
  // moment with the entity as it is when asked. The entity has to exist until then.
  explicit Before(const E& of) : of(of), health(of.hasHealth() ? of.health().value : 0) {
    for (int i = 0; i < GameComponentsLookup::TotalComponents; i++) had.push_back(of.HasComponent(i));
  }
  std::string Changes() const {
    std::string text;
    // Healing comes out as a negative loss: from 60 to 65 is told as "loses -5".
    const double lost = of.hasHealth() ? health - of.health().value : 0;
    if (lost != 0) text += fmt::format(" loses {:.4g}", lost);
    if (of.hasHealth() && of.hasDamaged() && of.damaged().isCrit) text += " critically";
    // Told even if nothing changed, so the text of a projectile is never empty.
    if (of.isProjectile()) text += fmt::format(" has {:.4g} left", of.damage().value);
    if (of.hasPalmed()) text += fmt::format(" suffers {:.4g}", of.palmed().damage);
    // Where there is a magnitude there has to be a knockback too; Calm relies on the same.
    if (of.hasMagnitude()) text += fmt::format(" flies {:.3g} {:.3g}", of.knockback().xValue, of.knockback().yValue);
    if (of.hasRigidbody() && of.rigidbody().value->mass != 1) text += " heavy";
    for (int i = 0; i < GameComponentsLookup::TotalComponents; i++) {
      // A component that came or went is told by its name. A value that changed inside one is not
      // seen here.
      if (of.HasComponent(i) == had[static_cast<size_t>(i)] || IsTold(i)) continue;
      text += std::string(of.HasComponent(i) ? " +" : " -") + GameComponentsLookup::componentNames[i];
    }
    return text;
  }

  // Components that the text tells in other words.
  static bool IsTold(int component) {
    using Told = GameComponentsLookup;
    static constexpr int kAll[] = {Told::Damaged, Told::Emission, Told::Knockback, Told::Magnitude, Told::HitEntity};
    return std::ranges::count(kAll, component) > 0;
  }

  const E& of;
  double health;
  std::vector<bool> had;
};

// All that follows from single blows, with each perk that has a say in it: for who is hit, for what hits, for who
// stands by, and what comes of it.
class BlowsTest : public CombatTest {
 protected:
  BlowsTest() {
    state.ReplaceTotalDamageTaken(0);
    // The hit systems come before TakeDamageSystem, so that a touch can turn into lost health
    // within the same Pass.
    Use<ProjectileHitSystem, ProjectileHitStaySystem, ProjectileHitStayPlayerSystem, EnemyHitSystem,
        TakeDamageSystem>();
    for (int i = 0; i < 5; i++) game.CreateEntity()->isSkill(true);
    hero.AddDirection({1, 0, 0});
    hero.AddRotation({1, 0, 0});
    // 60 of 100 leaves room both to lose and to gain health; Rest goes back to the same value.
    hero.ReplaceHealth(60);
  }

  E& Stand(engine::Vec3 place, const Kind& kind) {
    E& foe = AddEnemy(place, 1000);
    foe.ReplaceHealth(kind.health);
    foe.isOutOfSight(true);  // or a number would rise, for which there is no screen
    foe.AddRigidbody(engine::SceneObject::Make("body")->Add<engine::Body>());
    for (const Mark mark : kind.marks) (foe.*mark)(true);
    if (foe.isElite()) foe.AddSlowed(state.time().value + 20);
    return foe;
  }
  E& Send(const Kind& kind) {
    E& attack = AddAttack(40);
    // AddAttack marks it as a projectile. A foe should have that mark only if its own list says
    // so, and SendOwn sets it again.
    attack.isProjectile(false);
    attack.AddKnockback(0.5f, 0);
    attack.AddDirection({-1, 0, 0});
    attack.AddSpeed(6);
    attack.AddRigidbody(engine::SceneObject::Make("attack")->Add<engine::Body>());
    attack.rigidbody().value->velocity = {8, 6};
    attack.AddLinkedEntity(hero.id().value);
    for (const Mark mark : kind.marks) (attack.*mark)(true);
    return attack;
  }

  // The effects of two equal touches in a row.
  std::string Tell(E& target, E& attacker, Mark touch, Mark source) {
    // A third one, who is not touched and is marked as the closest enemy, shows what spreads
    // beyond the target.
    E& other = Stand({0, 3, 0}, {});
    other.isClosestEnemy(true);
    // Chance falls the same way in each blow, whatever was told before it.
    engine::Random::Seed(1);
    std::string text;
    // An attack that is used up by the first touch gets no second one.
    for (int i = 0; i < 2 && !attacker.gettingDestroyed(); i++) {
      // Taken anew for each touch, so the second is told against what the first one left.
      const std::pair<const char*, Before> all[] = {
          {"it", Before(target)}, {"the attack", Before(attacker)}, {"who stands by", Before(other)}};
      CombatTest::Touch(target, attacker, touch, source);
      Pass();
      if (i > 0) text += "; then";
      for (const auto& [name, before] : all) {
        const std::string changes = before.Changes();
        if (!changes.empty()) text += std::string(" ") + name + changes;
      }
      if (text.empty()) text = " nothing";
      // Damage and knockback of the first touch would otherwise still be there at the second and
      // be told again.
      for (E* each : {&target, &attacker, &other}) Calm(*each);
    }
    // Rest clears such entities after each blow, so those found now come from this one. They are
    // told by all their components, as there is no earlier state to compare with.
    for (const E* each : game.GetGroup(M::AnyOf({M::Prefab, M::Dodged, M::OverchargedBuff})).All()) {
      text += "; there is";
      for (int i = 0; i < GameComponentsLookup::TotalComponents; i++) {
        if (each->HasComponent(i)) text += std::string(" ") + GameComponentsLookup::componentNames[i];
      }
      if (each->hasDamage()) text += fmt::format(" of {:.4g}", each->damage().value);
    }
    Rest();
    return text + "\n";
  }

  static void Calm(E& entity) {
    if (entity.hasDamaged()) entity.RemoveDamaged();
    // The knockback that Send gives an attack stays, as long as no magnitude goes with it.
    if (entity.hasMagnitude()) entity.RemoveMagnitude(), entity.RemoveKnockback();
  }
  // Removes everything but the hero and heals him.
  void Rest() {
    static const M::Of kAll =
        M::AnyOf({M::Enemy, M::Projectile, M::Prefab, M::Dodged, M::OverchargedBuff, M::PhysicInfo});
    // A copy, since destroying takes entities out of the group. The hero has none of these marks
    // and stays, which is why he is put back by hand below.
    for (E* each : game.GetGroup(kAll).Copy()) each->Destroy();
    // Whatever lasts less than 100 seconds is over before the next blow.
    SetTime(state.time().value + 100);
    cleanups.Cleanup();
    Calm(hero);
    hero.ReplaceHealth(60);
    if (hero.hasInvulnerable()) hero.RemoveInvulnerable();
    if (hero.hasMissingHpDamageMultiplier()) hero.RemoveMissingHpDamageMultiplier();
  }

  E& SendOwn(const Kind& kind) {
    E& attack = With(Send(kind), {&E::isProjectile});
    HitAsOwn(attack);
    return attack;
  }
  std::string HitEnemy(const Kind& attack, const Kind& victim, Mark touch) {
    return Tell(Stand({3, 0, 0}, victim), SendOwn(attack), touch, &E::isProjectile);
  }
  std::string HitHero(const Kind& foe, Mark touch) { return Tell(hero, Send(foe), touch, &E::isEnemyTrigger); }

  StateCleanupSystems cleanups{Contexts::sharedInstance()};
};

TEST_F(BlowsTest, HaveTheirConsequences) {
  struct Blow {
    std::string name;
    std::function<std::string()> ask;
    size_t like;  // told only where it differs from this case
    std::string usual = {};
  };
  std::vector<Blow> blows;
  for (const auto& [way, touch] : kTouches) {
    for (const Kind& attack : kAttacks) {
      if (touch == Mark(&E::isCollisionStay)) continue;
      // The four victims of an attack share this index. For the touch of a shot they are blows 0
      // to 3, all with `like` 0, so the elite is left out if his text equals that of the plain
      // enemy.
      const size_t first = blows.size();
      for (const Kind& victim : kVictims) {
        // The lambdas run later: `attack` and `victim` refer to tables that outlive them, while
        // `touch` belongs to the loop and is copied.
        blows.push_back({fmt::format("{}, {} of {}", victim.name, way, attack.name),
                         [&, touch = touch] { return HitEnemy(attack, victim, touch); }, first});
      }
    }
    for (const Kind& foe : kFoes) {
      // `like` is the blow's own index here, so it is compared with no other.
      blows.push_back({fmt::format("hero, {} of {}", way, foe.name), [&, touch = touch] { return HitHero(foe, touch); },
                       blows.size()});
    }
  }
  const Kind meteor{"his own meteor", {&E::isMeteor}};
  blows.push_back({"hero, stay of his own meteor",
                   [&] { return Tell(hero, SendOwn(meteor), &E::isTriggerStayPlayer, &E::isProjectile); },
                   blows.size()});
  std::string text;
  // Asks all blows: 2 ways * 28 attacks * 4 victims, 3 ways * 15 foes and the meteor make 270. It
  // returns all the texts, also those it did not write, so that they can serve as the usual ones.
  const auto tell = [&](bool isPerk) {
    std::vector<std::string> now;
    int told = 0;
    for (const Blow& blow : blows) {
      now.push_back(blow.ask());
      // The blow's own text is already the last in `now`, so a blow that points at itself is never
      // left out: for number 0 this asks whether 0 < 0.
      const bool isLike = blow.like < now.size() - 1 && now.back() == now[blow.like];
      // `told` goes up only where the other conditions let a blow through, so a set of perks gets
      // at most five lines. In the first round `usual` is empty and equals nothing, as each text
      // ends with a line break.
      if (isLike || now.back() == blow.usual || (isPerk && told++ > 4)) continue;
      text += "  " + blow.name + ":" + now.back();
    }
    return now;
  };
  const std::vector<std::string> usual = tell(false);
  for (size_t i = 0; i < blows.size(); i++) blows[i].usual = usual[i];
  for (const std::vector<const char*>& perks : kPerks) {
    // Named after the last perk, the one in question: Glove3_1 with Glove3_2 is told as Glove3_2.
    text += std::string("with ") + perks.back() + "\n";
    for (const char* each : perks) Perks::Find(each)(game, 20);
    tell(true);  // tells all blows, since some perks change each of them
    // A value of 0 takes the perk back, or it would count for the sets after it.
    for (const char* each : perks) Perks::Find(each)(game, 0);
  }
  ExpectGolden("blows", text);
}

}  // namespace
