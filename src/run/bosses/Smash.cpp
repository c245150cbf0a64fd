/*
 * Plays a boss's leap as timed steps on the skill entity. The activation system takes the boss out
 * of play, starts its rise and puts a mark where it will land. Once that mark has loaded, the
 * update system goes through rising, hanging and falling, fills the mark meanwhile and reads the
 * landing place from it. The landing brings the boss back into play, then throws a ring of shots
 * or, after an entrance, ends the skill entity.
 */
#include "run/bosses/Smash.h"

#include "base/save/SaveLoadManager.h"
#include "engine/content/Assets.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "player/config/GameSettings.h"
#include "player/skills/Buffs.h"
#include "run/enemies/Steps.h"
#include "run/state/EnemyDataSO.h"
#include "run/world/Walls.h"
#include "run/world/Warnings.h"

using engine::SceneObject;
using engine::Tweens;
using engine::Vec3;
using M = GameMatcher;

namespace {

enum Step { kRising, kHanging, kFalling };
constexpr float kRise = 0.3f, kHangAtEntrance = 2.7f;  // seconds that the boss rises, and hangs in the air
// The fall is taken out of the hang time, not added to it, so a leap lasts kRise plus hang: 3
// seconds at an entrance.
constexpr float kFall = 0.2f;                          // the last seconds in the air, in which the boss falls
constexpr float kHeight = -50;                         // behind the camera, out of sight
constexpr Vec3 kFromHero(0, 7, 0);                     // where a boss enters without a cage, from the hero
constexpr float kRoom = 4;                             // between the boss's middle and the wall of a corridor

// Where a boss enters: above the hero or, where the wall of a corridor is in the way, below him.
Vec3 FindEntrance(GameContext& game) {
  // Only a change of y rejects the place above; a push sideways is accepted. With the hero at y 0
  // the boss enters at 7, or near -7 if the wall changed that 7.
  const Vec3 hero = game.playerEntity()->position().value, above = hero + kFromHero;
  const Vec3 place = WallUtils::MoveInside(game, above, kRoom);
  return place.y == above.y ? place : WallUtils::MoveInside(game, hero - kFromHero, kRoom);
}

void PlaceBody(GameEntity& boss, Vec3 place) { boss.rigidbody().value->Object().SetPosition(place); }

// Body and view are separate objects and both must jump to the mark. The view keeps its own z, so
// the boss stays out of sight until it falls.
void HangAbove(GameEntity& boss, Vec3 place) {
  SceneObject& view = *boss.view().gameObject;
  PlaceBody(boss, place);
  view.SetPosition({place.x, place.y, view.Position().z});
  boss.ReplacePosition(view.Position());
}

}  // namespace

EnemySmashActivationSystem::EnemySmashActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemySkillSmash), game(contexts.game), state(contexts.gameState) {}

void EnemySmashActivationSystem::Start(GameEntity& smash, GameEntity& boss) {
  if (!smash.isSpawned()) BossSkills::Warn(BossSkills::ValuesOf(boss).smash);
  // Land must undo this block, the view block and the disabled collider, or the boss would stay
  // out of play after its leap.
  boss.isUntargetable(true);
  boss.isViewBlocked(true);
  if (boss.hasCollider()) boss.collider().value->SetEnabled(false);
  // Axis 2 is z. The rising step lasts equally long, so the jump sideways to the mark comes only
  // when this move has had its time.
  Tweens::MoveLocalAxis(boss.view().gameObject, 2, kHeight, kRise);
  Warnings::Show(smash, SaveLoadManager::Refs().smashTargetRef, ChoosePlace(smash));
}

// A position already on the skill entity wins. Otherwise a leap aims at the hero and an entrance
// at a place beside him; with a closed wall, either is brought inside it, within the largest spawn
// radius.
Vec3 EnemySmashActivationSystem::ChoosePlace(const GameEntity& smash) const {
  if (smash.hasPosition()) return smash.position().value;
  const Vec3 hero = game.playerEntity()->position().value;
  if (!game.isClosedWall()) return smash.isSpawned() ? FindEntrance(game) : hero;
  const Vec3 place = smash.isSpawned() ? hero + kFromHero : hero;
  return Wall::ReflectVectorInsideWall(game, place, state.spawnRadius().max);
}

EnemySmashUpdateSystem::EnemySmashUpdateSystem(Contexts& contexts)
    : BossSkillUpdate(contexts, M::EnemySkillSmash), game(contexts.game), state(contexts.gameState) {}

void EnemySmashUpdateSystem::Update(GameEntity& smash, GameEntity& boss) {
  if (!smash.hasSkillTargetObject()) return;  // the mark on the ground is still loading
  const float hang = smash.isSpawned() ? kHangAtEntrance : BossSkills::ValuesOf(boss).smash.hang;
  const float lasted = Steps::Lasted(smash);
  switch (smash.count().value) {
    case kRising:
      Warnings::Fill(smash, lasted / (kRise + hang));
      if (lasted <= kRise) return;
      HangAbove(boss, smash.skillTargetObject().value->Position());
      return Steps::Next(smash, kHanging);
    case kHanging:
      // Each step has its own clock, so the time of earlier steps is added to keep the mark
      // filling evenly. At an entrance this step runs from 0.3 / 3 = 0.1 to 2.8 / 3 = 0.93, and
      // the fall covers the rest up to 1.
      Warnings::Fill(smash, (kRise + lasted) / (kRise + hang));
      if (lasted <= hang - kFall) return;
      boss.visual().gameObject->SetActive(true);
      Tweens::MoveLocalAxis(boss.view().gameObject, 2, 0, kFall);
      return Steps::Next(smash, kFalling);
    case kFalling:
      Warnings::Fill(smash, (kRise + hang - kFall + lasted) / (kRise + hang));
      if (lasted > kFall) Land(smash, boss);
      return;
    default:
      return;
  }
}

void EnemySmashUpdateSystem::Land(GameEntity& smash, GameEntity& boss) const {
  const Vec3 place = smash.skillTargetObject().value->Position();
  PlaceBody(boss, place);
  boss.isUntargetable(false);
  boss.isViewBlocked(false);
  if (boss.hasCollider()) boss.collider().value->SetEnabled(true);
  boss.ReplacePosition(place);
  Warnings::Hide(smash);
  BossSkills::ShowImpact(place);
  // An entrance happens once, so its skill entity goes away. The entity of an ordinary leap stays,
  // without a start time.
  if (smash.isSpawned()) {
    smash.isSpawned(false);
    smash.gettingDestroyed(true);
    if (game.gameplayDebuff().value == GameplayDebuff::Sidekick) SendSidekick();
  } else {
    BossSkills::ThrowRing(boss, BossSkills::ValuesOf(boss).smash.ring);
  }
  smash.RemoveStartTime();
  boss.isReady(true);
}

// With this debuff one of the stage's elites comes with the boss.
void EnemySmashUpdateSystem::SendSidekick() const {
  // Without a valid second elite for the stage, or without a wave, the boss comes alone. The elite
  // takes its damage and health multipliers from the current wave.
  const engine::AssetRef& kind = state.stageData().value->elite2Ref;
  const auto wave = state.waveEntity();
  if (!kind.IsValid() || !wave) return;
  GameEntity& elite = *game.CreateEntity();
  elite.AddEnemyData(engine::Assets::Load<EnemyDataSO>(kind)->GetData());
  elite.AddDamageMultiplier(wave->damageMultiplier().value);
  elite.AddHealthMultiplier(wave->healthMultiplier().value);
  elite.isElite(true);
}

void EnemySmashUpdateSystem::BossIsGone(GameEntity& smash) { smash.gettingDestroyed(true); }
