#pragma once
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/ui/Text.h"

// The first screen of the menu: which stage comes next, what the player has, and the way into a run.
class HomeScreen final : public engine::Component {
 public:
  engine::Ref<engine::Text> stageTitle, best, play;
  engine::Ref<engine::Text> energy, gold, gems;

  static bool SceneReadyCheck();  // all of the menu is there

  void Start() override;
  void Refresh();
  void PlayStage();

  RECORD(HomeScreen, stageTitle, best, play, energy, gold, gems)
  ACTIONS(HomeScreen, PlayStage)

 private:
  static inline engine::Static<engine::Ref<HomeScreen>> ready;
};
