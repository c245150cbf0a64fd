#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Touch.h"

// Opens the links of the text that it stands on: <link=https://…>.
class CustomLinkHandler final : public engine::Component, public engine::TouchHandler {
 public:
  void OnClick(const engine::TouchEvent& event) override;
};
