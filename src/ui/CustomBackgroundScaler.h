#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Rect.h"

// Keeps a picture behind a screen as large in its height on every phone: tall ones show all of it, broader ones make it
// smaller.
class CustomBackgroundScaler final : public engine::Component {
 public:
  using Needs = engine::Rect;
  engine::Ref<engine::Rect> rt;  // the background that is scaled

  void Awake() override;
  void Scale();

  RECORD(CustomBackgroundScaler, rt)
};
