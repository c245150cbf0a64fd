#include "ui/KitBar.h"

#include "base/texts/CalcUtils.h"
#include "engine/core/Tweens.h"

COMPONENT(KitBar);

void KitBar::Show(double done, double all, float seconds) {
  const float part = all > 0 ? static_cast<float>(done / all) : 0;
  if (seconds > 0) {
    engine::Fill(fillImage, part, seconds).Unscaled();
  } else {
    engine::Tweens::Kill(fillImage);
    fillImage->SetFillAmount(part);
  }
  fillImage->color = part >= 1 ? fullColor : color;
  text->Show("ui_x/y", CalcUtils::FormatNumber(done), CalcUtils::FormatNumber(all));
}
