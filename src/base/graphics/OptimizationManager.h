#pragma once
#include <cstdint>

#include "base/graphics/FPSCounter.h"
#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"

// Keeps a run smooth: with the player's automatic choice it raises the quality once when a run starts well, and lowers
// it whenever the frame rate stays low. Low and high are a step down or up at each run.
class OptimizationManager final : public engine::Component {
 public:
  using Needs = FPSCounter;
  bool isOptimizationEnabled = true;
  int qualityUpdateInterval = 300;  // frames between two changes
  int lowFPSThreshold = 45;
  int framesToIgnoreAtStart = 250;

  void Initialize();
  void IncreaseQualityLevel() { ChangeQualityLevel(1); }
  void DecreaseQualityLevel() { ChangeQualityLevel(-1); }
  void UpdateFramerate() const;

  void Start() override { Initialize(); }
  void Update() override;
  RECORD(OptimizationManager, isOptimizationEnabled, qualityUpdateInterval, lowFPSThreshold, framesToIgnoreAtStart)

 private:
  void ChangeQualityLevel(int by);
  void IncreaseQualityAtStartIfPossible();
  void HandleOptimization();

  static inline engine::Static<bool> qualityIncreaseIsLocked{false};  // a higher quality was too slow once
  engine::Ref<FPSCounter> fpsCounter;
  int64_t frameWhenQualityUpdated = 0, startingFrameCount = 0;
  bool isStartJudged = false;
};
