/*
 * Gives some enemies an aura or circling orbs, moves these along and removes them when the enemy
 * dies. The base classes hold what the three kinds share: a reaction to the enemy's appearance
 * that calls Make, a follower that runs over a group, and a reaction to the enemy's end.
 * Companions find their enemy by the Id in their LinkedEntity, so an enemy needs its Id before
 * Make runs. MELEE3 alone also links the enemy back to its aura.
 */
#include "run/enemies/Companions.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "player/config/GameSettings.h"

using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kOrbSize = 1.5f;
// 3.5 times 1.5 puts it 5.25 units above the enemy. The other orbs are turned from here, so this
// is the radius of the circle too.
constexpr Vec3 kFirstOrb = Vec3(0, 3.5f * kOrbSize, 0);  // the first orb's place, from the enemy's middle
// An orb with speed 5 turns 90 degrees a second and needs 4 seconds for a circle.
constexpr float kOrbTurn = 18;  // degrees a second that an orb circles, for each point of its speed

// `body` is a pointer to a member, so that callers name a field of the asset references and the
// lookup stays here. The position is the enemy's middle; orbs replace it afterwards.
GameEntity& MakeCompanion(const GameEntity& enemy, const char* look, engine::AssetRef IngameAssetRefs::* body) {
  GameEntity& e = *Contexts::sharedInstance().game.CreateEntity();
  e.isProjectile(true);
  e.isPermanent(true);
  e.AddLinkedEntity(enemy.id().value);
  e.AddPosition(enemy.position().value);
  e.AddPrefab(look);
  e.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.*body);
  return e;
}

// Marks the whole group, whichever enemy its members are linked to.
void EndAll(const ecs::GroupOf<GameEntity>& companions) {
  for (GameEntity* each : companions.All()) each->gettingDestroyed(true);
}

}  // namespace

CompanionSystem::CompanionSystem(Contexts& contexts, ecs::Component<GameEntity> owner)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({owner}).NoneOf({M::Destroyed}))) {}

void CompanionSystem::React(const std::vector<GameEntity*>& enemies) {
  for (GameEntity* enemy : enemies) Make(*enemy);
}

AuraFollowSystem::AuraFollowSystem(Contexts& contexts, ecs::Component<GameEntity> aura)
    : game(contexts.game),
      auras(game.GetGroup(M::AllOf({M::Rigidbody, aura, M::LinkedEntity}).NoneOf({M::Destroyed}))) {}

void AuraFollowSystem::Execute() {
  for (GameEntity* aura : auras.All()) {
    // The enemy may be gone while its aura is still there; the aura then stays where it is.
    if (const auto enemy = GetEntityWithId(game, aura->linkedEntity().id)) {
      aura->rigidbody().value->MovePosition(Vec2(enemy->position().value));
    }
  }
}

CompanionEndSystem::CompanionEndSystem(Contexts& contexts, ecs::Component<GameEntity> owner)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({owner, M::Destroyed}))) {}

// ---- MELEE2

Melee2System::Melee2System(Contexts& contexts) : CompanionSystem(contexts, M::Melee2) {}
void Melee2System::Make(GameEntity& enemy) {
  MakeCompanion(enemy, "EnemyBuffAura", &IngameAssetRefs::enemyBuffAuraPhysicsObjectRef).isEnemyBuffAura(true);
}

Melee2AuraSystem::Melee2AuraSystem(Contexts& contexts) : AuraFollowSystem(contexts, M::EnemyBuffAura) {}

Melee2DestroyedSystem::Melee2DestroyedSystem(Contexts& contexts)
    : CompanionEndSystem(contexts, M::Melee2),
      auras(contexts.game.GetGroup(M::AllOf({M::Projectile, M::EnemyBuffAura}))) {}
void Melee2DestroyedSystem::React(const std::vector<GameEntity*>&) { EndAll(auras); }

// ---- MELEE3

Melee3System::Melee3System(Contexts& contexts) : CompanionSystem(contexts, M::Melee3) {}
void Melee3System::Make(GameEntity& enemy) {
  GameEntity& aura = MakeCompanion(enemy, "EnemyAura", &IngameAssetRefs::enemyAuraPhysicsObjectRef);
  aura.isEnemyAura(true);
  aura.AddDamage(enemy.damage().value);
  // The aura needs an Id of its own for the link back from the enemy, which Melee3DestroyedSystem
  // follows. That is why only the dead enemy's aura goes, while MELEE2 and MELEE4 end whole
  // groups.
  aura.AddId(aura.creationIndex());
  enemy.ReplaceLinkedEntity(aura.id().value);
}

Melee3AuraSystem::Melee3AuraSystem(Contexts& contexts) : AuraFollowSystem(contexts, M::EnemyAura) {}

Melee3DestroyedSystem::Melee3DestroyedSystem(Contexts& contexts)
    : CompanionEndSystem(contexts, M::Melee3), game(contexts.game) {}
void Melee3DestroyedSystem::React(const std::vector<GameEntity*>& enemies) {
  for (const GameEntity* enemy : enemies) {
    if (const auto aura = GetEntityWithId(game, enemy->linkedEntity().id)) aura->gettingDestroyed(true);
  }
}

// ---- MELEE4

Melee4System::Melee4System(Contexts& contexts) : CompanionSystem(contexts, M::Melee4) {}
void Melee4System::Make(GameEntity& enemy) {
  // The number is a float, so the angle isn't cut to whole degrees: 4 orbs stand at 0, 90, 180 and
  // 270 degrees. A fraction counts as one more orb: 2.5 gives three, at 0, 144 and 288. With 0 the
  // loop doesn't run, and nothing is divided by it.
  const float number = enemy.projectileCount().value;
  for (int i = 0; static_cast<float>(i) < number; i++) {
    GameEntity& orb = MakeCompanion(enemy, "EnemyOrbs", &IngameAssetRefs::enemyOrbsPhysicsObjectRef);
    const Vec3 offset = engine::RotateAround(kFirstOrb, Vec3(0), 360 / number * static_cast<float>(i));
    orb.isEnemyOrbs(true);
    orb.AddSize(kOrbSize);
    orb.ReplacePosition(enemy.position().value + offset);
    orb.AddDistanceToPlayer(offset);  // for an orb this is the way from its enemy
    // Speed and damage are copied now; this loop's orbs don't follow later changes of the enemy's
    // values.
    orb.AddSpeed(enemy.enemyProjectileSpeed().value);
    orb.AddDamage(enemy.damage().value);
  }
}

Melee4OrbsSystem::Melee4OrbsSystem(Contexts& contexts)
    : game(contexts.game),
      orbs(game.GetGroup(
          M::AllOf({M::Projectile, M::EnemyOrbs, M::View, M::LinkedEntity, M::PhysicsGO}).NoneOf({M::Destroyed}))) {}

void Melee4OrbsSystem::Execute() {
  for (GameEntity* orb : orbs.All()) {
    const auto enemy = GetEntityWithId(game, orb->linkedEntity().id);
    // Without an enemy, or before it has a body, the orb neither turns nor moves in this frame.
    if (!enemy || !enemy->hasRigidbody()) continue;
    const float turn = engine::Time::Delta() * kOrbTurn * orb->speed().value;
    // Turns the stored offset a little further and saves it for the next frame. The place is then
    // worked out afresh from the enemy's body, so an orb keeps its distance however the enemy
    // moves. With speed 5 and a frame of 0.02 seconds the turn is 1.8 degrees.
    const Vec3 offset = engine::RotateAround(orb->distanceToPlayer().value, Vec3(0), turn);
    orb->ReplaceDistanceToPlayer(offset);
    orb->physicsGO().gameObject->SetPosition(Vec3(enemy->rigidbody().value->Position(), 0) + offset);
  }
}

Melee4DestroyedSystem::Melee4DestroyedSystem(Contexts& contexts)
    : CompanionEndSystem(contexts, M::Melee4), orbs(contexts.game.GetGroup(M::AllOf({M::Projectile, M::EnemyOrbs}))) {}
void Melee4DestroyedSystem::React(const std::vector<GameEntity*>&) { EndAll(orbs); }
