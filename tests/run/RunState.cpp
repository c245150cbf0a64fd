#include "run/RunState.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "ecs/Contexts.h"
#include "ecs/Values.h"
#include "engine/data/ToJson.h"
#include "player/Records.h"
#include "run/combat/HeroPerks.h"
#include "run/combat/LevelUpSystem.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/state/EnemyData.h"

using engine::Json;

namespace {

// ---- Values

template <class T>
concept Plain =
    std::is_arithmetic_v<T> || std::is_same_v<T, std::string> || std::is_same_v<T, engine::Vec2> ||
    std::is_same_v<T, engine::Vec3> || std::is_same_v<T, engine::IVec2> || std::is_same_v<T, engine::List<int>> ||
    std::is_same_v<T, engine::List<engine::IVec2>> || std::is_same_v<T, engine::Map<std::string, int>>;

// Of what is made anew, such as looks, only that it is there.
template <class T>
Json Tell(const T& value) {
  if constexpr (std::is_enum_v<T>) {
    return static_cast<int>(value);
  } else if constexpr (std::is_same_v<T, engine::SharedText>) {
    return value.Get();
  } else if constexpr (std::is_same_v<T, std::shared_ptr<EnemyData>>) {
    return value ? value->nameStr : "nobody";
  } else if constexpr (Plain<T>) {
    return engine::ToJson(value);
  } else {
    return true;
  }
}

template <class Entity>
struct Value {
  int component;
  const char* name;
  Json (*tell)(const Entity& entity);
};
#define VALUE(Component, component, field) \
  {Lookup::Component, #Component "." #field, [](const E& e) { return Tell(e.component().field); }},
namespace game {
using E = GameEntity;
using Lookup = GameComponentsLookup;
const Value<E> kValues[] = {GameValues(VALUE)};
}  // namespace game
namespace state {
using E = GameStateEntity;
using Lookup = GameStateComponentsLookup;
const Value<E> kValues[] = {GameStateValues(VALUE)};
}  // namespace state
#undef VALUE

template <class Lookup, class Entity, size_t count>
Json Tell(const Entity& entity, const Value<Entity> (&values)[count]) {
  Json all = Json::Object();
  const Value<Entity>* value = values;
  for (int i = 0; i < Lookup::TotalComponents; i++) {
    const bool has = entity.HasComponent(i);
    const bool isFlag = value == std::end(values) || value->component != i;
    if (has && isFlag) all.Set(Lookup::componentNames[i], true);
    for (; value != std::end(values) && value->component == i; value++) {
      if (has) all.Set(value->name, value->tell(entity));
    }
  }
  return all;
}

// ---- What is meant to change

struct Exception {
  std::string_view whose;  // name begins so
  std::string_view value;  // begins so
};
constexpr Exception kMeantToChange[] = {
    // Entities have other numbers.
    {"", "Id."},
    {"", "DpsMeterId."},
    {"", "LinkedEntity."},
    {"", "EvolveLinks."},
    // Who is near whom, and how all of them look, is found out again.
    {"", "ClosestEnemy"},
    {"", "SecondClosestEnemy"},
    {"", "CloseToPlayer"},
    {"", "OutOfSight"},
    {"", "DistanceToPlayerSqr."},
    {"", "PhysicsGO."},
    {"", "Collider."},
    {"", "ScaleTween."},
    {"", "Emission."},
    {"", "Animation."},
    {"", "Rotation."},
    // He begins anew to stand still and to be spared. Who has fallen has all the time to decide again.
    {"run", "LastMoved."},
    {"run", "LastDamaged."},
    {"run", "LastTimeCheck."},
    {"hero", "EndTime."},
    {"hero", "Direction."},
    {"hero", "Invulnerable."},  // as "safety" tells
    {"hero", "Shield."},
    {"hero", "SpellbookImmunity."},
    {"hero", "MeteorImmunity."},
    {"hero", "EnemyPoisonZoneImmunity."},
    {"hero", "Speed."},
    {"hero", "Healed."},
    {"hero", "MissingHpDamageMultiplier."},  // follows his wounds a moment later
    {"ultimate", "Active"},
    {"ultimate", "Damage."},         // the most that he was ever strong enough for
    {"ultimate", "FrostTrapBuff."},  // for some seconds
    {"ultimate", "Cooldown."},       // follows his own a moment later
    // Spells are cast anew. What they did is counted together.
    {"skill", "LastActiveTime."},
    {"skill", "DragonRoarCooldown."},
    {"skill", "Count."},
    {"skill", "Position."},
    {"skill", "HitEntity."},
    {"skill", "LastFiredTime."},
    {"skill LightningAura", "Size."},
    {"skill", "TotalDamageDone."},
    // The wave's enemies are there already. One that was to begin begins now, and a horde goes on to come.
    {"wave", "LastActiveTime."},
    {"wave", "Active"},
    {"wave", "DamageMultiplier."},
    {"wave", "HealthMultiplier."},
    {"guardians", "Active"},  // they wake and grow as he comes near
    {"guardians", "DamageMultiplier."},
    {"guardians", "HealthMultiplier."},
    // Their names tell where they are; some have begun to fly to him.
    {"gem", "Position."},
    {"gem", "LastPosition."},
    {"gem", "Pulled"},
    {"shrine", "PhysicsPrefab."},  // only once the run goes on, and it meets nothing
    {"thing", "Position."},
    {"thing", "LastPosition."},
    {"thing", "Pulled"},
    {"thing", "Rigidbody."},
    {"thing", "StartTime."},
    {"thing", "LastActiveTime."},
    // Boxes have promised nothing yet.
    {"run", "HealPowerupBLPCount."},
    {"run", "MagnetPowerupBLPCount."},
    {"run", "BuffPowerupBLPCount."},
};
// Most flags hold for a moment.
constexpr std::string_view kLastingFlags[] = {
    "DamageBlessing", "HealthBlessing", "SpeedBlessing", "Dead",  "Revived", "Active",         "Maxed", "Ready",
    "Evolved",        "EvolveReady",    "Elite",         "Horde", "Minion",  "Min2SkillChest", "Swarm", "Pulled"};
// Enemies enter once more, and whatever they were at begins anew.
constexpr std::string_view kOfEnemies[] = {"EnemyData.",
                                           "Health.",
                                           "MaxHealth.",
                                           "HealthMultiplier.",
                                           "DamageMultiplier.",
                                           "EnemyChapterIndex.",
                                           "XpAmount.",
                                           "Elite",
                                           "Horde",
                                           "Minion",
                                           "Swarm"};
constexpr std::string_view kPerks[] = {"_1", "_2", "_3", "Talent", "HexSetBonus", "Revived", "CheatedDeath", "ZadaNo"};

bool Has(auto& names, auto&& test) { return std::ranges::any_of(names, test); }

bool IsMeantToChange(std::string_view whose, std::string_view value) {
  if (value == "SwarmLeader") return true;                                           // is marked as his flock comes
  if (whose.starts_with("enemy boss") && value.starts_with("Health.")) return true;  // he begins anew
  if (whose.starts_with("enemy")) return !Has(kOfEnemies, [&](auto each) { return value.starts_with(each); });
  const bool isFlag = value.find('.') == std::string_view::npos;
  if (isFlag && !Has(kLastingFlags, [&](auto each) { return value == each; })) return true;
  return std::ranges::any_of(kMeantToChange, [&](const Exception& each) {
    return whose.starts_with(each.whose) && value.starts_with(each.value);
  });
}

// ---- What comes back

// By all that it is, but for who listens.
template <class Lookup>
std::string ComponentsOf(const ecs::Entity& entity) {
  std::string all;
  for (int i = 0; i < Lookup::TotalComponents; i++) {
    const std::string_view name = Lookup::componentNames[i];
    if (entity.HasComponent(i) && !name.ends_with("Listener")) all += fmt::format(" {}", name);
  }
  return all;
}

// Several may lie at one place.
std::string KindOf(const GameEntity& thing) {
  return fmt::format("thing {}{}{}", thing.isMin2SkillChest() ? "rich" : "",
                     thing.hasPowerupType() ? std::to_string(thing.powerupType().value) : "",
                     thing.hasGold() ? fmt::format(" of {} gold", thing.gold().value) : "");
}

std::string PlaceOf(const GameEntity& thing) {
  const bool flies = !thing.hasPosition();  // to the hero
  if (flies && !thing.hasLastPosition()) return "";
  const engine::Vec3 place = flies ? thing.lastPosition().value : thing.position().value;
  return fmt::format(" at {:.3f} {:.3f}", place.x, place.y);
}

// Empty when it doesn't come back, such as what flies or strikes.
std::string NameOf(const GameEntity& e) {
  if (e.isPlayer()) return "hero";
  if (e.isUlti()) return "ultimate";
  if (e.isSkill() || e.isInitialSkill() || e.isEvolveSkill())
    return e.hasLevel() || e.isEvolved() ? "skill " + e.name().value : "";
  if (e.isGuardianSpawner()) return e.hasCount() && e.count().value > 0 ? "guardians" : "";
  if (e.isEnemy() && !e.isSavable()) return "";  // a guardian, or who was called
  if (e.isSavable()) return e.hasEnemyData() && e.enemyData().value->type == EnemyType::BOSS ? "enemy boss" : "enemy";
  if (e.isXp()) return "gem" + PlaceOf(e);
  if (e.isBlessingShrine()) return "shrine" + PlaceOf(e);
  if (e.isBossEncounter()) return e.hasEndTime() ? "" : "altar" + PlaceOf(e);
  if (e.isPowerup() || e.isChest() || e.hasKey() || e.isEventMap() || e.isGuardianEncounter() ||
      (e.isContainer() && e.hasDistanceToPlayerSqr()))
    return KindOf(e) + PlaceOf(e);
  const std::string name = ComponentsOf<GameComponentsLookup>(e);
  return Has(kPerks, [&name](auto each) { return name.find(each) != std::string::npos; }) ? "his" + name : "";
}
std::string NameOf(const GameStateEntity& e) {
  if (e.hasSwarmSpawnWave()) return fmt::format("flock of wave {}", e.swarmSpawnWave().value);
  if (e.isDpsMeter()) return "";  // counts for the results
  if (e.hasWave()) return "wave";
  return "run:" + ComponentsOf<GameStateComponentsLookup>(e);
}

// What each spell has done, as the results will tell it.
void AddDamages(Json& all, Contexts& contexts) {
  using M = GameMatcher;
  Json damages = Json::Object();
  for (const GameEntity* each : contexts.game.GetGroup(M::AnyOf({M::Skill, M::InitialSkill, M::EvolveSkill})).All()) {
    const auto meter = each->hasDpsMeterId() ? GetEntityWithId(contexts.gameState, each->dpsMeterId().value) : nullptr;
    const bool isItsOwn = meter && meter->hasDamage() && meter->name().value == each->name().value;
    const double done =
        (each->hasTotalDamageDone() ? each->totalDamageDone().value : 0) + (isItsOwn ? meter->damage().value : 0);
    if (done > 0) damages.Set("Damage." + each->name().value, done);
  }
  all.Set("damage", damages);
}

// Cards and chests that he has been shown or will be.
void AddOffers(Json& all) {
  const OfferedSkills* const cards = *OfferedSkills::instance;
  const InGameUIManager* const screen = *InGameUIManager::instance;
  if (!cards || !screen) return;
  std::string names, chests;
  for (const GameEntity* each : cards->lastShownSkills) names += each ? each->name().value + " " : "";
  for (const bool isRich : screen->slotMachineUI->chests) chests += isRich ? "rich " : "usual ";
  all.Set("offers", Json::Object{{"Cards.names", names}, {"Cards.rerolled", cards->rerolled}, {"Chests.all", chests}});
}

template <class Lookup, class Context, class Entity, size_t count>
void AddAll(Json& all, Context& context, const Value<Entity> (&values)[count]) {
  std::vector<int> any(Lookup::TotalComponents);
  std::iota(any.begin(), any.end(), 0);
  std::map<std::string, int> numbers;
  for (const Entity* each : context.GetGroup(ecs::MatcherOf<Entity>(ecs::Matcher::AnyOfIndices(any))).All()) {
    const std::string name = each->gettingDestroyed() ? "" : NameOf(*each);
    if (name.empty()) continue;
    Json told = Tell<Lookup>(*each, values);
    const bool isPlace = name.starts_with("shrine") || name.starts_with("thing");
    if (isPlace) told.Set("Badge.isShown", told.Find("Tracked") && !told.Find("StopTracking"));
    all.Set(fmt::format("{} ({})", name, ++numbers[name]), told);
  }
}

// ---- Comparing

// Bonuses for who stands still, is badly hurt and the like, and for some seconds: they begin anew.
bool IsSituation(std::string_view name) {
  constexpr std::string_view kSituations[] = {
      "unsettled",    "Avoidance",   "Stationary", "HighHp",     "LowHp",        "Overwhelmed",   "DoubleDamageBuff",
      "DoubleXpBuff", "BerserkBuff", "FreezeBuff", "Overcharge", "GameplayBuff", "GameplayDebuff"};
  return std::ranges::any_of(kSituations, [name](auto each) { return name.find(each) != std::string_view::npos; });
}
std::string SituationOf(const Json& run) {
  std::string all;
  for (const auto& [name, entity] : run.AsObject()) {
    const bool isUltimateOn = entity.Find("InfernoRushing") || (name.starts_with("ultimate") && entity.Find("Active"));
    if (IsSituation(name) || isUltimateOn) all += name;
    for (const char* stack : {"ZadaNoHitBuff.stack", "ZadaNoDamageBuff.stack"}) {
      if (const Json* found = entity.Find(stack)) all += found->ToText();
    }
  }
  return all;
}
bool DependsOnSituation(std::string_view name) {
  return name.starts_with("hero") || name.starts_with("skill") || name.starts_with("ultimate");
}

// Bonuses are added up in another order. Who has cheated death had no health at all, and a stack may have been due.
bool IsNearlySame(std::string_view whose, std::string_view value, const Json* before, const Json* now) {
  if (!before || !now || !before->IsNumber() || !now->IsNumber()) return false;
  if (whose.starts_with("wave") && value == "Count.value") return true;  // a horde goes on to come
  const double then = before->AsNumber();
  const bool isStack = value.starts_with("ZadaNo"), isDamage = value == "Damage.value";  // follows stacks later
  const double least =
      value.ends_with("nextTickTime") ? ZadaStacks::kNoHitPause + 1 : value == "Health.value" || isStack;
  return std::abs(then - now->AsNumber()) <= std::max(least, (isDamage ? 0.02 : 1e-5) * std::abs(then));
}

int64_t CountEnemies(const Json& run) {
  return std::ranges::count_if(run.AsObject(), [](const auto& each) { return each.first.starts_with("enemy"); });
}

double WaveOf(const Json& run) {
  const Json* wave = run.Find("wave (1)");
  return wave ? wave->Find("Wave.value")->AsNumber() : -1;
}

float DistanceOf(const Json& one, const Json& other) {
  const auto way = [&](size_t axis) { return one.AsList()[axis].AsNumber() - other.AsList()[axis].AsNumber(); };
  return static_cast<float>(std::hypot(way(0), way(1)));
}

// Most of those around him; some are pushed aside at once, and a boss brings a new cage. Who was left behind comes
// again.
bool AreElsewhere(const Json& before, const Json& now) {
  constexpr float kAround = 15;
  const Json* const hero = before.Find("hero (1)");
  if (!hero || before.Find("enemy boss (1)")) return false;
  int near = 0, far = 0;
  for (const auto& [name, enemy] : before.AsObject()) {
    const bool isSettled = name.starts_with("enemy") && enemy.Find("Health.value") && !enemy.Find("Swarm");
    const Json* same = isSettled ? now.Find(name) : nullptr;
    const Json *then = enemy.Find("Position.value"), *place = same ? same->Find("Position.value") : nullptr;
    if (!then || !place || DistanceOf(*then, *hero->Find("Position.value")) > kAround) continue;
    DistanceOf(*then, *place) < 2 ? near++ : far++;
  }
  return far > near + 3;
}

std::string FindChangeOf(const std::string& whose, const Json& before, const Json& now) {
  for (const Json* each : {&before, &now}) {
    for (const auto& [key, value] : each->AsObject()) {
      const Json *then = before.Find(key), *same = now.Find(key);
      if (key == "Pulled" && before.Find("Powerup") && then && !same) return whose + " no longer flies to him";
      if (key == "MissingHpDamageMultiplier.value" && then && !same) return whose + " no longer feels his wounds";
      const bool isWayOfFlock = key == "Direction.value" && before.Find("Swarm");
      if (IsMeantToChange(whose, key) && !isWayOfFlock) continue;
      if (IsNearlySame(whose, key, then, same)) continue;
      const std::string found = FindDifference(then ? *then : Json(), same ? *same : Json(), whose + ": " + key);
      if (!found.empty()) return found;
    }
  }
  return "";
}

}  // namespace

Json RunState::Now() {
  Json all = Json::Object();
  Contexts& contexts = Contexts::sharedInstance();
  AddAll<GameComponentsLookup>(all, contexts.game, game::kValues);
  AddAll<GameStateComponentsLookup>(all, contexts.gameState, state::kValues);
  AddDamages(all, contexts);
  AddOffers(all);
  if (const auto hero = contexts.game.playerEntity(); hero && hero->hasInvulnerable()) {
    const float end = hero->invulnerable().startTime + hero->invulnerable().duration;
    all.Set("safety", Json::Object{{"until", std::round(100 * end)}});
  }
  if (Json* hero = all.Find("hero (1)")) {  // a new level comes a moment after its last gem
    const double reached = std::floor(hero->Find("XpAmount.value")->AsNumber() / LevelUpSystem::kXpOfLevel);
    hero->Set("Level.value", std::max(reached, hero->Find("Level.value")->AsNumber()));
  }
  return Json::Parse(all.ToText());  // numbers as they come from a file
}

std::string RunState::FindChange(const Json& before, const Json& now) {
  for (const auto& [name, entity] : before.AsObject()) {  // what flew to him may have reached him: that changes much
    if (entity.Find("Pulled") && !now.Find(name)) return "";
  }
  if (WaveOf(before) != WaveOf(now)) return "";  // nobody was left of his wave: the next one has come
  // Once one of a flock has left the screen, the others have other numbers.
  const bool areAllThere = CountEnemies(before) == CountEnemies(now);
  if (areAllThere && AreElsewhere(before, now)) return "most enemies are elsewhere";
  const bool isSameSituation = SituationOf(before) == SituationOf(now);
  for (const auto& [name, entity] : before.AsObject()) {
    if (IsSituation(name) || (!isSameSituation && DependsOnSituation(name))) continue;
    const bool isToEnter = !entity.Find("Health.value");
    if (name.starts_with("enemy") && (isToEnter || !areAllThere)) continue;
    const Json* same = now.Find(name);
    if (same && entity.Find("Delayed")) continue;  // it comes now
    const std::string change = same ? FindChangeOf(name, entity, *same) : name + " is gone: " + InWords(entity);
    if (!change.empty()) return change;
  }
  for (const auto& [name, entity] : now.AsObject()) {
    if (!before.Find(name) && !name.starts_with("enemy") && !IsSituation(name))
      return name + " is new: " + InWords(entity);
  }
  return "";
}
