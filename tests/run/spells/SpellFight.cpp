#include "run/spells/SpellFight.h"

#include <algorithm>
#include <cmath>

#include "engine/App.h"
#include "engine/content/Assets.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SpellTrial.h"
#include "run/state/EnemyDataSO.h"
#include "run/world/EnemyTargeter.h"

using engine::Pointer;
using engine::Vec2;
using enum SkillType;

namespace {

GameContext& Game() { return Contexts::sharedInstance().game; }

// He walks for a second, stands for half a second, and turns.
Vec2 Wander(float time) {
  const float turn = 1.9f * std::floor(time / 1.5f);
  return std::fmod(time, 1.5f) < 1 ? Vec2(std::cos(turn), std::sin(turn)) : Vec2(0);
}

// Whether the spell, or one of its sources, flies where the hero looks.
bool IsAimed(SkillType spell) {
  constexpr SkillType kAimed[] = {ARCANEBLAST, ARCANEBEAM, CONEOFCOLD, FIREBREATH, SWORD};
  if (!EntityUtils::IsEvolved(spell)) return std::ranges::count(kAimed, spell) > 0;
  return IsAimed(AllSkills::SourceOf(spell, 0)) || IsAimed(AllSkills::SourceOf(spell, 1));
}

}  // namespace

double SpellFight::DamagePerSecond(const std::vector<GameEntity*>& spells, float seconds) const {
  engine::App::Step(frame);  // waits until they have begun
  if (foes == Foes::Boss) CallBoss();
  const bool aims = std::ranges::any_of(
      spells, [](const GameEntity* each) { return IsAimed(EntityUtils::GetSkillTypeFromEntity(*each)); });
  Touch(Pointer::Change::Press);
  for (float time = 0; time < seconds; time += frame) Step(time, aims);
  Touch(Pointer::Change::Release);
  double damage = 0;
  for (const GameEntity* each : spells) {
    damage += GetEntityWithId(Contexts::sharedInstance().gameState, each->dpsMeterId().value)->damage().value;
  }
  return damage / static_cast<double>(seconds);
}

void SpellFight::Touch(Pointer::Change change, Vec2 way) const {
  constexpr Vec2 kThumb{400, 500};
  constexpr float kPush = 80;  // pixels
  Pointer::Feed({change, 0, kThumb + kPush * way});
  engine::App::Step(frame);
}

void SpellFight::CallBoss() {
  Contexts::sharedInstance().gameState.waveEntity()->isFirstMilestone(true);
  GameEntity& boss = *Game().CreateEntity();
  boss.AddEnemyData(engine::Assets::Load<EnemyDataSO>("enemies/kinds/boss-moai")->GetData());
  boss.AddHealthMultiplier(1e6);
  boss.AddDamageMultiplier(0);
}

// For spells that fly where the hero looks he turns to the closest enemy instead of standing.
void SpellFight::Step(float time, bool aims) const {
  GameEntity& hero = *Game().playerEntity();
  hero.ReplaceHealth(hero.maxHealth().value);
  hero.ReplaceLevel(0);
  if (foes != Foes::Boss) SpellTrial::KeepCrowd(level, foes == Foes::Horde, foes == Foes::Tough ? 10 : 1);
  Vec2 way = Wander(time);
  const GameEntity* enemy = aims ? EnemyTargeter::ClosestEnemy() : nullptr;
  if (way == Vec2(0) && enemy) way = engine::Normalized(Vec2(enemy->position().value - hero.position().value));
  Touch(Pointer::Change::Move, way);
}
