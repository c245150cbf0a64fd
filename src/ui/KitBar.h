#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// Fills a kit/bar and tells how far it is: bar->Show(34, 80).
class KitBar final : public engine::Component {
 public:
  engine::Ref<engine::Image> fillImage;
  engine::Ref<engine::Text> text;
  engine::Color color, fullColor;

  // Writes "34/80" into `text`, which may be changed afterwards, and fills the bar in so many seconds. 0 of 0 is empty.
  void Show(double done, double all, float seconds = 0);
  RECORD(KitBar, fillImage, text, color, fullColor)
};
