#pragma once
#include <string>

#include "Finger.h"
#include "menu/races/CollaborateEventHandler.h"
#include "menu/races/EventPopup.h"
#include "menu/races/TournamentEventHandler.h"
#include "menu/shell/HomeIcons.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/events/Fair.h"
#include "player/items/ItemKinds.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

// A player with a small race or a shared goal of made-up prizes, at home.
class RaceGame : public RunGame {
 protected:
  static constexpr const char* kRace = "race";
  static constexpr const char* kGoal = "goal";

  template <class Config>
  static Config Common(const std::string& name) {
    Config config;
    config.addressableKey = name;
    config.title = "ui_race_over";
    config.playerCount = {4, 12};
    config.collectableData = {.spriteReference = "emoji/carrot",
                              .frameSpriteReference = "ui/race-tile-carrot",
                              .isDroppable = true,
                              .dropFrequency = 3,
                              .dropAmount = 1,
                              .prefabReference = "run/visuals/event-carrot"};
    config.joinReward = {.gem = 3};
    config.aiConfig.defaultCollectablePerHour = 10;
    config.aiConfig.aiSpread = {0.5f, 2};
    return config;
  }
  static TournamentConfigData Race() {
    auto config = Common<TournamentConfigData>("carrot");
    config.shouldJoin = true;
    for (const int gems : {100, 50, 20}) config.placementRewards.Add({.gem = gems});
    return config;
  }
  static CollaborateConfigData Goal() {
    auto config = Common<CollaborateConfigData>("chestnut");
    config.milestones.Add({{.gem = 10}, 100});
    config.milestones.Add({{.gem = 20}, 300});
    return config;
  }

  // They begin, or the program is started again while they run.
  template <class... Configs>
  void Begin(const Configs&... configs) {
    std::vector<IEventConfig::EventData> events;
    (events.push_back(EventOf(configs)), ...);
    FairCalendar::Keep(events);
    engine::Preferences::Save();
    StartAtHome();
  }
  void StartAtHome() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    ServerTimeController::SetServerTime(now);
    FairCalendar::Begin();
    ComeHome();
  }
  void StartAgain() {  // after the program was killed
    KillAndStartAgain();
    StartAtHome();
  }
  void ComeHome() {
    Go(SceneEnum::UI);
    StepSeconds(2);
  }
  // What a run has brought.
  static void Collect(const std::string& id, int amount) {
    ItemEventCollectable things;
    things.key = id, things.amount = amount;
    Saved<SecondaryCurrencyData>().GainEventCollectable(things);
  }
  void Wait(double hours) {
    now = now.AddHours(hours);
    ServerTimeController::SetServerTime(now);
  }

  static void Tap(const char* button, double seconds = 1) {
    Finger::Tap(button);
    StepSeconds(seconds);
  }
  static void TapIcon(HomeIconPlace place = HomeIconPlace::Tournament) {
    Finger::Tap(*HomeIcons::ObjectOf(place)->Get<engine::Button>());
    StepSeconds(1);
  }
  void Join(HomeIconPlace place = HomeIconPlace::Tournament) {
    TapIcon(place);
    Tap("join", 6);
    CloseRewards();
  }
  static void CloseRewards() {
    for (int i = 0; i < 4 && Popups::Opened("popups/rewards"); i++) {
      TestGame::Tap({360, 1200});
      StepSeconds(1.5);
    }
  }
  static int Gems() { return static_cast<int>(Saved<CurrencyData>().gem); }

 private:
  engine::DateTime now = engine::DateTime::UtcNow();

  template <class Config>
  static IEventConfig::EventData EventOf(const Config& config) {
    constexpr bool isRace = std::is_same_v<Config, TournamentConfigData>;
    auto event = FairCalendar::Fair(isRace ? kRace : kGoal, -1, 48);
    event.templateId = isRace ? TournamentEventHandler::kTemplate : CollaborateEventHandler::kTemplate;
    event.config = engine::ToJson(config);
    return event;
  }
};
