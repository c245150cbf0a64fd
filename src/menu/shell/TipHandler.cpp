#include "menu/shell/TipHandler.h"

#include "engine/core/Random.h"
#include "engine/core/Time.h"

COMPONENT(TipHandler);

void TipHandler::OnEnable() {
  if (tips.IsEmpty()) return;
  const engine::Random::Scope own(static_cast<int>(engine::Time::DeviceMicroseconds()));  // no run depends on them
  tipText->SetKey(tips[engine::Random::Range(0, tips.Count())]);
}
