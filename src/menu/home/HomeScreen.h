#pragma once
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/ui/Text.h"
#include "menu/home/StageIsland.h"
#include "player/items/ItemTypes.h"
#include "ui/NavMenu.h"

// The first screen of the menu: which stage comes next, what the player has, and the way into a run.
class HomeScreen final : public NavMenu {
 public:
  engine::Ref<engine::Text> stageTitle, best, play;
  engine::Ref<engine::Text> energy, gold, gems;
  engine::Ref<engine::SceneObject> price;  // of a new run
  engine::Ref<engine::Text> cost;
  engine::Ref<StageIsland> island;

  static bool SceneReadyCheck();  // all of the menu is there

  void Start() override;
  void Update() override;
  void Refresh();
  void PlayStage();
  void EndGameFlow();  // what the last run has brought flies in

  RECORD(HomeScreen, stageTitle, best, play, energy, gold, gems, price, cost, island)
  ACTIONS(HomeScreen, PlayStage)

 private:
  static double StillToCome(ItemType type);
  static inline engine::Static<engine::Ref<HomeScreen>> ready;
  double nextCheck = 0;  // of what comes back with time
};
