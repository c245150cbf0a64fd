#include "Bench.h"
#include "OffScreen.h"
#include "Runs.h"
#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Services.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "menu/home/MainPanel.h"
#include "menu/inventory/FusePanel.h"
#include "menu/inventory/InventoryPanel.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/races/EventScreens.h"
#include "menu/races/TournamentEventHandler.h"
#include "menu/shell/HomeIcons.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shop/StorePanel.h"
#include "menu/stages/StageRoad.h"
#include "menu/tower/TowerOfFortuneOnGoingPopup.h"
#include "partners/BrennetSessionService.h"
#include "partners/OrvellBrennetInstaller.h"
#include "partners/brennet/EventRhythm.h"
#include "partners/brennet/Kept.h"
#include "player/events/CalendarEvent.h"
#include "player/events/Fair.h"
#include "player/events/LiveOpsService.h"
#include "player/items/GearsData.h"
#include "player/offers/BlackMarketData.h"
#include "player/offers/EndlessRewardData.h"
#include "player/offers/OffersData.h"
#include "player/progress/BattlePassData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/PiggyBankData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

constexpr int kStage = 5;
constexpr int kTalents = 4;  // index of the talents' panel

void Frame() {
  App::Step(1.0 / 60);
  Canvas::DrawScreen();
  Batch::Flush();
}
void Wait(int frames) {
  for (int i = 0; i < frames; i++) App::Step(1.0 / 60);
}

NavMenuController& Home() {
  Runs::BeAtHome(kStage);
  return **NavMenuController::instance;
}

// Milliseconds for each frame of a movement that `begin` starts again and again.
template <class Function>
double InMotion(const Function& begin) {
  constexpr int kRounds = 10, kFrames = 24;
  double seconds = 0;
  for (int i = 0; i < kRounds; i++) {
    begin(i);
    const double start = ProcessorTime();
    for (int frame = 0; frame < kFrames; frame++) Frame();
    seconds += ProcessorTime() - start;
    Wait(60);
  }
  return 1000 * seconds / (kRounds * kFrames);
}

// The inventory with a thousand pieces.
InventoryPanel& GearPanel() {
  NavMenuController& menu = Home();
  auto& gears = Saved<GearsData>();
  while (gears.unequippedGears.Count() < 1000) gears.AddGear(Gear::GetRandomGear(), false);
  if (!menu.ChangePanel(1)) throw Error("there is no gear panel");
  Wait(120);
  return **InventoryPanel::instance;
}

// Milliseconds of the worst frame after a change.
double AfterChanges() {
  GearPanel();
  auto& gears = Saved<GearsData>();
  GearList common = GearList::New();
  for (const GearPtr& gear : gears.unequippedGears) {
    if (gear->rarity == ItemRarity::Common && common.Count() < 300) common.Add(gear);
  }
  const std::function<void()> changes[] = {[&] { gears.unequippedGears[500]->Equip(); },
                                           [&] { gears.AddGear(Gear::GetRandomGear(), true); },
                                           [&] { gears.GainBluePrint(ItemSlot::Ring, 10); },
                                           [&] { (*InventoryPanel::instance)->OnSortingPressed(); },
                                           [&] { gears.SalvageAllGear(); },
                                           [&] { gears.MergeAll(common); }};
  double worst = 0;
  for (const auto& change : changes) {
    change();
    const double start = ProcessorTime();
    Frame();
    worst = std::max(worst, ProcessorTime() - start);
    Wait(60);
  }
  return 1000 * worst;
}

// Milliseconds of the worst of so many frames. The first one begins with `act`.
template <class Act>
double WorstOf(int frames, const Act& act) {
  double worst = 0;
  for (int i = 0; i < frames; i++) {
    const double start = ProcessorTime();
    if (i == 0) act();
    Frame();
    worst = std::max(worst, ProcessorTime() - start);
  }
  return 1000 * worst;
}

void LogIn() {  // the store and the calendar wait for it
  orvell::OrvellBrennetInstaller::InstallBindings();
  auto& session = *Services::Find<orvell::BrennetSessionService>();
  session.Init();
  session.StartLogin();
}

void LogInToEvents() {
  LogIn();
  Wait(60);
  LiveOpsService::Begin();  // the first time nobody was logged in: that calendar is empty
  Wait(60);
}

// Milliseconds of the worst frame from the tap on "Fuse all" until the last piece that has come of them stands there.
double MergingAtTheForge() {
  NavMenuController& menu = Home();
  auto& gears = Saved<GearsData>();
  for (int i = 0; i < 300; i++) {
    const GearPtr gear = Gear::GetBaseSetItem(static_cast<ItemSlot>(i % 6), i / 6 % 4);
    gear->rarity = ItemRarity::Common;
    gear->level = i % 5 + 1;
    gears.AddGear(gear, false);
  }
  if (!menu.ChangePanel(1)) throw Error("there is no gear panel");
  Wait(60);
  (*InventoryPanel::instance)->OpenFusePanel();
  Wait(60);
  const double worst = WorstOf(300, [] { (*FusePanel::instance)->OnMergeAllPressed(); });
  if (!Popups::Opened("popups/merge-all")) throw Error("nothing merges");
  return worst;
}

// Opens the shop with all its sections, and a pack for each stage that has one. Its cards are there already, as when
// home has loaded. Milliseconds of the worst frame until it stands still.
double OpeningShop() {
  NavMenuController& menu = Home();
  LogIn();
  Saved<StageProgressData>().lastUnlockedStage = 29;
  Saved<TrackingEventData>().stageAttempts = {300};
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupShopComplete = features.newFeaturePopupDailyOffersComplete = true;
  Wait(60);
  double worst = 0;
  for (const int panel : {0, NavMenu::kHomePanel, 0}) {
    worst = WorstOf(120, [&menu, panel] {
      if (!menu.ChangePanel(panel)) throw Error("there is no shop");
    });
  }
  for (const StoreCategory* each : (*StorePanel::instance)->categories) {
    if (!each->Object().IsActive()) throw Error("the shop has no " + each->Object().Name());
  }
  return worst;
}

// Opens all lists of quests, each for the first time since home has loaded. Milliseconds of the worst frame.
double OpeningQuests() {
  Home();
  ServerTimeController::SetServerTime(DateTime::UtcNow());
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupAchievementsComplete = features.newFeaturePopupNewbieComplete = true;
  Wait(120);  // a week begins
  double worst = 0;
  for (const char* each : {"popups/daily-quests", "popups/achievements", "popups/first-week"}) {
    worst = std::max(worst, WorstOf(30, [each] { Popups::Open(each); }));
    if (!Popups::Opened(each)) throw Error(std::string("nobody sees ") + each);
    Popups::Get(each)->Close();
    Wait(60);
  }
  return worst;
}

// Opens the pass of a season in the midst of it. Milliseconds of the worst frame until it stands still.
double OpeningPass() {
  Home();
  Saved<TrackingEventData>().stageAttempts = {300};
  LogInToEvents();
  auto& pass = Saved<BattlePassData>();
  if (!pass.IsInitialized()) throw Error("there is no season");
  pass.StartPopupShown();
  for (int i = 0; i < 12; i++) pass._questData->FillCurrentTarget(), pass._questData->TryCompleteWithoutReward();
  pass.UpdateLastSeenStep();
  (*BattlePassManager::Instance)->Initialize();
  Wait(60);
  const double worst = WorstOf(60, [] { (*BattlePassManager::Instance)->OpenMainPopup(); });
  if (!Popups::Opened("popups/pass")) throw Error("there is no pass");
  return worst;
}

// Home on a day on which all is there that sells or gives beside the shop.
void BeAtBusyHome() {
  Home();
  brennet::Kept::Write("store.json", Json::Parse(R"({ "granted": ["*"] })"));
  Saved<TrackingEventData>().stageAttempts = {300};
  LogInToEvents();
  Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
  ServerTimeController::SetServerTime(DateTime::UtcNow());
  CalendarEvent::Initialize();
  Saved<OffersData>().OnEveryLoad();
  Saved<BlackMarketData>().OnEveryLoad();
  for (const bool isV2 : {false, true}) EndlessRewardData::Of(isV2).OnEveryLoad();
  Saved<PiggyBankData>().isShown = true;
  for (const auto& offer : Saved<OffersData>().GetOffers()) offer->OnShown(false);
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);
  for (int i = 0; i < 10; i++) {
    Wait(60);
    for (CustomPopup* each : Popups::Layer().Object().GetAllInChildren<CustomPopup>()) each->Close();
  }
  using enum HomeIconPlace;
  for (const HomeIconPlace each : {PiggyBank, AdvertMeter, PurchaseGift, BlackMarket, Offers}) {
    if (!HomeIcons::ObjectOf(each)) throw Error("home lacks icon " + std::to_string(static_cast<int>(each)));
  }
}

const Bench busy("menu-busy", "ms, a frame of home at rest with market, gift and all offers", 1, [] {
  BeAtBusyHome();
  return 1000 * TimeOf(&Frame);
});
// The last three floors of a tower. Milliseconds of the worst frame from the tower's opening until all that was won at
// the top has landed.
double ClimbingToTheTop() {
  Home();
  const auto rhythm = Assets::Load<brennet::EventRhythm>("services/events/tower");
  auto tower = FromJson<TowerOfFortuneEventConfig::ConfigData>(rhythm->ConfigOf(0));
  tower.minStageToEnter = 0;
  for (auto& floor : tower.floors) floor.trapCount = 0;
  auto event = FairCalendar::Fair("tower", -1, 40);
  event.templateId = TowerOfFortuneEventConfig::kTemplate;
  event.config = ToJson(tower);
  FairCalendar::Keep({event});
  FairCalendar::Begin();
  Wait(120);
  Preferences::SetInt("tower_isJoined", 1);
  Preferences::SetInt("tower_currentFloor", tower.floors.Count() - 3);
  double worst = WorstOf(120, [] { HomeIcons::ObjectOf(HomeIconPlace::TowerOfFortune)->Need<Button>()->Click(); });
  for (int i = 0; i < 3; i++) {
    auto* board = static_cast<TowerOfFortuneOnGoingPopup*>(Popups::Opened("popups/fortune"));
    if (!board) throw Error("nobody sees the tower");
    worst = std::max(worst, WorstOf(300, [board, i] { board->challengeController->HandleCardSelection(i); }));
  }
  if (!Popups::Opened("popups/fortune-top")) throw Error("nobody reaches the top");
  return std::max(worst, WorstOf(300, [] {}));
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
  Home();
  ServerTimeController::SetServerTime(DateTime::UtcNow());
  const auto race = JoinedRace();
  Wait(60);
  const double start = ProcessorTime();
  EventScreens::Open(race);
  for (int i = 0; i < 10 && !Popups::Opened("popups/race"); i++) Frame();
  Frame();
  const double seconds = ProcessorTime() - start;
  if (!Popups::Opened("popups/race")) throw Error("there is no board");
  return 1000 * seconds;
}

const Bench rest("menu", "ms, a frame of home at rest, up to the GL calls", 1, [] {
  Home();
  return 1000 * TimeOf(&Frame);
});
const Bench slide("menu-slide", "ms, a frame while it slides to the talents and back", 1, [] {
  NavMenuController& menu = Home();
  return InMotion([&menu](int round) {
    if (!menu.ChangePanel(round % 2 == 0 ? kTalents : NavMenu::kHomePanel)) throw Error("there are no talents");
  });
});
const Bench road("menu-road", "ms, a frame while the stage road moves", 1, [] {
  Home();
  StageRoad& stages = *(*MainPanel::instance)->stageRoad;
  stages.Open();
  Wait(120);
  return InMotion([&stages](int round) { stages.Step(round % 2 == 0 ? -1 : 1); });
});
const Bench calls("menu-draw-calls", "draw calls of home, off screen", 40, [] {
  Home();
  return DrawCallsOffScreen();
});
const Bench gear("menu-gear", "ms, a frame of the gear panel with 1,000 pieces at rest", 1, [] {
  GearPanel();
  return 1000 * TimeOf(&Frame);
});
const Bench gearScroll("menu-gear-scroll", "ms, a frame while it scrolls", 1, [] {
  InventoryPanel& panel = GearPanel();
  return InMotion([&panel](int round) { panel.ResetScroll(false, round % 2 == 0 ? 9000.0f : 0.0f); });
});
const Bench gearChange("menu-gear-change", "ms, the worst frame after a change, such as merging 300 pieces", 5,
                       &AfterChanges);
const Bench merging("menu-merge", "ms, the worst frame while the forge merges 300 pieces", 5, &MergingAtTheForge);
const Bench gearCalls("menu-gear-draw-calls", "draw calls of the gear panel, off screen", 40, [] {
  GearPanel();
  return DrawCallsOffScreen();
});
const Bench shopOpens("menu-shop-opens", "ms, the worst frame while the shop opens with all its sections", 5,
                      &OpeningShop);
const Bench questsOpen("menu-quests-open", "ms, the worst frame while one of the lists of quests opens", 5,
                       &OpeningQuests);
const Bench pass("menu-pass-opens", "ms, the worst frame while the pass opens", 5, &OpeningPass);
const Bench tower("menu-tower", "ms, the worst frame of a climb's last three floors and of the top", 5,
                  &ClimbingToTheTop);
const Bench race("menu-race-opens", "ms, from the tap until the board of a race is there for the first time", 100,
                 &OpeningRace);
const Bench shop("menu-shop", "ms, a frame of it at rest", 1, [] {
  OpeningShop();
  return 1000 * TimeOf(&Frame);
});

}  // namespace
