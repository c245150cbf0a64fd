#pragma once
#include "menu/pass/SampleSeason.h"
#include "ui/buying/StoreGame.h"

// A player with a store and a season of the pass.
class PassGame : public StoreGame, public SampleSeason {
 protected:
  PassGame() {
    BeginSeason();
    OpenStore();
    StepSeconds(1);
  }
  static BattlePassData& Pass() { return Saved<BattlePassData>(); }
  static void Defeat(int elites) { CustomEventTracker::GainProgress(CustomEventType::DefeatXElites, elites); }
  static void OpenTiers(int count) {
    for (int i = 0; i < count; i++) Defeat(kElites);
  }
  static void GoHome() {
    Go(SceneEnum::UI);
    StepSeconds(3);
  }
};
