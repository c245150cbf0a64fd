#include "menu/hall/RunningValue.h"

#include "base/texts/CalcUtils.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Timelines.h"

COMPONENT(RunningValue);

void RunningValue::Awake() {
  if (!number->write) number->write = &CalcUtils::FormatWhole;
}

void RunningValue::Jump(double value) {
  shown = value;
  number->Show(value);
}

void RunningValue::Show(double value) {
  if (shown == value) return;
  if (!shown || !IsActiveAndEnabled()) return Jump(value);
  const double more = value - *shown;
  shown = value;
  number->CountTo(value);
  std::string written = number->write(std::abs(more));
  if (written.starts_with('+')) written.erase(0, 1);  // "+47%"
  difference->SetText((more > 0 ? "<color=good>+" : "<color=bad>-") + written + "</color>");
  Need<engine::Timelines>()->Play("rise");
}
