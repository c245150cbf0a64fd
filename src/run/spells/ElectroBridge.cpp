/*
 * Counts the attacks of the single living bridge and sends a nova, a ring or pairs of orbs when
 * its cooldown is over and an enemy is near. A special attack is wound up first: `WindUp` sets
 * `isTriggered`, `Attack` clears it, and the number in `Count` decides the kind of the coming
 * attack. `SendPair` makes two orbs and a lightning, linked in a chain. From then on `Lead` steers
 * the pair from the lightning, and `EndOrbs` removes the orbs when the lightning ends.
 */
#include "run/spells/ElectroBridge.h"

#include "base/sounds/SfxManager.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/world/LineRenderer.h"
#include "run/combat/ProjectileHits.h"
#include "run/spells/CastClock.h"
#include "run/spells/CastingSystem.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using engine::Vec2;
using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;

namespace {

constexpr float kLead = 0.7f;                   // seconds before a special attack at which the hero begins to swing
constexpr float kRetry = 0.3f;                  // seconds until the next try if no enemy is near
constexpr int kNovaEvery = 4, kRingEvery = 10;  // attacks from one to the next; half as many with the whole set
constexpr int kWholeSet = 6;
constexpr int kPairsOfRing = 6;

// The pairs of a ring hit each enemy only once between them; any other pair hits at each touch.
const Again kRing{ONCE_A_CAST(ElectroBridgeImmunity), {}, Again::kFreely};
const Again kPair{{}, Again::kFreely, Again::kFreely};

float Now() { return Contexts::sharedInstance().gameState.time().value; }

// ---- A pair of orbs: its lightning leads them, even after the hero has fallen

ecs::Found<E> LinkOf(const E& object) {
  return GetEntityWithId(Contexts::sharedInstance().game, object.linkedEntity().id);
}

struct Pair {
  ecs::Found<E> left, right;
  // The chain goes from the line to the left orb and from there to the right one. If the left orb
  // is gone `right` is empty too, so a check of `right` covers both.
  explicit Pair(const E& line) : left(LinkOf(line)), right(left ? LinkOf(*left) : left) {}
};

// Once the two orbs are far enough apart they fly side by side.
void Align(E& orb) {
  if (!orb.hasInitialDirection()) return;
  orb.ReplaceDirection(orb.initialDirection().value);
  orb.RemoveInitialDirection();
}

void Stretch(E& line, const E& left, const E& right) {
  constexpr float kBeyond = 1.5f;  // how far the lightning's body reaches beyond the orbs
  const Vec3 from = left.position().value, to = right.position().value;
  for (const engine::Ref<engine::LineRenderer>& each : line.lineRenderer().value) {
    each->SetCount(2);
    each->SetPoint(0, from);
    each->SetPoint(1, to);
  }
  engine::Body& body = *line.rigidbody().value;
  body.SetPosition(Vec2(from + to) / 2.0f);
  body.velocity = (left.rigidbody().value->velocity + right.rigidbody().value->velocity) / 2.0f;
  // Orbs 6 apart at size 2 give a width of 6 / 2 + 1.5 = 4.5.
  body.Need<engine::BoxCollider>()->size.x = glm::distance(from, to) / line.size().value + kBeyond;
}

void Lead(E& line) {
  const ElectroBridgeParametersComponent& limits = line.electroBridgeParameters();
  const Pair pair(line);
  // The orbs are marked as permanent, so this is where a pair's time runs out, measured by the
  // left orb.
  if (!pair.right || Ways::AgeOf(*pair.left) > limits.lifeTimeSeconds) return line.gettingDestroyed(true);
  const Vec3 way = pair.right->position().value - pair.left->position().value;
  // The limit is compared with the squared distance: 18 means about 4.2. Pairs of a ring carry
  // `isAOE` and never align.
  if (!line.isAOE() && glm::dot(way, way) >= limits.maxDistanceBetween) {
    Align(*pair.left);
    Align(*pair.right);
  }
  Stretch(line, *pair.left, *pair.right);
}

void EndOrbs(E& line) {
  const Pair pair(line);
  if (pair.left) pair.left->gettingDestroyed(true);
  if (pair.right) pair.right->gettingDestroyed(true);
}

}  // namespace

CastingSystem::Form Forms::ElectroBridge() {
  return {.skill = SkillType::ELECTROBRIDGE, .object = {.again = &kRing, .sparks = "HitLightning"}};
}

ElectroBridgeActivationSystem::ElectroBridgeActivationSystem(Contexts& contexts)
    : game(contexts.game),
      bridges(game.GetGroup(M::AllOf({M::InitialSkill, M::Cooldown, M::ElectroBridge}).NoneOf({M::Dead}))) {}

void ElectroBridgeActivationSystem::Execute() {
  const auto found = bridges.Single();
  if (!found) return;
  E& bridge = *found;
  if (!bridge.hasCount()) bridge.AddCount(1);
  // Degrees between the orbs, squared distance at which they align, seconds of life. Values that
  // are already there stay.
  if (!bridge.hasElectroBridgeParameters()) bridge.AddElectroBridgeParameters(45, 18, 5);
  const Kind kind = KindOf(bridge.count().value);
  const float cooldown = bridge.cooldown().value;
  if ((kind.isNova || kind.isRing) && !bridge.isTriggered() && CastClock::IsDue(bridge, cooldown - kLead) &&
      Targets::IsAnyNear()) {
    WindUp(bridge, kind);
  }
  if (!CastClock::IsDue(bridge, cooldown)) return;
  if (bridge.isTriggered() || Targets::IsAnyNear()) {
    Attack(bridge, kind);
  } else {
    // Due again in 0.3 seconds. That is less than the 0.7 of the wind-up, so a special attack
    // begins its swing in the first frame in which an enemy is near, even before the next try.
    bridge.ReplaceLastActiveTime(Now() - cooldown + kRetry);
  }
}

ElectroBridgeActivationSystem::Kind ElectroBridgeActivationSystem::KindOf(int attack) const {
  // Novas come every 4th attack and rings every 10th, or every 2nd and 5th with the whole set.
  // With both perks but without the set, attack 20 is both.
  const int part = game.hasHexSetBonus() && game.hexSetBonus().value >= kWholeSet ? 2 : 1;
  return {game.hasWeapon5_1() && attack % (kNovaEvery / part) == 0,
          game.hasWeapon5_3() && attack % (kRingEvery / part) == 0};
}

// The hero's movement ends just as the attack comes.
void ElectroBridgeActivationSystem::WindUp(E& bridge, Kind kind) const {
  bridge.isTriggered(true);
  const float left = bridge.lastActiveTime().value + bridge.cooldown().value - Now();
  // The swing must fit into the time left: with 0.35 seconds it plays at 0.7 / 0.35 = 2 times the
  // usual speed. If no time is left the usual speed is taken, which also avoids a division by
  // zero.
  CastingSystem::Swing(kind.isNova ? "specialAttack1" : "specialAttack2", left > 0 ? kLead / left : 1);
}

// A special attack comes even if all enemies near the hero have gone meanwhile.
void ElectroBridgeActivationSystem::Attack(E& bridge, Kind kind) const {
  // Skipping the whole cooldown brings a repeated attack after 0.1 seconds. It counts as the next
  // attack, so it may be of another kind.
  CastClock::RestartOrRepeat(bridge, bridge.cooldown().value, bridge.cooldown().value);
  bridge.ReplaceCount(bridge.count().value + 1);
  bridge.isTriggered(false);
  if (kind.isNova) SendNova(bridge);
  // A ring takes the place of the pairs, while a nova comes on top of them.
  if (kind.isRing) return SendRing(bridge);
  const E* enemy = Targets::ChooseNear(AttackStrategy::CLOSEST);
  if (!enemy) return;
  SendPairs(bridge, *enemy);
  if (!kind.isNova) CastingSystem::Swing();
  SfxManager::PlayOnWeapon(WeaponType::ELECTROBRIDGE, OnWhen::DEFAULT);
}

float ElectroBridgeActivationSystem::Enlargement() const {
  return game.isOverchargedBuff() && game.hasWeapon5_2() ? 1.2f : 1;
}

void ElectroBridgeActivationSystem::SendNova(E& bridge) const {
  const float radius = bridge.initialRadius().value, hero = game.playerEntity()->extraRadius().value;
  // Size 1, an initial radius of 4 and an extra radius of 1 for the hero give 2 + 1 / 4 = 2.25.
  // With an initial radius of 0 the hero's part is left out.
  const SpellObject nova{.damage = 0.5f,
                         .size = Fixed(2 * bridge.size().value * Enlargement() + (radius > 0 ? hero / radius : 0)),
                         .speed = kNone,
                         .pierceCount = Fixed(100),
                         .duration = Fixed(0.1f),
                         .look = "ElectroBridge_Nova",
                         .bodyNumber = 3,
                         .leaves = {.seconds = 1.5f}};
  Spell(bridge).Put(nova, Targets::WeaponPlace()).isElectroBridgeExplosion(true);
  SfxManager::PlayOnWeapon(WeaponType::ELECTROBRIDGE, OnWhen::SPECIAL1);
}

void ElectroBridgeActivationSystem::SendRing(E& bridge) const {
  // Done once before the six pairs, not for each of them: an enemy hit by the last ring can be hit
  // again, but not by several pairs of the new one.
  ForgetHits(bridge);
  for (int i = 0; i < kPairsOfRing; i++) {
    SendPair(bridge, engine::RotateAround({0, 1, 0}, Vec3(0), static_cast<float>(i) * 360 / kPairsOfRing), true);
  }
  SfxManager::PlayOnWeapon(WeaponType::ELECTROBRIDGE, OnWhen::SPECIAL2);
}

void ElectroBridgeActivationSystem::SendPairs(E& bridge, const E& enemy) const {
  const Vec2 way = engine::Normalized(Vec2(enemy.position().value - Targets::WeaponPlace()));
  for (int i = Spell(bridge).Count(); i > 0; i--) SendPair(bridge, Vec3(way, 0), false);
}

void ElectroBridgeActivationSystem::SendPair(E& bridge, Vec3 way, bool isOfRing) const {
  const Spell spell(bridge);
  const SpellObject orb{.kind = SkillType::ELECTROBRIDGE,
                        .size = Times(Enlargement()),
                        .speed = Times(isOfRing ? 1.5f : 1),
                        .pierceCount = Fixed(100),
                        .look = "ElectroBridge_Projectile",
                        .again = isOfRing ? &kRing : &kPair},
      lightning{.kind = SkillType::ELECTROBRIDGE,
                .size = Times(Enlargement()),
                .speed = kNone,
                .look = "ElectroBridge_Line",
                .bodyNumber = 2,
                .again = isOfRing ? &kRing : &kPair,
                .move = Lead,
                .onEnd = EndOrbs};
  const ElectroBridgeParametersComponent& limits = bridge.electroBridgeParameters();
  const Vec3 place = Targets::WeaponPlace();
  E &right = spell.Put(orb, place), &left = spell.Put(orb, place), &line = spell.Put(lightning, place);
  // The orbs of a ring fly apart for ever: one pair ends where the next begins.
  const float turn = (isOfRing ? 360.0f / kPairsOfRing : limits.angleBetween) / 2;
  right.isRight(true);
  right.AddDirection(engine::RotateAround(way, Vec3(0), turn));
  left.isLeft(true);
  left.AddDirection(engine::RotateAround(way, Vec3(0), -turn));
  left.ReplaceLinkedEntity(right.id().value);
  for (E* each : {&right, &left}) {
    each->isPermanent(true);
    each->AddInitialDirection(way);
  }
  line.isBridge(true);
  line.AddRotation(way);  // the lightning lies across its way
  line.ReplaceLinkedEntity(left.id().value);
  // The lightning gets its own copy of the limits, so `Lead` doesn't need the weapon's entity.
  line.AddElectroBridgeParameters(limits.angleBetween, limits.maxDistanceBetween, limits.lifeTimeSeconds);
  for (E* each : {&right, &left, &line}) each->isAOE(isOfRing);
}
