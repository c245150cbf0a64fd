#include "menu/races/GoalStore.h"

#include <algorithm>

#include "engine/data/Numbers.h"

COMPONENT(GoalStore);

void GoalStore::Show(int64_t total, float part) {
  const float filled = std::clamp(part, 0.0f, 1.0f);
  stock->SetAnchors({0, filled - 1}, {1, filled});
  totalText->SetText(engine::FormatFixed(static_cast<double>(total), 0, engine::NumberStyle::Usual()));
}
