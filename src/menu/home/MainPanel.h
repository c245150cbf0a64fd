#pragma once
#include "engine/content/Action.h"
#include "engine/core/Static.h"
#include "engine/ui/Text.h"
#include "menu/home/HomeHero.h"
#include "menu/stages/BossChests.h"
#include "menu/stages/StageRoad.h"
#include "ui/CustomPanel.h"

// The menu's middle panel: which stage comes next, and the way into a run.
class MainPanel final : public CustomPanel {
 public:
  static inline engine::Static<engine::Ref<MainPanel>> instance;  // of the present menu

  engine::Ref<engine::Text> best, cost;  // the best wave on the stage; the energy for a run
  engine::Ref<BossChests> chests;
  engine::Ref<engine::SceneObject> rewardRoadTutorial;
  engine::Ref<StageRoad> stageRoad;
  engine::Ref<HomeHero> hero;
  engine::Ref<engine::Timelines> play;  // the button: "beckon" shows it to who has come for a battle
  engine::Ref<engine::Timelines> sign;  // nods after a new stage: the island can be tapped

  void Awake() override;
  void Start() override;
  void Activate() override;
  void Refresh();
  void UpdateProgress();
  void StartGame();  // starts a run if there is enough energy
  void LoadRun();
  static bool CanPoint();  // whether a hand may: nothing is being shown, and no lesson points

  RECORD_OF(MainPanel, CustomPanel, best, cost, chests, rewardRoadTutorial, stageRoad, hero, play, sign)
  ACTIONS(MainPanel, StartGame)

 private:
  void OnAlone(bool isAlone);
  int heroStage = 0;         // the one on whose island the hero stands
  bool hasNewStage = false;  // true: the new stage is being shown to the player
};
