#include "run/Kills.h"

#include <signal.h>
#include <sys/inotify.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "Program.h"
#include "base/save/AllRecords.h"
#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "ecs/Values.h"
#include "engine/App.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/FolderLock.h"
#include "engine/data/Preferences.h"
#include "engine/data/ToJson.h"
#include "engine/world/Pointer.h"
#include "menu/rewards/ChestPopup.h"
#include "partners/analytics/EventFile.h"
#include "player/Records.h"
#include "player/config/GameSettings.h"
#include "player/config/StageData.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/MetaChestData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"
#include "run/Errands.h"
#include "run/Pilot.h"
#include "run/RunSense.h"
#include "run/RunState.h"
#include "run/combat/HealthSystems.h"
#include "run/combat/LevelUpSystem.h"
#include "run/flow/GameController.h"
#include "run/pickups/Boxes.h"
#include "run/pickups/Chests.h"
#include "run/pickups/Pickups.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/spells/Spell.h"
#include "run/spells/SpellTrial.h"
#include "run/state/Counters.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"
#include "ui/AdvertScreen.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"

using engine::Json;
using M = GameMatcher;

namespace {

constexpr int kMostFrames = 30000;   // how many frames a life lasts at most
constexpr int kStoredIn = 3;         // frames
constexpr int kReckonedIn = 5;       // frames
constexpr int kStoredByItself = 10;  // frames, at home
constexpr int kStages = 12;          // how many stages are open to him; the others are left to win
constexpr double kFrame = 1 / 30.0;
constexpr const char* kNote = "kills";  // key of a preference

// All that a player knows that he owns, at one moment.
struct Owned {
  float gold, gems, runes, energy;
  int keys, tokens, accountLevel, gears, talents, stage, waves, claims;
  float accountXp;
  uint64_t grown;  // a hash of gear and heroes with their levels
  // Values within his run.
  bool isInRun;
  float time, xp;
  int level, skillLevels, goldInRun, silverKeys, goldKeys, revives;
  uint64_t skills;  // a hash of all skills and their levels; RunState knows all the rest

  bool operator==(const Owned&) const = default;
  // Whether all that he had is still there. A gem that had just reached him may come again.
  bool HasAllOf(Owned before) const {
    if (xp < before.xp) before.xp = xp, before.level = level;
    return *this == before;
  }
  std::string ToText() const;
  // More of what he is given. Energy comes by itself, and what he picks up is kept when the run stops.
  bool HasMoreThan(const Owned& o) const {
    return gold > o.gold || gems > o.gems || runes > o.runes || keys > o.keys || tokens > o.tokens ||
           grown != o.grown || accountLevel > o.accountLevel || talents > o.talents || stage > o.stage ||
           waves > o.waves || claims > o.claims ||
           (o.skillLevels > 0 && (skillLevels > o.skillLevels || revives > o.revives));
  }
};

std::string Owned::ToText() const {
  return fmt::format(
      "[gold {}, gems {}, runes {}, energy {}, keys {}, tokens {}, level {} and {}, gears {} ({:x}), talents {}, stage "
      "{}, waves {}, claims {}; run {}: {:.2f} s, level {} and {}, skills {} ({:x}), gold {}, keys {} {}, revives {}]",
      gold, gems, runes, energy, keys, tokens, accountLevel, accountXp, gears, grown & 0xffff, talents, stage, waves,
      claims, isInRun, time, level, xp, skillLevels, skills & 0xffff, goldInRun, silverKeys, goldKeys, revives);
}

uint64_t HashOf(const std::string& text) { return std::hash<std::string>()(text); }  // to be added up in any order

void AddSkill(Owned& owned, const std::string& name, int level) {
  owned.skillLevels += level + 1;
  owned.skills += HashOf(name + std::to_string(level));
}

void AddGrown(Owned& owned) {
  for (const GearPtr& each : Saved<GearsData>().GetAllGear()) {
    owned.gears++;
    owned.grown += HashOf(fmt::format("gear {} {} {} {} {}", static_cast<int>(each->slot), each->archetypeIndex,
                                      each->GetCumRarity(), each->level, each->equipped));
  }
  for (const auto& [type, hero] : Saved<HeroesData>().heroesDict) {
    owned.grown += HashOf(
        fmt::format("hero {} {} {} {}", static_cast<int>(type), hero->GetLevel(), hero->GetStars(), hero->GetShards()));
  }
}

void ReadRecord(Owned& owned, const GameStateSaveData& run) {
  owned.time = run.gameTime, owned.level = run.level, owned.xp = run.xp;
  for (const auto& learned : {run.activeSkills, run.passiveSkills, run.evolveSkills}) {
    for (const auto& [name, level] : learned) AddSkill(owned, name, level);
  }
  owned.goldInRun = run.goldCollected, owned.revives = run.reviveCount;
  owned.silverKeys = run.silverKeysCollected, owned.goldKeys = run.goldKeysCollected;
}

void ReadRun(Owned& owned) {
  GameContext& game = Contexts::sharedInstance().game;
  GameStateContext& state = Contexts::sharedInstance().gameState;
  const GameEntity& hero = *game.playerEntity();
  owned.time = state.time().value, owned.level = hero.level().value, owned.xp = hero.xpAmount().value;
  for (const GameEntity* each : game.GetGroup(M::AnyOf({M::Skill, M::InitialSkill, M::EvolveSkill})).All()) {
    if (each->isEvolveSkill() && each->isEvolved()) AddSkill(owned, each->name().value, 0);
    if (!each->isEvolveSkill() && each->hasLevel()) AddSkill(owned, each->name().value, each->level().value);
  }
  owned.goldInRun = state.goldCollected().value, owned.revives = hero.reviveCount().value;
  owned.silverKeys = state.silverKeysCollected().value, owned.goldKeys = state.goldKeysCollected().value;
}

bool IsRunSeen() {
  const GameController* run = *GameController::instance;
  return run && run->IsSeen() && Contexts::sharedInstance().game.playerEntity();
}

Owned Now() {
  Owned owned;
  std::memset(&owned, 0, sizeof(owned));
  const auto& wallet = Saved<CurrencyData>();
  owned.gold = wallet.gold, owned.gems = wallet.gem, owned.runes = wallet.runes;
  for (const KeyList& each : {wallet.silverKeys, wallet.goldKeys, wallet.enchantedKeys, wallet.heroSmallKeys,
                              wallet.heroMegaKeys, Saved<MetaChestData>().keys}) {
    owned.keys += CurrencyData::CountKeys(each);
  }
  const auto& more = Saved<SecondaryCurrencyData>();
  owned.energy = more.energy;
  owned.tokens = more.GetToken(TokenType::REVIVE) + more.GetToken(TokenType::REROLL);
  const auto& player = Saved<ConvertedPlayerData>();
  owned.accountLevel = player.level, owned.accountXp = player.xp;
  AddGrown(owned);
  owned.talents = Saved<TalentsData>().GetTotalPermanentUpgradesCount();
  auto& stages = Saved<StageProgressData>();
  owned.stage = stages.GetLastUnlockedStageIndex();
  for (int i = 0; i <= owned.stage; i++) owned.waves += stages.GetStageProgress(i);
  owned.claims = stages.currentReward;
  const auto& run = Saved<GameStateSaveData>();
  owned.isInRun = run.IsBegun();
  if (!owned.isInRun) return owned;
  if (IsRunSeen()) {
    ReadRun(owned);
  } else if (run.available) {
    ReadRecord(owned, run);
  }
  // The level rises a moment after the last gem, also in a continued run.
  owned.level = std::max(owned.level, static_cast<int>(owned.xp / LevelUpSystem::kXpOfLevel));
  return owned;
}

// The time from a start of the game until it is killed, in memory that outlives it.
struct Life {
  Owned seen[kMostFrames * 2];
  int noted[kMostFrames * 2];  // a growing number in the preferences, for each entry of `seen`
  int count;
  int safe;             // index into `seen`: nothing from there on may be missing
  int soon[kStoredIn];  // what `safe` will be in the next frames, once it is stored
  int lastAlive;
  Owned shown;
  float bonuses;              // his bonuses when `shown` was noted
  int unsettled;              // frames until his last skills and states have taken effect
  bool hasContinued, isTold;  // isTold: he knows that nothing can be stored
  char fault[900];

  // Notes all that he owns, also what is stored before he has seen it.
  void See() {
    const Owned now = Now();
    if (count == std::ssize(seen) || (count > 0 && now == seen[count - 1])) return;
    noted[count] = engine::Preferences::GetInt(kNote) + (count > 0);
    engine::Preferences::SetInt(kNote, noted[count]);
    seen[count++] = now;
  }
  // Called after each frame. A run that stands still is safe, and a fall returns to the same offer.
  void Look() {
    safe = soon[0];
    std::shift_left(soon, soon + kStoredIn, 1);
    See();
    const Owned& now = seen[count - 1];
    if (now.HasMoreThan(shown)) soon[kStoredIn - 1] = count - 1;
    if (HasChanged(now)) unsettled = kReckonedIn;
    shown = now;
    bonuses = Bonuses();
    if (!IsRunSeen()) return;
    if (!(*GameController::instance)->GetPaused() && unsettled > 0) unsettled--;
    if (!IsDead()) lastAlive = count - 1;
    if ((*GameController::instance)->GetPaused()) soon[kStoredIn - 1] = std::max(soon[kStoredIn - 1], Newest());
  }
  bool IsUnsettled() const { return unsettled > 0 || HasChanged(Now()); }
  // An interruption or the end of the game saves everything at once.
  void BeCalledAway(bool quits = false) {
    See();
    quits ? engine::App::OnQuit().Raise("kills") : engine::App::OnPause().Raise("kills", true);
    GameStateContext& state = Contexts::sharedInstance().gameState;
    if (!state.hasRevive() && !state.hasGameOver()) safe = std::max(safe, Newest());  // a fallen hero has other rules
    for (int& each : soon) each = std::max(each, safe);
    if (!quits) engine::App::OnPause().Raise("kills", false);
  }

 private:
  static bool IsDead() { return IsRunSeen() && Contexts::sharedInstance().game.playerEntity()->isDead(); }
  int Newest() const { return IsDead() ? lastAlive : count - 1; }
  bool HasChanged(const Owned& now) const { return now.skills != shown.skills || Bonuses() != bonuses; }
  static float Bonuses() {
    if (!IsRunSeen()) return 0;
    GameContext& game = Contexts::sharedInstance().game;
    const auto forSeconds = M::AnyOf({M::DoubleDamageBuff, M::DoubleXpBuff, M::BerserkBuff, M::OverchargedBuff});
    const int ending = game.GetGroup(M::Of(forSeconds).AllOf({M::Destroyed})).Count();
    const GameEntity& hero = *game.playerEntity();
    return 1000 * static_cast<float>(ending) + hero.bonusCooldownReduction().value + hero.bonusCritChance().value +
           hero.bonusDamageMultiplier().value + hero.bonusDamageReduction().value + hero.bonusDodge().value +
           hero.bonusHpRegen().value + hero.bonusLootRadius().value + hero.bonusMovementSpeed().value +
           hero.bonusXpMultiplier().value;
  }
};
Life* life = nullptr;

[[noreturn]] void Fail(const std::string& fault) { throw std::runtime_error(fault); }

void ExpectAllOf(const Life& before, const Owned& now) {
  for (int i = before.safe; i < before.count; i++) {
    if (before.seen[i] != now) continue;
    if (engine::Preferences::GetInt(kNote) < before.noted[i]) Fail("the preferences are older than the save");
    return;
  }
  for (int i = 0; i < before.safe; i++) {
    if (before.seen[i] != now) continue;
    if (now.HasAllOf(before.seen[before.safe])) return;
    Fail("lost: " + before.seen[before.safe].ToText() + "\n  is back at " + now.ToText());
  }
  Fail("he never had " + now.ToText() + "\n  but " + before.seen[before.safe].ToText() + "\n  to " +
       before.seen[before.count - 1].ToText());
}

// The states of a run each time that it was saved, a line each.
class StoredRuns {
 public:
  // Deletes the stored runs, but for the one that goes on.
  static void Begin() {
    std::filesystem::create_directory(Folder());
    const auto& run = Saved<GameStateSaveData>();
    for (const auto& each : std::filesystem::directory_iterator(Folder())) {
      if (!run.available || each.path() != PathOf(run.gameTime)) std::filesystem::remove(each.path());
    }
  }
  static void Keep() {
    GameStateContext& state = Contexts::sharedInstance().gameState;
    if (!IsRunSeen()) return;
    Json run = RunState::Now();
    if (life->IsUnsettled()) run.Set("unsettled", Json::Object());
    std::ofstream(PathOf(state.time().value), std::ios::app) << run.ToText() << "\n";
  }
  // What has changed since the last stored run, unless it equals another one.
  static std::string FindChange() {
    const Json now = RunState::Now();
    std::ifstream stored(PathOf(Contexts::sharedInstance().gameState.time().value));
    std::string change = "nothing was stored then";
    for (std::string line; !change.empty() && std::getline(stored, line);) {
      change = RunState::FindChange(Json::Parse(line), now);
    }
    return change;
  }

 private:
  static std::string Folder() { return engine::Files::PersistentFolder() + "/runs"; }
  static std::string PathOf(float time) { return fmt::format("{}/{}", Folder(), time); }
};

// The player's possessions each time that they were saved, a line each.
class Accounts {
 public:
  static void Begin() {
    std::filesystem::remove(Path());
    Keep();
  }
  static void Keep() { std::ofstream(Path(), std::ios::app) << AllOwned().ToText() << "\n"; }
  // From now on no older state may come back.
  static void BeSure() {
    const std::string next = Path() + ".next";
    std::ofstream(next) << AllOwned().ToText() << "\n";
    std::filesystem::rename(next, Path());
  }
  // What differs between two accounts, without what each start works out anew.
  static std::string Tell(const Json& before, const Json& now) {
    constexpr std::string_view kWorkedOut[] = {
        "  TrackingEventData.sessionCount", "  TutorialData.show", "  MetaChestData.last",
        "  FeatureUnlockData.newFeaturePopup", "  SettingsSaveData.lastSavedQualitySettings",
        "  ConvertedPlayerData.currentStageWallInfo",
        // Each start forgets races that no calendar names, as this one, and towers that are over.
        "  SecondaryCurrencyData.eventCollectableDropCooldowns.kills-race",
        "  SecondaryCurrencyData.towerOfFortuneClimbs.tower", "  ConvertedPlayerData.usedSkills: [Frostbolt] > nothing",
        "  ConvertedPlayerData.usedSkills: nothing > [Frostbolt]"};
    std::istringstream lines(TellChanges(before, now));
    std::string told;
    for (std::string line; std::getline(lines, line);) {
      if (std::ranges::none_of(kWorkedOut, [&line](auto each) { return line.starts_with(each); })) told += line + "\n";
    }
    return told;
  }
  static void Expect() {
    const Json now = Json::Parse(AllOwned().ToText());
    std::ifstream stored(Path());
    std::string least;
    for (std::string line; std::getline(stored, line);) {
      const std::string changes = Tell(Json::Parse(line), now);
      if (changes.empty()) return;
      if (least.empty() || changes.size() < least.size()) least = changes;
    }
    if (!least.empty()) Fail("what he owns isn't what was stored:\n" + least);
  }

 private:
  static std::string Path() { return engine::Files::PersistentFolder() + "/accounts"; }
};

// A run that is continued. The screen wasn't touched yet: no time passes, and nothing may have changed.
class LastRun {
 public:
  LastRun() {
    if (Saved<GameStateSaveData>().available) stored = engine::ToJson(Saved<GameStateSaveData>());
  }

  // After each frame. In its first moment a new snapshot holds what was stored; then the enemies have entered, too.
  void Compare() {
    Contexts& contexts = Contexts::sharedInstance();
    const GameController* const controller = *GameController::instance;
    if (stored.IsNull() || !controller || !controller->IsBuilt() || !contexts.gameState.hasWave()) return;
    const auto time = static_cast<float>(stored.Find("gameTime")->AsNumber());
    if (!RunKind::Current().isContinued) return void(stored = {});  // he has begun another run
    isTouched = isTouched || !engine::Pointer::Touches().empty();
    if (const float now = contexts.gameState.time().value; now != time) {
      if (!isSame) Fail(fmt::format("the run's clock shows {} s and not {}", now, time));
      if (Saved<GameStateSaveData>().tries > 0) Fail("a run that goes on counts as one that fails to");
      if (!isTouched) Fail("the run goes on before he touches the screen");
      return void(stored = {});  // he plays on: the stored run is out of date
    }
    if (!IsReadyForItsMap()) Fail("whom the map of his run leads to isn't there");
    if (isSame && !HaveEntered()) return;
    const std::string change = isSame ? StoredRuns::FindChange() : FindChange();
    if (!change.empty()) Fail((isSame ? "not as it was when it was stored: " : "not as it was: ") + change);
    if (std::exchange(isSame, true)) stored = {};
  }

 private:
  std::string FindChange() const {
    GameStateSaveData snapshot = Saved<GameStateSaveData>();  // a copy: the player's record stays as it is
    snapshot.SaveNew(Contexts::sharedInstance().game, Contexts::sharedInstance().gameState, true);
    return FindDifference(WithoutUnsettled(stored), WithoutUnsettled(engine::ToJson(snapshot)), "run");
  }
  // Without what is settled only some moments after the run goes on: how far away things are, the wave that begins
  // again, levels for which he has the gems, stacks whose time has come, guardians who have fallen, and that and how
  // often this was tried. Of enemies, who still enter, only the number counts.
  static Json WithoutUnsettled(Json run) {
    for (const char* key : {"tries", "gameStart", "isWaveToBegin", "zadaNoHitStack", "zadaNoHitTickTime",
                            "zadaNoDamageStack", "zadaNoDamageTickTime"})
      run.Remove(key);
    const auto number = [&run](const char* key) { return run.Find(key)->AsNumber(); };
    run.Set("level", std::max(number("level"), std::floor(number("xp") / LevelUpSystem::kXpOfLevel)));
    for (Json& each : run.Find("entitySaveData")->AsList()) {
      each.Remove("floatParams");
      const bool isRing = each.Find("type")->AsText() == "GuardianSpawner";
      if (isRing && !each.Find("boolParams")->AsList()[0].AsBool()) each.Remove("doubleParams");
    }
    const Json::List& enemies = run.Find("enemyEntitySaveData")->AsList();
    const auto waiting = std::ranges::count_if(enemies, [](const Json& each) {
      return each.Find("inSpawnPool")->AsBool() || each.Find("isDelayed")->AsBool();
    });
    run.Set("waitingEnemies", static_cast<int>(waiting));
    run.Set("enemyEntitySaveData", static_cast<int>(enemies.size()));
    return run;
  }
  // Whether all that the map leads to is there: nothing is loaded during play.
  static bool IsReadyForItsMap() {
    GameStateContext& run = Contexts::sharedInstance().gameState;
    const EncounterType leadsTo = run.hasEncounterType() ? run.encounterType().value : EncounterType::count;
    return (leadsTo != EncounterType::BOSS || run.hasMegaBossData()) &&
           (leadsTo != EncounterType::GUARDIAN || run.hasGuardianData());
  }
  static bool HaveEntered() {
    const auto enemies = Contexts::sharedInstance().game.GetGroup(M::Savable.NoneOf({M::SpawnPool, M::Delayed}));
    return std::ranges::all_of(enemies.All(), [](const GameEntity* each) { return each->hasHealth(); });
  }
  Json stored;
  bool isSame = false;  // whether the run is the same except for its enemies
  bool isTouched = false;
};

// ---- The game

// Each player has another hero, with all perks and his ultimate.
void ChooseHero(int player) {
  constexpr int kStars = 5, kLevel = 80;
  auto& heroes = Saved<HeroesData>();
  const engine::List<HeroType>& types = heroes.AvailableHeroTypes();
  const HeroType type = types[player % types.Count()];
  const auto hero = std::make_shared<Hero>(type, true, kStars, kLevel);
  heroes.heroesDict[type] = hero;
  hero->LoadData();
  heroes.SelectHero(type);
  heroes.SetDirty();
}

// Gives a player much of everything, after a few moments of play.
void GiveMuch() {
  Saved<SecondaryCurrencyData>().energy = 10000;  // enough that none comes back by itself
  Saved<SecondaryCurrencyData>().GainToken(TokenType::REVIVE, 2);
  Saved<SecondaryCurrencyData>().GainToken(TokenType::REROLL, 2);
  Saved<CurrencyData>().gem = 3000;
  for (int i = 0; i < kStages; i++) Saved<StageProgressData>().UnlockNextStage();
  for (Savable* each : std::initializer_list<Savable*>{&Saved<SecondaryCurrencyData>(), &Saved<CurrencyData>(),
                                                       &Saved<StageProgressData>()}) {
    each->SetDirty();
  }
  SaveLoadManager::SaveAllDirty();
}

// Fuses two spells, unless either has been fused already.
void Fuse(GameContext& game, engine::RandomGenerator& random) {
  const std::vector<GameEntity*> all = game.GetGroup(M::EvolveSkill.NoneOf({M::Evolved})).Copy();
  if (all.empty()) return;
  GameEntity& wanted = *all[static_cast<size_t>(random.Range(0, static_cast<int>(all.size())))];
  const Spell pair(wanted);
  if (pair.Source(0).isEvolved() || pair.Source(1).isEvolved()) return;
  SpellTrial::Teach(EntityUtils::StringToSkillType(wanted.name().value), 0);
  (*GameController::instance)->SaveSoon();  // every card saves the run
}

// Raises all that a run counts, each by another number, so that exchanged values are noticed.
void CountMuch(GameStateContext& state, engine::RandomGenerator& random) {
  const auto countMore = [&random](auto& run) {
#define COUNT(Component, component, field)                                   \
  if constexpr (std::string_view(#Component).starts_with("Total") &&         \
                requires { run.Replace##Component(run.component().field); }) \
    run.Replace##Component(run.component().field + random.Range(1, 100));
    GameStateValues(COUNT)
#undef COUNT
  };
  countMore(state);
  Boxes::LetKindsRest(state);
}

void SendFlocks(GameStateContext& state, engine::RandomGenerator& random) {
  SwarmSaveData flocks;
  flocks.count = random.Range(2, 9);
  flocks.cooldown = 5;
  flocks.lastActiveTime = state.time().value;
  flocks.LoadEntity(state);
}

// Gives a shrine's blessing, unless the run has one already.
void BeBlessed(GameEntity& hero, engine::RandomGenerator& random) {
  const int kind = random.Range(0, 3);
  GameStateContext& run = Contexts::sharedInstance().gameState;
  if (run.hasEncounterType() && run.encounterType().value == EncounterType::BLESSING) return;
  if (kind == 0) EntityUtils::AddPermaDamage(hero, 0.1f), hero.isDamageBlessing(true);
  if (kind == 1) EntityUtils::AddPermaSpeed(hero, 0.05f), hero.isSpeedBlessing(true);
  if (kind == 2 && !hero.isHealthBlessing()) {
    hero.ReplaceMaxHealth(1.5 * hero.maxHealth().value);
    hero.isHealthBlessing(true);
  }
}

// A boss or a horde is next, unless a boss has come or is about to.
void GoToSpecialWave(GameStateContext& state) {
  const auto& waves = state.stageData().value->stageWaveData;
  const int now = state.wave().value;
  for (int wave = now; wave < waves.Count(); wave++) {
    if (waves[wave].isBoss && wave <= now + 1) return;
    if (wave > now + 1 && (waves[wave].isBoss || waves[wave].isHorde)) return state.ReplaceWave(wave - 1);
  }
}

// The place of something that a badge points to: a chest, the map, or where that leads.
std::optional<engine::Vec2> FindSight(GameContext& game) {
  for (const GameEntity* each :
       game.GetGroup(M::AllOf({M::Tracked, M::Position}).NoneOf({M::StopTracking, M::Destroyed})).All()) {
    return engine::Vec2(each->position().value);
  }
  return {};
}

// Makes events happen much more often than in a usual run.
void LetHappen(engine::RandomGenerator& random, Kills::Moment moment) {
  if (SaveLoadManager::IsTutorialActive() || !IsRunSeen() || (*GameController::instance)->GetPaused()) return;
  GameContext& game = Contexts::sharedInstance().game;
  GameStateContext& state = Contexts::sharedInstance().gameState;
  GameEntity& hero = *game.playerEntity();
  const auto isDue = [&random](float seconds) { return random.Value() < static_cast<float>(kFrame) / seconds; };
  if (isDue(4)) hero.ReplaceXpAmount(hero.xpAmount().value + 100 * static_cast<float>(random.Range(1, 3)));
  if (isDue(4)) state.ReplaceGoldCollected(state.goldCollected().value + 1);
  if (isDue(5)) state.ReplaceSilverKeysCollected(state.silverKeysCollected().value + 1);
  if (isDue(9)) state.ReplaceGoldKeysCollected(state.goldKeysCollected().value + 1);
  for (int chests = isDue(10) ? random.Range(1, 4) : 0; chests > 0; chests--) {
    GameEntity& chest = *game.CreateEntity();
    chest.AddPosition(hero.position().value);
    SkillChests::Make(chest, random.Range(0, 2) == 0);
  }
  if (isDue(10) && !hero.isDead()) Fuse(game, random);  // after a fall nobody chooses cards
  if (isDue(10)) CountMuch(state, random);
  if (isDue(10)) SendFlocks(state, random);
  if (isDue(10)) BeBlessed(hero, random);
  if (isDue(5)) {
    GameEntity& pickup = *game.CreateEntity();
    pickup.AddPosition(hero.position().value + engine::Vec3(static_cast<float>(random.Range(3, 9)), 0, 0));
    constexpr PowerupKind kKinds[] = {PowerupKind::Gold, PowerupKind::Health, PowerupKind::Magnet};
    Pickups::Make(pickup, kKinds[random.Range(0, static_cast<int>(std::size(kKinds)))]);
  }
  if (const auto ulti = game.ultiEntity(); ulti && isDue(5)) {  // the ultimate is charged
    ulti->ReplaceCount(ulti->maxCharge().value);
    ulti->isReady(true), ulti->isMaxed(true);
  }
  if (const auto guardian = game.GetGroup(M::Guardian.NoneOf({M::Destroyed})).Copy(); !guardian.empty() && isDue(3))
    guardian.front()->gettingDestroyed(true);
  if (state.hasEncounterWave() && isDue(5)) state.ReplaceEncounterWave(1);  // the next to fall leaves the map
  if (moment != Kills::Moment::NewStage && state.hasWave() && isDue(20)) GoToSpecialWave(state);
  if (isDue(moment == Kills::Moment::Fall ? 5 : 20)) StrikeDown(hero, "ingame_floating_oneShot");
  const bool comesAfterRun = moment >= Kills::Moment::NewStage && moment <= Kills::Moment::Dress;
  if (!isDue(comesAfterRun ? 5 : 60) || state.hasGameOver() || hero.isDead()) return;
  if (moment == Kills::Moment::NewStage) state.ReplaceWave(StageData::kWaves - 1);
  state.SetGameOver(true, false);
}

bool IsNow(Kills::Moment moment) {
  using enum Kills::Moment;
  if (moment == Prize) return !ChestPopup::IsDone();
  if (moment == Loading) return *SceneTransitionManager::Loading;
  if (moment == Home) return !Contexts::sharedInstance().game.playerEntity() && !*SceneTransitionManager::Loading;
  if (moment == Purse) return OrvellFlowHandler::IsFlowing();
  if (moment == NewStage) return Saved<StageProgressData>().showNewStagePopup && (IsNow(Results) || IsNow(Home));
  if (!IsRunSeen()) return false;
  if (moment == Tutorial) return true;
  if (moment == Cards) return (*OfferedSkills::instance)->IsOpen();
  if (moment == Chest) return (*InGameUIManager::instance)->slotMachineUI->IsOpen();
  if (moment == Fall) return Contexts::sharedInstance().game.playerEntity()->isDead();
  if (moment == Advert) return AdvertScreen::Get().page->isOpen;
  if (moment == Results) return Contexts::sharedInstance().gameState.hasGameOver();
  return moment == Fight && !(*GameController::instance)->GetPaused();
}

[[noreturn]] void Die() {
  kill(getpid(), SIGKILL);
  for (;;) pause();
}

// Fails if there is anything that no save would ever contain.
void ExpectAllSaved() {
  if (const std::string unsaved = FindUnsaved(); !unsaved.empty()) Fail("no save has " + unsaved);
}

// Nothing can be saved for a moment. Once there is room again all gains must be saved.
class FullDisk {
 public:
  void Go(engine::RandomGenerator& random, bool isAtHome) {
    if (IsFull()) {
      if (random.Range(0, 10) > 0) return;
      End();
      Saved<CurrencyData>().GainRune(ContextCategory::Null, 1);
      rest = 2 * kStoredByItself;
    } else if (IsWatched()) {
      rest--;
    } else if (isAtHome && random.Range(0, 10) == 0) {
      std::error_code isInUse;
      if (std::filesystem::create_directory(Blocked(), isInUse)) log.emplace();  // failing saves are logged
    }
  }
  bool IsFull() const { return log.has_value(); }
  bool IsWatched() const { return rest > 0; }  // true: no other save may happen meanwhile
  void End() {
    if (!IsFull()) return;
    std::filesystem::remove(Blocked());
    const auto refused =
        std::erase_if(log->lines, [](const auto& each) { return each.text.find(Blocked()) != std::string::npos; });
    Program::ExpectNoFaults(*log);
    if (refused > 0 && !life->isTold) Fail("he isn't told that nothing can be stored");
    life->isTold = false;
    log.reset();
    ExpectAllSaved();
  }

 private:
  // The name under which a new save is written before it replaces the old one.
  static std::string Blocked() { return engine::Files::PersistentFolder() + "/" + SavePrefix::kSaveFile + ".new"; }
  std::optional<engine::Log::Capture> log;
  int rest = 0;  // frames that it still lasts
};

// In the menu all gains are saved automatically.
class Autosaves {
 public:
  void Look(bool isMeantTo) {
    const bool hasChanged = std::ranges::any_of(AllRecords(), [](const auto& each) { return each.second->IsDirty(); });
    unsaved = isMeantTo && hasChanged ? unsaved + 1 : 0;
    if (unsaved > kStoredByItself) Fail("what he gets at home isn't stored by itself");
  }

 private:
  int unsaved = 0;  // frames since something unsaved was gained
};

// A run that is given up after an interruption still pays its rewards.
class Declined {
 public:
  void Look() {
    const auto& run = Saved<GameStateSaveData>();
    if (std::exchange(couldGoOn, run.available && !*GameController::instance) && !run.IsBegun()) {
      ExpectPaid(purse, gold, accountLevel);
      if (Saved<StageProgressData>().GetStageProgress(stage) < wave)
        Fail("how far a run came that he gave up is forgotten");
    }
    purse = Saved<CurrencyData>().gold, accountLevel = Saved<ConvertedPlayerData>().level;
    gold = static_cast<float>(run.goldCollected), stage = run.stageId, wave = run.waveCount;
  }

 private:
  bool couldGoOn = false;
  float purse = 0, gold = 0;
  int accountLevel = 0, stage = 0, wave = 0;
};

// In the menu, now and then, everything is first checked to be saved.
[[noreturn]] void Leave(engine::RandomGenerator& random) {
  if (IsNow(Kills::Moment::Home) && random.Range(0, 4) == 0) ExpectAllSaved();
  if (random.Range(0, 4) == 0) life->BeCalledAway(true);
  Die();
}

// Ends the process at one of the steps of writing a file in that folder.
void DieWhileWriting(const std::string& folder, int steps) {
  const int changes = inotify_init1(IN_CLOEXEC);
  inotify_add_watch(changes, folder.c_str(), IN_ALL_EVENTS);
  std::thread([changes, steps] {
    alignas(inotify_event) char buffer[4096];
    for (int left = steps; left > 0;) {
      const ssize_t size = read(changes, buffer, sizeof(buffer));
      for (ssize_t at = 0; at < size && left > 0; left--) {
        at += static_cast<ssize_t>(sizeof(inotify_event) + reinterpret_cast<inotify_event*>(buffer + at)->len);
      }
    }
    Die();
  }).detach();
}

// For how many frames that moment may last, at most: an advert is over after three seconds and a tap.
int LengthOf(Kills::Moment moment) {
  using enum Kills::Moment;
  if (moment == Fight || moment == Tutorial) return 1200;
  if (moment == Advert) return 105;
  return moment == Home || (moment >= Fusion && moment <= Dress) ? 8 : 40;
}

[[noreturn]] void PlayUntilKilled(const std::string& folder, Kills::Moment moment, int seed,
                                  engine::Log::Capture& log) {
  LastRun lastRun;
  engine::RandomGenerator random(seed);
  int left = random.Range(0, LengthOf(moment));  // frames of that moment
  if (moment == Kills::Moment::Saving) DieWhileWriting(folder, random.Range(1, 150));
  if (moment == Kills::Moment::Telling) DieWhileWriting(folder + "/events", random.Range(1, 60));
  Errands errands(random, moment);
  Pilot pilot(Pilot::Manner::Gathers, seed);
  FullDisk fullDisk;
  Autosaves autosaves;
  RunSense sense;
  Declined declined;
  const bool seesSights = random.Range(0, 2) == 0, getsCalls = random.Range(0, 2) == 0;
  bool isAtHome = false;
  for (int frame = 0;;) {
    pilot.quits = random.Range(0, 5) == 0;
    pilot.getsUp = random.Range(0, 5) != 0;
    pilot.PlayRun([&] {
      LetHappen(random, moment);
      if (seesSights) pilot.goal = FindSight(Contexts::sharedInstance().game);
      errands.Go(IsNow(Kills::Moment::Home) && !Saved<GameStateSaveData>().IsBegun());  // else home asks about the run
      engine::App::Step(kFrame);
      Program::ExpectNoFaults(log);
      sense.Look();
      declined.Look();
      life->Look();
      lastRun.Compare();
      const bool wasAtHome = std::exchange(isAtHome, IsNow(Kills::Moment::Home));
      if (wasAtHome && !isAtHome) {  // he has closed all popups
        fullDisk.End();
        ExpectAllSaved();
      }
      if (moment != Kills::Moment::Saving && moment != Kills::Moment::Telling) fullDisk.Go(random, isAtHome);
      autosaves.Look(isAtHome && !fullDisk.IsFull());
      if (getsCalls && !fullDisk.IsFull() && !fullDisk.IsWatched() && random.Range(0, isAtHome ? 5 : 300) == 0) {
        life->BeCalledAway();
        Accounts::BeSure();
      }
      if (Popups::Opened("popups/results") && Saved<GameStateSaveData>().IsBegun())
        Fail("a run that has ended could be gone on with");
      if (IsRunSeen()) life->hasContinued = true;
      if ((IsNow(moment) || errands.HasDone(moment)) && !fullDisk.IsWatched() && left-- <= 0) {
        fullDisk.End();
        Leave(random);
      }
      if (++frame < kMostFrames) return;
      if (moment == Kills::Moment::Advert) Leave(random);  // nobody has offered him one
      Fail("the moment never comes");
    });
  }
}

// Only the first life begins with the tutorial.
Kills::Moment MomentOf(int life, int seed) {
  const int others = static_cast<int>(Kills::Moment::count) - 1;
  return life == 0 ? Kills::Moment::Tutorial : static_cast<Kills::Moment>(1 + (life + seed) % others);
}

[[noreturn]] void Live(const std::string& folder, const Life* before, int number, int player) {
  try {
    const int seed = 1000 * player + number;
    engine::Random::Seed(seed);
    engine::Log::Capture log;
    Program::Start(folder);
    Program::ExpectNoFaults(log);
    EventFile::Begin();
    if (before) ExpectAllOf(*before, Now());
    if (number > 0) Accounts::Expect();
    Errands::BeginSeason();
    if (!Errands::Begin()) Fail("a race has paid twice");
    Accounts::Begin();
    if (number == 0) ChooseHero(player);
    if (number == 1) GiveMuch();
    auto& stages = Saved<StageProgressData>();
    Kills::Moment moment = MomentOf(number, player);
    const bool hasWonAll = stages.GetLastUnlockedStageIndex() == SaveLoadManager::Refs().GetStageCount() - 1;
    if (moment == Kills::Moment::NewStage && hasWonAll) moment = Kills::Moment::Results;  // no stage is left to open
    if (moment != Kills::Moment::NewStage && !Saved<GameStateSaveData>().IsBegun())
      stages.TryChangeCurrentStage(number % (stages.GetLastUnlockedStageIndex() + 1));
    if (engine::FolderLock().Take(engine::Files::PersistentFolder() + "/lock"))
      Fail("a second game may write into his files");
    orvell::OrvellFramework::Settings().randomEncounterChance = 100;  // so that each run has a map to find
    Saved<AdData>().GetRewardedAdData(RewardedType::Reroll).GainMaxAttempts();
    if (number % 2 == 0) Saved<AdData>().GetRewardedAdData(RewardedType::Revive).GainMaxAttempts();  // else by gems
    StoredRuns::Begin();
    Accounts::Keep();
    SaveLoadManager::OnSave->Add([] {
      life->See();
      StoredRuns::Keep();
      Accounts::Keep();
    });
    SaveLoadManager::OnUnsaved->Add([] { life->isTold = true; });
    life->See();
    life->shown = life->seen[0];
    PlayUntilKilled(folder, moment, seed, log);
  } catch (const std::exception& e) {
    std::strncpy(life->fault, e.what(), sizeof(life->fault) - 1);
    _exit(1);
  }
}

// From a start of the game until it is killed. Returns what went wrong.
std::string LiveOnce(const std::string& folder, const Life* before, int number, int player) {
  *life = {};
  const pid_t child = fork();
  if (child < 0) throw std::runtime_error("no process can be made");
  if (child == 0) Live(folder, before, number, player);
  int status = 0;
  waitpid(child, &status, 0);
  if (*life->fault) return life->fault;
  if (!WIFSIGNALED(status)) return "the game ended by itself";
  return WTERMSIG(status) == SIGKILL ? "" : "the game crashed";
}

void CopyFiles(const std::filesystem::path& from, const std::filesystem::path& to) {
  std::filesystem::remove_all(to);
  if (std::filesystem::exists(from)) std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
}

class Lives {
 public:
  Lives() : memory(mmap(nullptr, kSize, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) {}
  ~Lives() { munmap(memory, kSize); }
  Life* operator[](int number) const { return static_cast<Life*>(memory) + number % 2; }

 private:
  static constexpr size_t kSize = 2 * sizeof(Life);
  void* const memory;
};

}  // namespace

Kills::Report Kills::Play(const std::string& folder, int kills, int seed) {
  const Lives lives;
  const std::string before = folder + "-before";
  Report report;
  std::fflush(stdout);
  for (int i = 0; i <= kills && !*report.fault; i++) {  // the last start only checks what is there
    life = lives[i];
    CopyFiles(folder, before);
    const std::string fault = LiveOnce(folder, i > 0 ? lives[i + 1] : nullptr, i, seed);
    if (!fault.empty()) {
      const std::string kept = std::filesystem::temp_directory_path() / fmt::format("kills-{}-{}", seed, i);
      CopyFiles(before, kept);
      const char* const last = i > 0 ? kNames[static_cast<int>(MomentOf(i - 1, seed))] : "nothing";
      std::snprintf(report.fault, sizeof(report.fault), "player %d, killed %d times, last in: %s\n  %s\n  again: %s",
                    seed, i, last, fault.c_str(), kept.c_str());
    }
    report.kills[static_cast<int>(MomentOf(i, seed))]++;
    report.continuedRuns += i > 0 && life->hasContinued && life->seen[0].isInRun;
  }
  std::filesystem::remove_all(before);
  return report;
}

std::string Kills::PlayAgain(const std::string& folder, const std::string& kept) {
  const Lives lives;
  life = lives[0];
  int player = 0, number = 0;
  const std::string name = std::filesystem::path(kept).filename();
  if (std::sscanf(name.c_str(), "kills-%d-%d", &player, &number) != 2) return "no life was kept there";
  CopyFiles(kept, folder);
  return LiveOnce(folder, nullptr, number, player);
}
