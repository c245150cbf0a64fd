#include "run/combat/StateBonuses.h"

#include <algorithm>
#include <utility>

#include "engine/core/SceneObject.h"
#include "run/combat/HeroPerks.h"
#include "run/combat/Hits.h"
#include "run/combat/TimedBuffs.h"
#include "run/world/FloatingText.h"
#include "run/world/HeroController.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

using E = GameEntity;
using Perk = bool (GameContext::*)();

constexpr float kCheckPause = 0.1f, kOverchargePause = 10;  // seconds
// What changes again within so many seconds is no news: a crowd's size goes to and fro around `kMany` for minutes.
constexpr float kSituationNews = 20, kBuffNews = 1;
constexpr float kUnhurt = 5, kStanding = 3;
constexpr double kLowHealth = 0.4, kHighHealth = 0.8;
constexpr int kMany = 50;  // enemies that overwhelm the hero
constexpr float kBlast = 30;

// What the hero gains with a perk, or always if `perk` is null.
struct Bonus {
  Perk perk;
  void (*change)(E& hero, bool isGained);
};

// What decides whether a situation holds.
struct Moment {
  const E& hero;
  GameStateContext& state;
  int enemies;

  double Health() const { return hero.health().value / hero.maxHealth().value; }
  float Since(float time) const { return state.time().value - time; }
};

struct State {
  bool (*isOn)(Contexts& contexts);
  const char* label;
  std::vector<Bonus> bonuses;
  // Only situations have these. A hero without any of the perks above never gets into them.
  void (*set)(GameStateContext& state, bool isOn) = nullptr;
  bool (*holds)(const Moment& moment) = nullptr;
};

#define ON(context, flag) [](Contexts& contexts) { return contexts.context.flag(); }
#define SET(flag) [](GameStateContext& state, bool isOn) { state.flag(isOn); }
#define PLUS(Name, points) \
  [](E& hero, bool isGained) { hero.ReplaceBonus##Name(hero.bonus##Name().value + (isGained ? points : -points)); }
#define TIMES(Name, factor) \
  [](E& hero, bool isGained) { hero.ReplaceBonus##Name(hero.bonus##Name().value*(isGained ? factor : 1.0f / factor)); }

// An overcharged hero glows.
void ShowShadow(E& hero, bool isGained) {
  auto* looks = hero.hasView() ? hero.view().gameObject->GetInChildren<HeroController>(true) : nullptr;
  if (looks) looks->ToggleShadowEffect(isGained);
}

// Ordinary enemies are pushed away as the hero becomes overcharged.
void BlastAway(E& hero, bool isGained) {
  if (!isGained) return;
  static const M::Of kOrdinary =
      M::AllOf({M::Enemy, M::Position}).NoneOf({M::Boss, M::Elite, M::Swarm, M::Destroyed, M::Casting});
  for (E* enemy : Contexts::sharedInstance().game.GetGroup(kOrdinary).All()) {
    Hits::Push(*enemy, kBlast * Vec2(engine::Normalized(enemy->position().value - hero.position().value)));
  }
}

const State kStates[] = {
    {ON(gameState, isAvoidance),
     "ingame_floating_avoidance",
     {{&GameContext::hasAmulet4_1, PLUS(CritChance, 5)}},
     SET(isAvoidance),
     [](const Moment& moment) { return moment.Since(moment.state.lastDamaged().time) > kUnhurt; }},
    {ON(gameState, isStationary),
     "ingame_floating_stationary",
     {{&GameContext::hasAmulet2_1, TIMES(DamageMultiplier, 1.05f)},
      {&GameContext::hasArmor3_1, PLUS(DamageReduction, 10)},
      {&GameContext::hasArmor3_2, PLUS(Dodge, 15)}},
     SET(isStationary),
     [](const Moment& moment) { return moment.Since(moment.state.lastMoved().time) > kStanding; }},
    {ON(gameState, hasHighHp),
     "ingame_floating_highHp",
     {{&GameContext::hasAmulet1_1, PLUS(CooldownReduction, 5)}, {&GameContext::hasBoot3_1, TIMES(MovementSpeed, 1.1f)}},
     SET(hasHighHp),
     [](const Moment& moment) { return moment.Health() > kHighHealth; }},
    {ON(gameState, hasLowHp),
     "ingame_floating_lowHp",
     {{&GameContext::hasArmor1_1, PLUS(Dodge, 5)},
      {&GameContext::hasArmor1_2, PLUS(DamageReduction, 20)},
      {&GameContext::hasBoot2_1, TIMES(MovementSpeed, 1.1f)}},
     SET(hasLowHp),
     [](const Moment& moment) {  // a hero at 0 health is dying, not low on health
       return moment.Health() < kLowHealth && (moment.Health() > 0 || moment.state.hasLowHp());
     }},
    {ON(gameState, isOverwhelmed),
     "ingame_floating_overwhelmed",
     {{&GameContext::hasGlove1_1, PLUS(Dodge, 10)}, {&GameContext::hasGlove1_2, TIMES(DamageMultiplier, 1.1f)}},
     SET(isOverwhelmed),
     [](const Moment& moment) { return moment.enemies >= kMany; }},

    {ON(game, isDoubleDamageBuff), "ingame_floating_doubleDamage", {{nullptr, TIMES(DamageMultiplier, 2)}}},
    {ON(game, isDoubleXpBuff), "ingame_floating_doubleXP", {{nullptr, TIMES(XpMultiplier, 2)}}},
    {ON(game, isBerserkBuff), "ingame_floating_haste", {{nullptr, TIMES(MovementSpeed, 2)}}},
    {ON(game, isOverchargedBuff),
     "ingame_floating_overcharged",
     {{nullptr, &ShowShadow},
      {&GameContext::hasAmulet5_2, TIMES(DamageMultiplier, 1.25f)},
      {&GameContext::hasAmulet5_3, PLUS(HpRegen, 0.01f)},
      {&GameContext::hasArmor5_2, PLUS(DamageReduction, 25)},
      {&GameContext::hasGlove5_2, PLUS(CooldownReduction, 10)},
      {&GameContext::hasRing5_2, PLUS(CritChance, 25)},
      {&GameContext::hasBoot5_2, TIMES(MovementSpeed, 1.25f)},
      {&GameContext::hasBoot5_3, &BlastAway}}},
};

bool IsFor(GameContext& game, const Bonus& bonus) { return !bonus.perk || (game.*bonus.perk)(); }

// Returns whether anything changes for the hero.
bool Change(GameContext& game, const State& state, bool isGained) {
  bool isFelt = false;
  for (const Bonus& bonus : state.bonuses) {
    if (!IsFor(game, bonus)) continue;
    bonus.change(*game.playerEntity(), isGained);
    isFelt = true;
  }
  return isFelt;
}

}  // namespace

TimedChecksSystem::TimedChecksSystem(Contexts& contexts)
    : contexts(contexts),
      enemies(contexts.game.GetGroup(M::Enemy.NoneOf({M::Destroyed}))),
      buffs(contexts.game.GetGroup(M::EndTime.AnyOf(
          {M::DoubleDamageBuff, M::DoubleXpBuff, M::BerserkBuff, M::OverchargedBuff, M::OverchargedCooldown}))) {}

void TimedChecksSystem::Execute() {
  const float now = contexts.gameState.time().value;
  if (now <= contexts.gameState.lastTimeCheck().value + kCheckPause) return;
  CheckSituations();
  ZadaStacks::Grow(contexts.game, now);
  EndBuffs(now);
  contexts.gameState.ReplaceLastTimeCheck(now);
}

void TimedChecksSystem::CheckSituations() {
  GameContext& game = contexts.game;
  const Moment moment{*game.playerEntity(), contexts.gameState, enemies.Count()};
  for (const State& state : kStates) {
    if (!state.holds) continue;
    const bool isOn = state.isOn(contexts);
    const auto isFor = [&game](const Bonus& bonus) { return IsFor(game, bonus); };
    if (!isOn && std::none_of(state.bonuses.begin(), state.bonuses.end(), isFor)) continue;
    if (state.holds(moment) != isOn) state.set(contexts.gameState, !isOn);
  }
}

void TimedChecksSystem::EndBuffs(float now) {
  for (E* buff : buffs.All()) {
    if (now <= buff->endTime().value) continue;
    buff->gettingDestroyed(true);
    if (buff->isOverchargedBuff()) StartBuff(TimedBuff::OverchargedCooldown, kOverchargePause);
  }
}

StateBonusSystem::StateBonusSystem(Contexts& contexts) : contexts(contexts), rows(std::size(kStates)) {}

void StateBonusSystem::Execute() {
  const float now = contexts.gameState.time().value;
  for (size_t i = 0; i < rows.size(); i++) {
    Row& row = rows[i];
    const bool isOn = kStates[i].isOn(contexts);
    if (std::exchange(row.wasOn, isOn) == isOn) continue;
    const bool isNews = now >= row.nextNews;
    row.nextNews = now + (kStates[i].holds ? kSituationNews : kBuffNews);
    if (!Change(contexts.game, kStates[i], isOn) || !isNews) continue;
    std::string word = kStates[i].label;
    if (!isOn) word += "_over";
    contexts.gameState.CreateEntity()->AddProc(isOn ? ProcType::Gained : ProcType::Over, word);
  }
}
