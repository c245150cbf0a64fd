#pragma once
#include "base/scenes/SceneTransitionManager.h"
#include "engine/content/Action.h"
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

// The way from one scene to another behind a curtain, which outlives both. What goes wrong is told on it and can be
// tried again; from a run that can't begin there is also a way home.
class SceneTransition final : public engine::Component {
 public:
  engine::Ref<engine::Timelines> curtain, fault;
  engine::Ref<engine::Text> message;
  engine::Ref<engine::SceneObject> home;

  static SceneTransition& Get();  // made at its first use
  engine::Task<> Change(SceneEnum target);
  static void TellReady(SceneEnum scene);
  void TryAgain();
  void GoHome();

  RECORD(SceneTransition, curtain, fault, message, home)
  ACTIONS(SceneTransition, TryAgain, GoHome)

 private:
  engine::Task<bool> Load(SceneEnum target);  // false: the player gave up
  bool isAnswered = false, isGivenUp = false;
};
