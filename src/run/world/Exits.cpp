#include "run/world/Exits.h"

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "ecs/Contexts.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Tweens.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Timelines.h"
#include "engine/world/Animator.h"
#include "engine/world/Camera.h"
#include "engine/world/Particles.h"
#include "player/config/GameSettings.h"
#include "run/world/ColorSystems.h"
#include "run/world/Effects.h"
#include "run/world/PoolManager.h"
#include "run/world/PowerUp.h"
#include "run/world/VisualReferences.h"

using engine::AssetRef;
using engine::Ease;
using engine::Ref;
using engine::SceneObject;
using engine::Tweens;
using engine::Vec3;

namespace {

using E = GameEntity;

// A bomb whose boss has died never explodes, and nobody should run from it.
bool HasExploded(const E& bomb) { return !bomb.hasCollider() || bomb.collider().value->IsEnabled(); }

// How attacks of enemies leave the screen if they have no `Leaves`: the first entry that fits. Others vanish at once.
const struct {
  bool (*fits)(const E& e);
  LeavesComponent leaves;
} kOfEnemies[] = {
    {[](const E& e) { return e.isEnemySplittingProjectiles() || e.isEnemyMovingZones(); },
     {.how = Exit::ShrinkAndMove, .seconds = 0.5f, .way = 3, .isThrownAway = true}},
    {[](const E& e) { return e.isBossSkill() && e.isRanged() && e.hasDuration(); },
     {.how = Exit::Shrink, .seconds = 0.15f, .isThrownAway = true}},
    {[](const E& e) { return e.isEnemyBombs() && !HasExploded(e); },
     {.how = Exit::Shrink, .seconds = 0.15f, .isThrownAway = true}},
    {[](const E& e) { return e.isEnemyBombs(); }, {.seconds = 1.5f, .isThrownAway = true}},
    {[](const E& e) { return e.isBossCage(); }, {.how = Exit::Timeline, .seconds = 0.6f}},
    {[](const E& e) { return e.isEnemyPoisonZone(); }, {.how = Exit::StopParticles, .seconds = 5}},
};

LeavesComponent HowItLeaves(const E& e) {
  if (e.hasLeaves()) return e.leaves();
  for (const auto& each : kOfEnemies) {
    if (each.fits(e)) return each.leaves;
  }
  return {};
}

void GiveBack(SceneObject* view, SceneObject* visual, bool isPooled) {
  if (visual) (*PoolManager::instance)->DestroyObject(visual, !isPooled);
  view->Destroy();
}

void Play(const LeavesComponent& exit, const E& e, SceneObject* view, SceneObject* visual) {
  switch (exit.how) {
    case Exit::ShrinkAndMove:
      Tweens::Scale(view, 0, exit.seconds);
      Tweens::Move(view, view->Position() + (e.hasDirection() ? e.direction().value : Vec3(0)) * exit.way,
                   exit.seconds);
      break;
    case Exit::Shrink:
      Tweens::Scale(view, 0, exit.seconds).Eased(Ease::InOutCubic);
      break;
    case Exit::ShrinkVisual:
      Tweens::Scale(visual, 0, exit.seconds);
      break;
    case Exit::StopParticles:
      if (!e.hasVisualReferences()) break;
      for (const Ref<engine::ParticleSystem>& each : e.visualReferences().value->particleSystems) each->Stop();
      break;
    case Exit::Timeline:
      if (auto* own = visual->Get<engine::Timelines>()) own->Play("end");
      break;
    case Exit::Stay:
      break;
  }
}

bool IsTaken(const E& e) { return e.gettingPulled() && (e.isPowerup() || e.isEventMap() || e.hasKey()); }

void EndThing(const E& e, SceneObject* view, SceneObject* visual) {
  if (auto* taken = visual && IsTaken(e) ? visual->Get<PowerUp>() : nullptr) taken->Pickup();
  const LeavesComponent exit = HowItLeaves(e);
  if (exit.seconds > 0) {
    Play(exit, e, view, visual);
    Tweens::Delay(view, exit.seconds, [view, visual = Ref(visual), isPooled = !exit.isThrownAway] {
      GiveBack(view, visual, isPooled);
    }).Unscaled(exit.isUnscaled);
    return;
  }
  if (!visual) engine::Log::Error("Visual could not be loaded yet!");
  GiveBack(view, visual, !e.isBossSkill());
}

// Only the end of a strong enemy has a sound.
void Burst(const AssetRef& effect, Vec3 place) {
  Effects::Show(effect, place);
  SfxManager::Play2D(SoundEvent::gp_enemy_burst);
}

// The boss staggers to where the player can see it, falls and bursts.
void EndBoss(const E& e, SceneObject* view, SceneObject* visual) {
  if (e.hasAnimator()) e.animator().value->SetTrigger("Die");
  SfxManager::Play2D(SoundEvent::gp_boss_death);
  const Vec3 place = Exits::PlaceOfBoss(view->Position());
  Tweens::Move(view, place, 0.5f).Eased(Ease::OutCubic);
  Effects::ShowNamed("BossDeath", place);
  const auto end = [view, visual = Ref(visual)] {
    if (engine::Camera::Main()) engine::Camera::Main()->Shake(0.4f, 1);
    Burst(SaveLoadManager::Refs().deathEffectRef, view->Position());
    GiveBack(view, visual, true);
  };
  Tweens::Scale(view, 0, 0.5f).Delayed(1.5f).Eased(Ease::InBack).OnComplete({view, end});
}

// The enemy spins away from the hero, white all over, and bursts.
void EndEnemy(E& e, SceneObject* view, SceneObject* visual) {
  if (e.hasRenderer() && e.hasMaterialPropertyBlock()) ShowHitEffect(e, 1);
  if (e.hasAnimator()) e.animator().value->SetTrigger("Die");
  if (SceneObject* mark = e.hasVisualReferences() ? e.visualReferences().value->mark.Get() : nullptr) {
    Tweens::Scale(mark, 0, 0.15f);  // nobody needs the warning mark any more
  }
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  const Vec3 fromHero = hero ? view->Position() - hero->position().value : Vec3(0);
  const Vec3 way = engine::Normalized(fromHero) * engine::Random::Range(1.0f, 2.0f);
  const engine::Tween scaling = e.hasScaleTween() ? e.scaleTween().value : engine::Tween();
  const bool isSeen = !e.isOutOfSight(), isElite = e.isElite();
  Tweens::Move(view, view->Position() + way, 5)
      .WithSpeed()
      .Eased(Ease::OutSine)
      .OnComplete({view, [view, visual = Ref(visual), scaling, isSeen, isElite] {
                     scaling.Kill();
                     const GameSettings& refs = SaveLoadManager::Refs();
                     if (isSeen && isElite) {
                       Burst(refs.eliteDeathEffectRef, view->Position());
                     } else if (isSeen) {
                       Effects::Show(refs.deathEffectRef, view->Position());
                     }
                     GiveBack(view, visual, true);
                   }});
}

}  // namespace

void Exits::Begin(GameEntity& entity) {
  SceneObject* view = entity.view().gameObject;
  SceneObject* visual = entity.hasVisual() ? entity.visual().gameObject.Get() : nullptr;
  if (entity.isInstant()) return GiveBack(view, visual, !entity.isBossSkill());
  if (!entity.isEnemy()) return EndThing(entity, view, visual);
  if (entity.isBoss()) return EndBoss(entity, view, visual);
  EndEnemy(entity, view, visual);
}

Vec3 Exits::PlaceOfBoss(Vec3 place) {
  constexpr engine::Vec2 kLow{0.2f, 0.24f}, kHigh{0.8f, 0.76f};  // parts of the screen: room for buttons and bars
  const engine::Camera* camera = engine::Camera::Main();
  if (!camera) return place;
  const float depth = place.z - camera->Object().Position().z;
  const Vec3 low = camera->ViewportToWorld(kLow, depth), high = camera->ViewportToWorld(kHigh, depth);
  return {std::clamp(place.x, low.x, high.x), std::clamp(place.y, low.y, high.y), place.z};
}
