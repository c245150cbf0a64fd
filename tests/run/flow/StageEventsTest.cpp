#include "Golden.h"
#include "base/settings/FrameworkServices.h"
#include "engine/core/Services.h"
#include "engine/data/ToJson.h"
#include "player/PlayerTest.h"
#include "player/progress/TrackingEventData.h"
#include "run/state/GameStateSaveData.h"

using engine::Json;

namespace {

struct Ears final : EventReceiver {
  void TrackEvent(const std::string& name, const Json& parameters) override {
    if (name != "stage_end") return;
    for (const auto& [key, value] : parameters.AsObject()) {
      if (key != "device_fps") heard += "  " + key + ": " + value.ToText() + "\n";
    }
  }
  std::string heard;
};

// Analytics events of a run in which all numbers differ.
class StageEventsTest : public PlayerTest {
 protected:
  StageEventsTest() { engine::Services::Set<EventReceiver>(ears); }

  static void Fill(GameStateSaveData& run) {
    Json all = engine::ToJson(run);
    int next = 2;
    for (auto& [key, value] : all.AsObject()) {
      if (value.IsNumber()) value = Json(next++);
    }
    ReadJson(all, run);
    run.dailyModeType = DailyModeType::none;
    run.activeSkills = {{"Frostbolt", 2}, {"Meteor", 4}};
    run.passiveSkills = {{"Dodge", 1}};
    run.evolveSkills = {{"Meteorite", 0}};
  }

  std::shared_ptr<Ears> ears = std::make_shared<Ears>();
};

TEST_F(StageEventsTest, TellEachNumberOfTheRun) {
  using T = TrackingEventData;
  using Run = GameStateSaveData;
  const std::pair<int, int Run::*> ends[] = {{T::kWon, &Run::adReviveIndex},
                                             {T::kLost, &Run::tokenReviveIndex},
                                             {T::kQuit, &Run::gemReviveIndex},
                                             {T::kDeclined, &Run::itemReviveIndex}};
  for (const auto& [result, revive] : ends) {
    Run run;
    Fill(run);
    run.*revive = 1;
    ears->heard += "a run\n";
    T::SendStageEndEvent(result, {}, run);
  }
  ExpectGolden("run-told", ears->heard);
}

}  // namespace
