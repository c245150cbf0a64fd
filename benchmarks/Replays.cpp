#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "Bench.h"
#include "Plans.h"
#include "Processes.h"
#include "Runs.h"
#include "app/PlayerStart.h"
#include "app/Recording.h"
#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/core/Random.h"
#include "partners/analytics/EventFile.h"
#include "partners/analytics/OrvellAnalytics.h"
#include "player/config/GameSettings.h"
#include "player/config/StageData.h"
#include "player/items/GearsData.h"
#include "player/skills/EntityUtils.h"
#include "run/RecordedRun.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SpellTrial.h"
#include "run/state/GameStateSaveData.h"
#include "run/ultimates/UltiTrial.h"

namespace fs = std::filesystem;

namespace {

constexpr int kFrameRates[] = {20, 24, 30, 45, 60, 90, 120, 144};
constexpr double kMostSeconds = 100;
constexpr const char* kBuilds[] = {"develop", "release"};

const fs::path kGame = GAME_FOLDER, kFolder = kGame / "build/replays";

struct Skills {
  char names[400];  // separated by spaces
};

struct Repeat {
  uint64_t recorded, replayed[2];
};

std::string SaveOf(int run) { return kFolder / fmt::format("{}.save", run + 1); }
std::string InputOf(int run) { return kFolder / fmt::format("{}.input", run + 1); }

// He was interrupted in a run, somewhere between the first wave and the last. In it he has an ultimate, two spells that
// became one, another spell and a weapon: each has its turn.
void PrepareSave(int run, const Plan& plan, Skills& skills) {
  engine::Random::Seed(run);
  Runs::ComeTo(plan.stage);
  const std::vector<UltiType> ultis = UltiTrial::All();
  const UltiType ulti = ultis[static_cast<size_t>(run) % ultis.size()];
  UltiTrial::Choose(ulti, 5);
  const int weapons = SaveLoadManager::Refs().itemSettings.itemArchetypes.At(ItemSlot::Weapon).Count();
  const auto weapon = std::make_shared<Gear>();
  weapon->slot = ItemSlot::Weapon, weapon->archetypeIndex = run % weapons;
  Saved<GearsData>().equippedGears[static_cast<size_t>(ItemSlot::Weapon)] = weapon;
  Saved<GearsData>().SetDirty();
  Runs::Play();
  Contexts& contexts = Contexts::sharedInstance();
  const auto step = [] { engine::App::Step(1 / 30.0); };
  while (!contexts.gameState.hasWave()) step();
  SpellTrial::Teach(EntityUtils::StringToSkillType(plan.pair), 0);
  const auto spells = contexts.game.GetGroup(GameMatcher::AllOf({GameMatcher::Active, GameMatcher::Skill}));
  GameEntity& another = *spells.At(run % spells.Count());
  if (!another.hasLevel()) another.ReplaceLevel(run % 6);
  contexts.gameState.ReplaceWave(run * 7 % StageData::kWaves);
  for (int i = 0; i < 30; i++) step();
  engine::App::OnPause().Raise("replays", true);
  fs::copy(Runs::Folder(), SaveOf(run), fs::copy_options::recursive);
  const auto& stored = Saved<GameStateSaveData>();
  std::string names = engine::EnumName(ulti) + " ";
  for (const auto& learned : {stored.activeSkills, stored.evolveSkills}) {
    for (const auto& [name, level] : learned) names += name + " ";
  }
  std::snprintf(skills.names, sizeof(skills.names), "%s", names.c_str());
}

void TakeSave(int run) {
  Runs::Forget();
  fs::copy(SaveOf(run), Runs::Folder(), fs::copy_options::recursive);
  Runs::SetUp(Runs::Folder());
}

uint64_t ReplayIn(const std::string& build, int run) {
  const std::string program = kGame / "build" / build / "game";
  FILE* const game = popen((program + " --save " + SaveOf(run) + " --replay " + InputOf(run)).c_str(), "r");
  unsigned long long hash = 0;
  const bool isRead = game && std::fscanf(game, "%llx", &hash) == 1;
  if (!game || pclose(game) != 0 || !isRead)
    throw std::runtime_error("the " + build + " build can't replay " + InputOf(run));
  return hash;
}

void BeginTelling() {
  EventFile::Begin();
  PlayerStart::Begin();
}
void BeginSilently() {
  PlayerStart::Begin();
  orvell::OrvellAnalytics::Remove();
}

void Record(int run, Repeat& repeat) {
  TakeSave(run);
  const auto manner = run % 4 == 0 ? Pilot::Manner::Flees : Pilot::Manner::Gathers;
  const int frameRate = kFrameRates[static_cast<size_t>(run) % std::size(kFrameRates)];
  repeat.recorded = RecordRun(InputOf(run), manner, run + 1, frameRate, &BeginTelling, kMostSeconds);
  for (int i = 0; i < 2; i++) repeat.replayed[i] = ReplayIn(kBuilds[i], run);
}

// Skills that no run had. Ultimates aren't missing, since each has its turn.
std::string Missing(const std::vector<Skills>& all) {
  std::string had = " ", missing;
  for (const Skills& each : all) had += each.names;
  const AllSkills::Names names = AllSkills::OfDefinitions();
  for (const auto& kind : {names.active, names.evolved}) {
    for (const std::string& name : kind) missing += had.find(" " + name + " ") == std::string::npos ? " " + name : "";
  }
  return missing;
}

}  // namespace

bool TellReplays(int count, const std::string& stages) {
  fs::remove_all(kFolder);
  fs::create_directories(kFolder);
  const auto [first, last] = Runs::Stages(stages);
  const std::vector<Plan> plans = Plan::Make(first, last, count);
  const int runs = static_cast<int>(plans.size());
  const auto skills =
      Gather<Skills>(runs, [&](int run, Skills& had) { PrepareSave(run, plans[static_cast<size_t>(run)], had); });
  const auto repeats = Gather<Repeat>(runs, &Record);
  const auto silent = Gather<uint64_t>(runs, [](int run, uint64_t& hash) {
    TakeSave(run);
    hash = Replay(InputOf(run), &BeginSilently);
  });
  bool allRepeat = true;
  for (int run = 0; run < runs; run++) {
    const Repeat& each = repeats[static_cast<size_t>(run)];
    std::string differs;
    for (int i = 0; i < 2; i++) {
      if (each.replayed[i] != each.recorded) differs += std::string(" ") + kBuilds[i];
    }
    if (silent[static_cast<size_t>(run)] != each.recorded) differs += " without analytics";
    allRepeat = allRepeat && differs.empty();
    std::printf(
        "%2d  stage %2d, %3d frames a second  %016llx  %s  %s\n", run + 1, plans[static_cast<size_t>(run)].stage + 1,
        kFrameRates[static_cast<size_t>(run) % std::size(kFrameRates)], static_cast<unsigned long long>(each.recorded),
        differs.empty() ? "repeats" : ("differs:" + differs).c_str(), skills[static_cast<size_t>(run)].names);
  }
  const std::string missing = Missing(skills);
  if (!missing.empty()) std::printf("none had%s\n", missing.c_str());
  return allRepeat;
}
