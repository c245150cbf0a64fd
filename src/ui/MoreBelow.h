#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"

// An arrow that is seen while a view can be scrolled down: what ends with a paragraph looks whole, even if it isn't.
class MoreBelow final : public engine::Component {
 public:
  using Needs = engine::Image;
  engine::Ref<engine::ScrollView> view;

  void LateUpdate() override;
  RECORD(MoreBelow, view)
};
