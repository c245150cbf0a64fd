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

// Values that are made anew, such as looks: only notes that they exist.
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

struct Values {
  std::string_view whose;  // how the entity's name begins
  std::string_view value;  // how the value's name begins
  bool mayBeLost = true;   // true: it may be missing; false: it may also come, or differ
};
// The first matching row counts.
constexpr Values kMeantToChange[] = {
    // Numbers of entities may change.
    {"", "Id."},
    {"", "DpsMeterId."},
    {"", "LinkedEntity."},
    {"", "EvolveLinks."},
    // Distances and looks are calculated anew.
    {"", "DistanceToPlayerSqr."},
    {"", "PhysicsGO."},
    {"", "Collider."},
    {"", "Animation."},
    {"", "Rotation."},
    // Times of standing still and of safety begin anew. A fallen hero has the whole time for his decision again.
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
    {"hero", "EnemyAuraImmunity."},
    {"hero", "EnemyOrbsImmunity."},
    {"hero", "EnemyLaserImmunity."},
    {"hero", "EnemyRangeLaserImmunity."},
    {"hero", "EnemyMovingZonesImmunity."},
    {"hero", "Speed."},
    {"hero", "Healed."},
    {"hero", "MissingHpDamageMultiplier.", false},  // follows his wounds a moment later
    {"ultimate", "Active"},
    {"ultimate", "Damage."},         // the highest damage that he ever had
    {"ultimate", "FrostTrapBuff."},  // lasts some seconds only
    {"ultimate", "Cooldown."},       // follows the hero's own a moment later
    // Spells are cast anew; their damage is counted on.
    {"skill", "LastActiveTime."},
    {"skill", "DragonRoarCooldown."},
    {"skill", "Count."},
    {"skill", "Position."},
    {"skill", "HitEntity."},
    {"skill", "LastFiredTime."},
    {"skill LightningAura", "Size."},
    {"skill", "TotalDamageDone."},
    {"run", "EventCollectableDropCooldown."},  // a wave that has just come is counted as it begins
    // The wave's enemies exist already.
    {"wave", "LastActiveTime."},
    {"guardians", "Active"},  // guardians wake and grow as the hero comes near
    {"guardians", "DamageMultiplier."},
    {"guardians", "HealthMultiplier."},
    // Names of gems contain their place; some already fly to the hero.
    {"gem", "Position."},
    {"gem", "LastPosition."},
    {"gem", "Pulled", false},
    {"shrine", "PhysicsPrefab."},  // the shrine has a body only once the run goes on
    {"thing", "Position."},
    {"thing", "LastPosition."},
    {"thing: pickup", "Pulled", false},
    {"thing", "Pulled"},  // the hero finds it again at his feet
    {"thing", "Rigidbody."},
    {"thing", "StartTime."},
    {"thing", "LastActiveTime."},
    {"enemy boss", "Health."},  // a boss begins with full health again
    // The counts that make a potion certain begin anew.
    {"run", "HealPowerupBLPCount."},
    {"run", "MagnetPowerupBLPCount."},
    {"run", "BuffPowerupBLPCount."},
};
// All other flags only hold for a moment.
constexpr std::string_view kLastingFlags[] = {
    "DamageBlessing", "HealthBlessing", "SpeedBlessing", "Dead",  "Revived", "Active",         "Maxed", "Ready",
    "Evolved",        "EvolveReady",    "Elite",         "Horde", "Minion",  "Min2SkillChest", "Swarm", "Pulled"};
constexpr const char* kFlock = "enemy in a flock";
// Enemies enter once more and begin anew: only these values stay.
constexpr Values kOfEnemies[] = {{"enemy", "EnemyData."},
                                 {"enemy", "Health."},
                                 {"enemy", "MaxHealth."},
                                 {"enemy", "HealthMultiplier."},
                                 {"enemy", "DamageMultiplier."},
                                 {"enemy", "EnemyChapterIndex."},
                                 {"enemy", "XpAmount."},
                                 {"enemy", "Elite"},
                                 {"enemy", "Horde"},
                                 {"enemy", "Minion"},
                                 {"enemy", "Swarm"},
                                 {kFlock, "Direction."}};
constexpr std::string_view kPerks[] = {"_1", "_2", "_3", "Talent", "HexSetBonus", "Revived", "CheatedDeath", "ZadaNo"};

bool Has(auto& names, auto&& test) { return std::ranges::any_of(names, test); }

// Values that are calculated a moment after the skills and states that they depend on.
constexpr std::string_view kReckoned[] = {
    "Bonus",  "Cooldown",     "Maxed",    "CritChance.", "Damage.",      "DamageMultiplier.", "DamageReduction.",
    "Dodge.", "Duration.",    "HpRegen.", "LootRadius.", "PierceCount.", "ProjectileCount.",  "Size.",
    "Speed.", "XpMultiplier."};

bool IsMeantToChange(std::string_view whose, std::string_view value, bool isLost) {
  const auto isOne = [&](const Values& each) { return whose.starts_with(each.whose) && value.starts_with(each.value); };
  if (whose.starts_with("enemy") && !Has(kOfEnemies, isOne)) return true;
  const bool isFlag = value.find('.') == std::string_view::npos;
  if (isFlag && !Has(kLastingFlags, [&](auto each) { return value == each; })) return true;
  const auto* found = std::ranges::find_if(kMeantToChange, isOne);
  return found != std::end(kMeantToChange) && (found->mayBeLost || !isLost);
}

// ---- What comes back

// Compares all that two listeners' groups are, but not who listens.
template <class Lookup>
std::string ComponentsOf(const ecs::Entity& entity) {
  std::string all;
  for (int i = 0; i < Lookup::TotalComponents; i++) {
    const std::string_view name = Lookup::componentNames[i];
    if (entity.HasComponent(i) && !name.ends_with("Listener")) all += fmt::format(" {}", name);
  }
  return all;
}

// Names the kind, since several things may lie at one place.
std::string KindOf(const GameEntity& thing) {
  if (thing.isChest()) return thing.isMin2SkillChest() ? "thing: rich chest" : "thing: chest";
  if (thing.hasKey()) return "thing: key";
  if (!thing.hasPowerupType()) return "thing";
  return fmt::format("thing: pickup {}{}", thing.powerupType().value,
                     thing.hasGold() ? fmt::format(" of {} gold", thing.gold().value) : "");
}

std::string PlaceOf(const GameEntity& thing) {
  const bool flies = !thing.hasPosition();  // it flies to the hero
  if (flies && !thing.hasLastPosition()) return "";
  const engine::Vec3 place = flies ? thing.lastPosition().value : thing.position().value;
  return fmt::format(" at {:.3f} {:.3f}", place.x, place.y);
}

// Bonuses for who stands still, is badly hurt and the like, and for some seconds: they begin anew.
bool IsSituation(std::string_view name) {
  constexpr std::string_view kSituations[] = {
      "unsettled",        "falling",      "Avoidance",   "Stationary", "HighHp",     "LowHp",        "Overwhelmed",
      "DoubleDamageBuff", "DoubleXpBuff", "BerserkBuff", "FreezeBuff", "Overcharge", "GameplayBuff", "GameplayDebuff"};
  return std::ranges::any_of(kSituations, [name](auto each) { return name.find(each) != std::string_view::npos; });
}

// Empty for things that a continued run doesn't restore, such as projectiles.
std::string NameOf(const GameEntity& e) {
  if (e.isPlayer()) return "hero";
  if (e.isUlti()) return "ultimate";
  if (e.isSkill() || e.isInitialSkill() || e.isEvolveSkill())
    return e.hasLevel() || e.isEvolved() ? "skill " + e.name().value : "";
  if (e.isGuardianSpawner()) return e.hasCount() && e.count().value > 0 ? "guardians" : "";
  if (e.isEnemy() && !e.isSavable()) return "";  // a guardian, or an enemy that somebody called
  if (e.isSavable() && e.isSwarm()) return kFlock;
  if (e.isSavable()) return e.hasEnemyData() && e.enemyData().value->type == EnemyType::BOSS ? "enemy boss" : "enemy";
  if (e.isXp()) return "gem" + PlaceOf(e);
  if (e.isBlessingShrine()) return "shrine" + PlaceOf(e);
  if (e.isBossEncounter()) return e.hasEndTime() ? "" : "altar" + PlaceOf(e);
  if (e.isPowerup() || e.isChest() || e.hasKey() || e.isEventMap() || e.isGuardianEncounter() ||
      (e.isContainer() && e.hasDistanceToPlayerSqr()))
    return KindOf(e) + PlaceOf(e);
  const std::string name = ComponentsOf<GameComponentsLookup>(e);
  const bool isPerk = Has(kPerks, [&name](auto each) { return name.find(each) != std::string::npos; });
  return isPerk || IsSituation(name) ? "his" + name : "";
}
std::string NameOf(const GameStateEntity& e) {
  if (e.hasSwarmSpawnWave()) return fmt::format("flock of wave {}", e.swarmSpawnWave().value);
  if (e.isDpsMeter()) return "";  // meters only count for the results
  if (e.hasWave()) return "wave";
  return "run:" + ComponentsOf<GameStateComponentsLookup>(e);
}

// Adds the damage of each spell, as the results will show it.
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

// Adds cards and chests that were offered, or will be.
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
bool IsReckoned(std::string_view whose, std::string_view value) {
  const bool isHis = whose.starts_with("hero") || whose.starts_with("skill") || whose.starts_with("ultimate");
  return isHis && Has(kReckoned, [&](auto each) { return value.starts_with(each); });
}

// Rounded sums may differ. So may the health of a hero who has just cheated death, and stacks that were due.
bool IsNearlySame(std::string_view whose, std::string_view value, const Json* before, const Json* now) {
  if (!before || !now || !before->IsNumber() || !now->IsNumber()) return false;
  const double then = before->AsNumber();
  const bool isHisHealth = whose.starts_with("hero") && value == "Health.value", isStack = value.starts_with("ZadaNo");
  const double least = value.ends_with("nextTickTime") ? ZadaStacks::kNoHitPause + 1 : isHisHealth || isStack;
  return std::abs(then - now->AsNumber()) <= std::max(least, 1e-5 * std::abs(then));
}

int64_t Count(const Json& run, std::string_view kind) {
  return std::ranges::count_if(run.AsObject(), [kind](const auto& each) { return each.first.starts_with(kind); });
}

double WaveOf(const Json& run) {
  const Json* wave = run.Find("wave (1)");
  return wave ? wave->Find("Wave.value")->AsNumber() : -1;
}

// Whether the next wave had to begin: few enemies were left, and none waited.
bool IsNextWaveDue(const Json& run) {
  const Json* const wave = run.Find("wave (1)");
  const auto waiting = std::ranges::count_if(run.AsObject(), [](const auto& each) {
    return each.first.starts_with("enemy") && each.second.Find("SpawnPool");
  });
  const auto there = static_cast<double>(Count(run, "enemy (") - waiting);
  return there == 0 || (wave && !wave->Find("Horde") && waiting == 0 && there < wave->Find("Count.value")->AsNumber());
}

float DistanceOf(const Json& one, const Json& other) {
  const auto way = [&](size_t axis) { return one.AsList()[axis].AsNumber() - other.AsList()[axis].AsNumber(); };
  return static_cast<float>(std::hypot(way(0), way(1)));
}

// Whether a thing flew to him or lay under his feet.
bool IsToBeTaken(std::string_view name, const Json& thing, const Json& hero) {
  const Json* const place = thing.Find("Position.value");
  return (name.starts_with("gem") || name.starts_with("thing")) &&
         (thing.Find("Pulled") || (place && DistanceOf(*place, *hero.Find("Position.value")) < 1));
}
// Values that change when the hero takes something: health, level, counters.
bool ComesWithLoot(std::string_view whose, std::string_view value) {
  constexpr std::string_view kGrowing[] = {"XpAmount.", "Level.", "Health.", "Healed."};
  const bool isCounted = value.find("Collected") != std::string_view::npos || value.starts_with("HealthRestored");
  return whose == "offers" || isCounted ||
         (whose.starts_with("hero") && Has(kGrowing, [value](auto each) { return value.starts_with(each); }));
}
// Whether something only surrounds him: neither himself nor what is counted.
bool IsAround(std::string_view name) {
  constexpr std::string_view kAround[] = {"altar", "enemy", "flock", "gem", "guardians", "shrine", "thing", "wave"};
  return Has(kAround, [name](auto each) { return name.starts_with(each); });
}

// Most of those around him; some are pushed aside at once, and a boss brings a new cage. Who was left behind comes
// again.
bool AreElsewhere(const Json& before, const Json& now) {
  constexpr float kNear = 15;
  const Json* const hero = before.Find("hero (1)");
  if (!hero || before.Find("enemy boss (1)")) return false;
  int near = 0, far = 0;
  for (const auto& [name, enemy] : before.AsObject()) {
    const bool isSettled = name.starts_with("enemy (") && enemy.Find("Health.value");
    const Json* same = isSettled ? now.Find(name) : nullptr;
    const Json *then = enemy.Find("Position.value"), *place = same ? same->Find("Position.value") : nullptr;
    if (!then || !place || DistanceOf(*then, *hero->Find("Position.value")) > kNear) continue;
    DistanceOf(*then, *place) < 2 ? near++ : far++;
  }
  return far > near + 3;
}

std::string FindChangeOf(const std::string& whose, const Json& before, const Json& now, bool isReckoned,
                         bool hasTaken) {
  // Things that haven't appeared yet lack some values.
  const bool isToCome = before.Find("Delayed") || (whose.starts_with("enemy") && !before.Find("Health.value"));
  for (const Json* each : {&before, &now}) {
    for (const auto& [key, value] : each->AsObject()) {
      const Json *then = before.Find(key), *same = now.Find(key);
      if (IsMeantToChange(whose, key, then && !same) || (isToCome && !then)) continue;
      if ((!isReckoned && IsReckoned(whose, key)) || (hasTaken && ComesWithLoot(whose, key))) continue;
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
  // They leave gems and remains as soon as the run goes on.
  if (contexts.game.GetGroup(GameMatcher::AllOf({GameMatcher::Savable, GameMatcher::Destroyed})).Count() > 0)
    all.Set("falling", Json::Object());
  if (const auto hero = contexts.game.playerEntity(); hero && hero->hasInvulnerable()) {
    const float end = hero->invulnerable().startTime + hero->invulnerable().duration;
    all.Set("safety", Json::Object{{"until", std::round(100 * end)}});
  }
  // A horde continues: the number of its enemies, present and coming, is the same.
  if (Json* wave = all.Find("wave (1)"); wave && wave->Find("Horde"))
    wave->Set("Count.value", wave->Find("Count.value")->AsNumber() + static_cast<double>(Count(all, "enemy (")));
  if (Json* hero = all.Find("hero (1)")) {  // a new level comes a moment after its last gem
    const double reached = std::floor(hero->Find("XpAmount.value")->AsNumber() / LevelUpSystem::kXpOfLevel);
    hero->Set("Level.value", std::max(reached, hero->Find("Level.value")->AsNumber()));
  }
  return Json::Parse(all.ToText());  // numbers change when they are written and read
}

std::string RunState::FindChange(const Json& before, const Json& now) {
  if (WaveOf(before) != WaveOf(now)) return IsNextWaveDue(before) ? "" : "another wave has come";
  if (AreElsewhere(before, now)) return "most enemies are elsewhere";
  const bool isReckoned = SituationOf(before) == SituationOf(now);
  const auto isTaken = [&](const auto& each) {
    return !now.Find(each.first) && IsToBeTaken(each.first, each.second, *before.Find("hero (1)"));
  };
  const bool hasTaken = Has(before.AsObject(), isTaken);
  const Json* const wave = before.Find("wave (1)");
  const bool isWaveToBegin = !wave || !wave->Find("Active");
  // When one of a flock has left the screen, the others are numbered anew.
  const bool isFlockThere = Count(before, kFlock) == Count(now, kFlock);
  const auto isCompared = [&](std::string_view name) {
    return !IsSituation(name) && (isFlockThere || !name.starts_with(kFlock)) &&
           !(isWaveToBegin && name.starts_with("wave"));
  };
  for (const auto& each : before.AsObject()) {
    const auto& [name, entity] = each;
    const Json* const same = now.Find(name);
    if (!isCompared(name) || isTaken(each)) continue;
    const std::string change =
        same ? FindChangeOf(name, entity, *same, isReckoned, hasTaken) : name + " is gone: " + InWords(entity);
    if (!change.empty()) return change;
  }
  const bool mayBeMore = isWaveToBegin || wave->Find("Horde"), areFalling = before.Find("falling");
  for (const auto& [name, entity] : now.AsObject()) {
    const bool mayCome = (mayBeMore && name.starts_with("enemy")) || (areFalling && IsAround(name));
    if (!before.Find(name) && isCompared(name) && !mayCome) return name + " is new: " + InWords(entity);
  }
  return "";
}
