#pragma once

#include "ecs/Contexts.h"
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/ui/Counter.h"
#include "engine/ui/Group.h"
#include "engine/ui/Timelines.h"
#include "run/display/GameAlert.h"
#include "run/flow/RunPause.h"
#include "run/screens/SlotMachineUI.h"
#include "run/state/Display.h"

// Connects a run with its screens: begins the run, shows how it goes, and ends it.
class InGameUIManager final : public engine::Component, public IAnyReviveListener, public IAnyGameOverListener {
 public:
  static inline engine::Static<engine::Ref<InGameUIManager>> instance;  // that of the current run

  engine::Ref<SlotMachineUI> slotMachineUI;
  engine::Ref<engine::SceneObject> healthBar, analogGo;
  engine::Ref<engine::Group> tutorialMovementCg;  // asks the player to touch the screen
  engine::Ref<engine::Text> hint;                 // the words that ask for a touch
  engine::Ref<engine::Group> tutorialGraphicCg;   // a hand that shows a new player how to walk; fades while he does it
  engine::Ref<engine::Timelines> hud;  // level, time, gold and skills: "open" lets them slide in, "close" out
  engine::Ref<engine::Counter> goldText;
  engine::Ref<GameAlert> gameAlert;

  engine::Task<> StartGame();                   // the only way into a run; throws if anything fails
  void LoadingComplete(bool tutorialComplete);  // counts the attempt, once for each run
  void FinalizeStart();                         // called when the player can see the run

  void UpdateGoldText(bool animate);  // call it whenever the hero has found gold
  float GetTotalGoldGained() const { return totalGoldGained; }

  void ShowAlert(Display::Alert kind, const std::string& text = "");  // announces special enemies
  void ShowTutorial(const std::string& text);
  void CloseAlert();

  void Pause();
  void OpenTutorialMovementVisual();
  void CloseTutorialMovementVisual();

  void OnAnyRevive(GameStateEntity& entity, bool superRevive) override;
  void OnAnyGameOver(GameStateEntity& entity, bool success, bool canceled) override;

  void Awake() override { instance = this; }
  void Start() override;
  void Update() override;

  RECORD(InGameUIManager, slotMachineUI, healthBar, analogGo, tutorialMovementCg, hint, tutorialGraphicCg, hud,
         goldText, gameAlert)
  ACTIONS(InGameUIManager, Pause)

 private:
  void OnFocus(bool hasFocus);
  void OnCovered(bool isCovered);
  static void Fade(engine::Group* hint, bool isShown);
  RunPause underAdvert;
  bool gameover = false;
  float totalGoldGained = 0;
};
