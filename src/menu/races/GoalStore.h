#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Text.h"

// What everybody fills together, in the landscape of a shared goal: races/goals.
class GoalStore final : public engine::Component {
 public:
  engine::Ref<engine::Rect> stock;  // rises with what is there
  engine::Ref<engine::Text> totalText;

  void Show(int64_t total, float part);  // `part`: 1 when it is full
  RECORD(GoalStore, stock, totalText)
};
