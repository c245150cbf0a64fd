#pragma once
#include "base/scenes/SceneTransitionManager.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"

class LoadingScreen;

// The way from one scene to another, behind the loading screen. Nobody gets stuck on it: what fails is told and can be
// tried again, and from a run that can't begin there is a way home.
class SceneTransition final : public engine::Component {
 public:
  static SceneTransition& Get();  // stands on the loading screen
  void Begin(SceneEnum target);
  void Awake() override;

 private:
  static void LeaveProgram();
  engine::Task<> Change();
  engine::Task<> Clear();
  void LeaveScene() const;
  // Each step tells the player of a failure and tries again until it succeeds. False: the player gave up.
  engine::Task<bool> LoadTarget();
  engine::Task<bool> SetUpTarget();
  engine::Task<bool> LoadAgain();
  engine::Task<> PostLoad();
  engine::Task<bool> TellFault();
  void OnReady();
  engine::Task<> TrustRun();
  void LeaveBrokenRun();

  SceneEnum from = SceneEnum::Main, to = SceneEnum::Main, current = SceneEnum::Main;
  engine::Task<> change, trusting;
};
