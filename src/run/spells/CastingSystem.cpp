/*
 * Runs one spell from its form: each frame it updates the loops, then lets a caster cast when its
 * clock or level, the form's condition and the number of objects allow it. `Cast` begins the new
 * period first, then makes the objects, hands them to `onCast` and chooses the sound. Groups count
 * what is still in flight, which decides for forms that wait for their objects. Between frames the
 * system remembers `lastLevel` and its loops, while the time of the last cast lies on the caster.
 */
#include "run/spells/CastingSystem.h"

#include <array>
#include <cmath>

#include "base/sounds/SfxManager.h"
#include "engine/core/Error.h"
#include "engine/core/Guard.h"
#include "engine/core/Static.h"
#include "engine/world/Animator.h"
#include "player/skills/EntityUtils.h"
#include "run/combat/ProjectileHits.h"
#include "run/spells/AllSkills.h"
#include "run/spells/CastClock.h"
#include "run/world/SoundSystems.h"

using M = GameMatcher;

namespace {

// A basic skill that has been fused gets `Evolved` and so leaves its group: it stops casting
// without being told. Fused spells are told apart by `EvolveSkill`.
M::Of CastersOf(SkillType skill) {
  M::Of flag = *EntityUtils::SkillTypeToGameMatcher(skill);
  if (EntityUtils::IsEvolved(skill)) return flag.AllOf({M::Evolved, M::EvolveSkill}).NoneOf({M::Dead});
  return flag.AllOf({M::Cooldown}).AnyOf({M::Skill, M::InitialSkill}).NoneOf({M::Evolved, M::Dead});
}

// Objects of a basic kind that come from the basic spell itself: an evolved spell moves its own ones.
M::Of BasicObjectsOf(SkillType kind) {
  M::Of objects = EntityUtils::SkillTypeToGameMatcher(kind)->AllOf({M::Projectile});
  for (int i = 0; i < static_cast<int>(SkillType::count); i++) {
    const auto type = static_cast<SkillType>(i);
    if (EntityUtils::IsEvolved(type)) objects.NoneOf({*EntityUtils::SkillTypeToGameMatcher(type)});
  }
  return objects;
}

M::Of ObjectsOf(SkillType skill, SkillType kind) {
  if (!EntityUtils::IsEvolved(skill)) return BasicObjectsOf(kind);
  return EntityUtils::SkillTypeToGameMatcher(skill)->AllOf(
      {M::Projectile, M::Of(*EntityUtils::SkillTypeToGameMatcher(kind))});
}

// An object without a kind takes that of the spell itself, or for a fused spell that of the chosen
// source. `kind` refers into `form`, so the assignment changes the returned form.
CastingSystem::Form Completed(CastingSystem::Form form) {
  SkillType& kind = form.object.kind;
  if (kind == SkillType::count) {
    kind = EntityUtils::IsEvolved(form.skill) ? AllSkills::SourceOf(form.skill, form.object.source) : form.skill;
  }
  if (kind == SkillType::count) {
    throw engine::Error(engine::EnumName(form.skill) + " has no sources: its object must name a kind, like FIREBALL");
  }
  return form;
}

// How many spells play each loop: objects of fused spells may still burn when the new spell begins the same loop.
engine::Static<std::array<int, static_cast<size_t>(SkillType::count)>> heard;

int LevelOf(const GameEntity& caster) { return caster.hasLevel() ? caster.level().value + 1 : 1; }

}  // namespace

// `form` must be declared before the groups: members are initialised in order of declaration, and
// the matchers read the completed kind.
CastingSystem::CastingSystem(Contexts& contexts, Form incomplete)
    : contexts(contexts),
      form(Completed(std::move(incomplete))),
      casters(contexts.game.GetGroup(CastersOf(form.skill))),
      sent(contexts.game.GetGroup(ObjectsOf(form.skill, form.object.kind).NoneOf({M::Destroyed}))),
      before(contexts.game.GetGroup(BasicObjectsOf(form.object.kind))) {
  for (const SkillType like : {form.heard == Heard::Humming ? form.object.kind : SkillType::count, form.hums}) {
    if (like == SkillType::count) continue;
    hums.push_back({like, contexts.game.GetGroup(ObjectsOf(form.skill, like).AllOf({M::View}).NoneOf({M::Destroyed}))});
  }
}

void CastingSystem::Execute() {
  for (Hum& each : hums) each.Hear(each.objects.Count() > 0 && MayHum());
  for (GameEntity* caster : casters.All()) {
    const Spell spell(*caster);
    if (form.casts == Casts::OneByOne && !form.object.hasBody) EndChannels(spell);
    if (IsDue(spell) && (!form.when || form.when()) && HasObjects(spell)) Cast(spell);
  }
}

void CastingSystem::TearDown() {
  // Gives back this system's share in `heard`, so a loop that no other spell plays stops.
  for (Hum& each : hums) each.Hear(false);
}

void CastingSystem::Hum::Hear(bool now) {
  // Only a change counts, so a loop adds at most 1 here. When two spells share a loop the count
  // goes 1, 2, 1, 0: the sound starts at the first 1 and stops at 0.
  if (std::exchange(isHeard, now) == now) return;
  int& count = (*heard)[static_cast<size_t>(like)];
  count += now ? 1 : -1;
  if (count == (now ? 1 : 0)) SfxManager::ToggleSkillLoop(like, now);
}

// Ends the channels of the last level: in a crowd they would last for minutes, as weak as before, with a closed meter.
void CastingSystem::EndChannels(const Spell& spell) {
  const int level = LevelOf(spell.Caster());
  if (std::exchange(lastLevel, level) == level) return;
  for (GameEntity* channel : sent.All()) channel->gettingDestroyed(true);
}

bool CastingSystem::IsDue(const Spell& spell) const {
  // The clock plays no part here. `lastLevel` is 0 at first and levels count from 1, so the first
  // cast is due at once. For these forms it changes only in `BeginPeriod`, so a cast held back by
  // `when` is tried again in the next frame.
  if (form.casts == Casts::OnceALevel) return lastLevel != LevelOf(spell.Caster());
  if (form.casts == Casts::OnceGone && sent.Count() > 0) return false;
  // With a count of 3 and two objects alive one more may come, once the period since the last one
  // is over.
  if (form.casts == Casts::OneByOne && sent.Count() >= CountOf(spell)) return false;
  return CastClock::IsDue(spell.Caster(), PeriodOf(spell));
}

// A spell that sends one object to each enemy in sight waits until there is an enemy.
bool CastingSystem::HasObjects(const Spell& spell) const { return !form.count || CountOf(spell) > 0; }

int CastingSystem::CountOf(const Spell& spell) const {
  return form.count ? form.count(spell.Source(form.object.source)) : spell.Count(form.object.source);
}

float CastingSystem::PeriodOf(const Spell& spell) const {
  return form.period ? form.period(spell) : spell.Source(form.object.source).cooldown().value;
}

void CastingSystem::Cast(const Spell& spell) {
  // The period begins before anything is made, so a cast whose `onCast` fails isn't tried again in
  // every frame.
  BeginPeriod(spell);
  if (form.forgetsHits) {
    for (const int i : {0, 1}) ForgetHits(spell.Source(i));
  }
  const int count = form.casts == Casts::OneByOne ? 1 : CountOf(spell);
  // Objects that replace others must appear in this very frame: they are made as if they had been due a moment ago.
  const float now = contexts.gameState.time().value,
              first = form.casts == Casts::OnceALevel ? std::nextafter(now, -1.0f) : now;
  objects.clear();
  for (int i = 0; i < count; i++) {
    objects.push_back(&spell.Create(form.object, first + form.stagger * static_cast<float>(i)));
  }
  bool isMade = false;
  engine::Guarded(*this, "onCast", [&] {
    if (form.onCast) form.onCast(spell, objects);
    isMade = true;
  });
  if (!isMade) {
    // A failed `onCast` may have left objects half prepared, so none of this cast is kept.
    for (GameEntity* object : objects) object->gettingDestroyed(true);
  } else if (count > 0) {
    Sound();
  }
}

void CastingSystem::BeginPeriod(const Spell& spell) {
  if (form.casts == Casts::OnceALevel) {
    lastLevel = LevelOf(spell.Caster());
    for (GameEntity* object : before.All()) object->gettingDestroyed(true);
    return;
  }
  const float period = PeriodOf(spell);
  if (!form.canRepeat) return CastClock::Restart(spell.Caster(), period);
  // A repeat comes after the period, minus the skipped time, plus 0.1 seconds. With a period of 5
  // and a cooldown of 3 that is 2.1 seconds, and without `repeatsByCooldown` 0.1.
  CastClock::RestartOrRepeat(spell.Caster(), period,
                             form.repeatsByCooldown ? spell.Source(0).cooldown().value : period);
}

void CastingSystem::Swing(std::string_view movement, float speed) {
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  if (!hero->hasAnimator()) return;
  hero->animator().value->SetFloat("attackSpeed", speed);
  hero->animator().value->SetTrigger(movement);
}

void CastingSystem::Sound() const {
  if (form.heard == Heard::Humming || form.heard == Heard::Never) return;
  if (form.heard == Heard::Everywhere) return SfxManager::PlayOnSkill(form.object.kind, OnWhen::CAST);
  for (GameEntity* object : objects) {  // the sound plays when the object's look appears
    object->AddSkillCastSound(form.object.kind);
    if (form.heard == Heard::Once) return;
  }
}
