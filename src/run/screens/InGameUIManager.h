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

// The screens of a run: they begin it, hear how it goes and end it.
class InGameUIManager final : public engine::Component, public IAnyReviveListener, public IAnyGameOverListener {
 public:
  static inline engine::Static<engine::Ref<InGameUIManager>> instance;  // of the current run

  engine::Ref<SlotMachineUI> slotMachineUI;
  engine::Ref<engine::SceneObject> healthBar, analogGo;
  engine::Ref<engine::Group> tutorialMovementCg;  // asks for a touch
  engine::Ref<engine::Text> hint;                 // with these words
  engine::Ref<engine::Group> tutorialGraphicCg;  // the hand that shows a new player how: it steps back while he does it
  engine::Ref<engine::Timelines> hud;            // level, time, gold, skills: "open" lets them slide in, "close" out
  engine::Ref<engine::Counter> goldText;
  engine::Ref<GameAlert> gameAlert;

  engine::Task<> StartGame();                   // the one way into a run; throws what went wrong
  void LoadingComplete(bool tutorialComplete);  // counts the attempt, once, however often it is gone on with
  void FinalizeStart();                         // the player sees the run

  void UpdateGoldText(bool animate);  // whenever he found some
  float GetTotalGoldGained() const { return totalGoldGained; }

  void ShowAlert(Display::Alert kind, const std::string& text = "");  // who comes next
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
