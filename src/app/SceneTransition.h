#pragma once
#include "base/scenes/SceneTransitionManager.h"
#include "engine/content/Action.h"
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

// The way from one scene to another behind a curtain, which outlives both. What goes wrong is told on it and can be
// tried again.
class SceneTransition final : public engine::Component {
 public:
  engine::Ref<engine::Timelines> curtain, fault;
  engine::Ref<engine::Text> message;

  static SceneTransition& Get();  // made at its first use
  engine::Task<> Change(SceneEnum target);
  static void TellReady(SceneEnum scene);
  void TryAgain();

  RECORD(SceneTransition, curtain, fault, message)
  ACTIONS(SceneTransition, TryAgain)

 private:
  engine::Task<> Load(engine::AssetRef scene);
  bool isAnswered = false;
};
