#pragma once
#include "engine/core/Task.h"
#include "engine/data/Enum.h"

namespace orvell {

ENUM(AppTrackingResult, NotDetermined, Restricted, Denied, Authorized);

// Whether the player lets others follow what he does. No desktop asks him.
class BrennetAppTransparencyService final {
 public:
  static constexpr int DidShowAppTracking = 0;
  static constexpr AppTrackingResult trackingResult = AppTrackingResult::Authorized;
  static engine::Task<AppTrackingResult> Init() { co_return AppTrackingResult::NotDetermined; }
};

}  // namespace orvell
