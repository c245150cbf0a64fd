#pragma once
#include "engine/content/Action.h"
#include "engine/core/Static.h"
#include "engine/ui/Text.h"
#include "menu/home/StageIsland.h"
#include "ui/CustomPanel.h"

// The menu's middle panel: which stage comes next, and the way into a run.
class MainPanel final : public CustomPanel {
 public:
  static inline engine::Static<engine::Ref<MainPanel>> instance;  // of the present menu

  engine::Ref<engine::Text> stageTitle, best, play;
  engine::Ref<engine::SceneObject> price;  // of a new run
  engine::Ref<engine::Text> cost;
  engine::Ref<StageIsland> island;

  void Awake() override;
  void Activate() override;
  void Refresh();
  void PlayStage();

  RECORD_OF(MainPanel, CustomPanel, stageTitle, best, play, price, cost, island)
  ACTIONS(MainPanel, PlayStage)
};
