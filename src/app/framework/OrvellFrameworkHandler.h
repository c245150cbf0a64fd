#pragma once
#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/Task.h"

namespace orvell {

// The root of the framework, which outlives all scenes. Whatever fails in its start, the game can begin afterwards.
class OrvellFrameworkHandler final : public engine::Component {
 public:
  static OrvellFrameworkHandler& Get();  // made at its first use

  engine::Event<> OnBeforeRestart;
  engine::Event<float> OnLoadingProgress;  // 0.3 to 1
  bool IsInitialized() const { return isInitialized; }
  static bool IsVersionUpToDate();  // else the player must update the game
  void Restart();                   // starts the program anew from its first scene

  void Awake() override;
  void Start() override { Begin(); }
  void OnDestroy() override;

 private:
  engine::Task<> Begin();
  engine::Task<> Initialize();
  void OnApplicationPaused(bool isPaused);

  bool isInitialized = false;
};

}  // namespace orvell
