#include "menu/races/GoalStore.h"

#include <algorithm>

#include "base/texts/CalcUtils.h"

COMPONENT(GoalStore);

void GoalStore::Show(int64_t total, float part) {
  const float filled = std::clamp(part, 0.0f, 1.0f);
  stock->SetAnchors({0, filled - 1}, {1, filled});
  totalText->SetText(CalcUtils::FormatWhole(static_cast<double>(total)));
}
