#pragma once
#include <cstdint>
#include <limits>
#include <optional>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Static.h"

// How smooth a stretch of play was, told to analytics at its end. The first frames of a run don't count.
class FPSRecorder final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<FPSRecorder>> instance;

  struct Rates {
    int average, highest, lowest;
  };
  void Reset();  // starts a new measurement
  // The rates since the last Reset. Empty before the first frame.
  std::optional<Rates> GetFpsInfo();
  static std::string GetDeviceFpsString();  // "average|highest|lowest"

  void Awake() override;
  void Update() override;

 private:
  static constexpr Rates kNone{0, 0, std::numeric_limits<int>::max()};
  Rates rates = kNone;
  int frameCount = 0, totalFps = 0;
  int64_t startFrameCount = 0;
};
