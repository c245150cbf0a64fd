#include "AtHome.h"
#include "base/save/SaveLoadManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/ui/Button.h"
#include "engine/ui/RecyclingList.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/races/EventScreens.h"
#include "menu/races/TournamentEventHandler.h"
#include "menu/shell/HomeIcons.h"
#include "menu/tower/TowerOfFortuneOnGoingPopup.h"
#include "partners/brennet/EventRhythm.h"
#include "player/events/Fair.h"
#include "player/progress/BattlePassData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

// Home, with a season of the pass that has begun.
BattlePassData& BeginSeason() {
  AtHome::Begin();
  Saved<TrackingEventData>().stageAttempts = {300};
  AtHome::LogInToEvents();
  auto& pass = Saved<BattlePassData>();
  if (!pass.IsInitialized()) throw Error("there is no season");
  pass.StartPopupShown();
  return pass;
}

// Opens the pass of a season in the midst of it. Milliseconds of the worst frame until it stands still.
double OpeningPass() {
  auto& pass = BeginSeason();
  for (int i = 0; i < 12; i++) pass._questData->FillCurrentTarget(), pass._questData->TryCompleteWithoutReward();
  pass.UpdateLastSeenStep();
  (*BattlePassManager::Instance)->Initialize();
  AtHome::Wait(60);
  const double worst = AtHome::WorstOf(60, [] { (*BattlePassManager::Instance)->OpenMainPopup(); });
  if (!Popups::Opened("popups/pass")) throw Error("there is no pass");
  return worst;
}

// What falls in a battle opens tiers. Microseconds for each that does, with all quests that count it.
double CountingKill() {
  constexpr int kKills = 10'000;
  const CustomEventType task = BeginSeason()._questData->GetCustomEventType();
  const double start = ProcessorTime();
  for (int i = 0; i < kKills; i++) CustomEventTracker::GainProgress(task, 1);
  return 1e6 * (ProcessorTime() - start) / kKills;
}

// The last three floors of a tower. Milliseconds of the worst frame from the tower's opening until all that was won at
// the top has landed.
double ClimbingToTheTop() {
  AtHome::Begin();
  const auto rhythm = Assets::Load<brennet::EventRhythm>("services/events/tower");
  auto tower = FromJson<TowerOfFortuneEventConfig::ConfigData>(rhythm->ConfigOf(0));
  tower.minStageToEnter = 0;
  for (auto& floor : tower.floors) floor.trapCount = 0;
  auto event = FairCalendar::Fair("tower", -1, 40);
  event.templateId = TowerOfFortuneEventConfig::kTemplate;
  event.config = ToJson(tower);
  FairCalendar::Keep({event});
  FairCalendar::Begin();
  AtHome::Wait(120);
  Preferences::SetInt("tower_isJoined", 1);
  Preferences::SetInt("tower_currentFloor", tower.floors.Count() - 3);
  double worst =
      AtHome::WorstOf(120, [] { HomeIcons::ObjectOf(HomeIconPlace::TowerOfFortune)->Need<Button>()->Click(); });
  for (int i = 0; i < 3; i++) {
    auto* board = static_cast<TowerOfFortuneOnGoingPopup*>(Popups::Opened("popups/fortune"));
    if (!board) throw Error("nobody sees the tower");
    worst = std::max(worst, AtHome::WorstOf(300, [board, i] { board->challengeController->HandleCardSelection(i); }));
  }
  if (!Popups::Opened("popups/fortune-top")) throw Error("nobody reaches the top");
  return std::max(worst, AtHome::WorstOf(300, [] {}));
}

// A race in which the player takes part, of the game's own calendar.
std::shared_ptr<TournamentEventHandler> JoinedRace() {
  const std::string path = "services/events/tournament";
  IEventConfig::EventData event = *Assets::Load<brennet::EventRhythm>(path)->Occurrence(path, 0);
  event.endDateSec = static_cast<int32_t>(DateTime::UtcNow().AddDays(2).ToUnixSeconds());
  const auto race = std::make_shared<TournamentEventHandler>(event, FromJson<TournamentConfigData>(event.config));
  Saved<StageProgressData>().lastUnlockedStage = 20;
  race->Begin();
  race->Join();
  return race;
}

// Opens the board of a race for the first time since home has loaded. Milliseconds from the tap until it is seen.
double OpeningRace() {
  AtHome::Begin();
  ServerTimeController::SetServerTime(DateTime::UtcNow());
  const auto race = JoinedRace();
  AtHome::Wait(60);
  const double start = ProcessorTime();
  EventScreens::Open(race);
  for (int i = 0; i < 10 && !Popups::Opened("popups/race"); i++) AtHome::Frame();
  AtHome::Frame();
  const double seconds = ProcessorTime() - start;
  if (!Popups::Opened("popups/race")) throw Error("there is no board");
  return 1000 * seconds;
}

// The board of a race with all its runners, from the first to the last one. Milliseconds of the worst frame.
double ScrollingRace() {
  OpeningRace();
  AtHome::Wait(60);
  auto& board = *Popups::Opened("popups/race")->Object().GetInChildren<RecyclingList>();
  double worst = 0;
  for (int i = 0; i < 90; i++) {
    worst = std::max(worst, AtHome::WorstOf(1, [&board] { board.SetPosition(board.Position() + 40); }));
  }
  return worst;
}

// Milliseconds that a frame of home takes longer while the player takes part in a race.
double CostOfRace() {
  AtHome::Begin();
  ServerTimeController::SetServerTime(DateTime::UtcNow());
  const double before = TimeOf(&AtHome::Frame);
  const auto race = JoinedRace();
  race->screens = EventScreens::Make(race);
  AtHome::Wait(120);
  if (!HomeIcons::ObjectOf(HomeIconPlace::Tournament)) throw Error("the race has no icon");
  return 1000 * std::max(TimeOf(&AtHome::Frame) - before, 0.0);
}

const Bench pass("menu-pass-opens", "ms, the worst frame while the pass opens", 5, &OpeningPass);
const Bench kill("pass-kill", "µs, a kill that the pass counts: a horde loses ten in a frame", 1, &CountingKill);
const Bench tower("menu-tower", "ms, the worst frame of a climb's last three floors and of the top", 5,
                  &ClimbingToTheTop);
const Bench race("menu-race-opens", "ms, from the tap until the board of a race is there for the first time", 100,
                 &OpeningRace);
const Bench raceScrolls("menu-race-scrolls", "ms, the worst frame while the board of a race scrolls", 5,
                        &ScrollingRace);
const Bench raceRests("menu-race-runs", "ms that a frame of home takes longer while a race runs", 0.05, &CostOfRace);

}  // namespace
