#pragma once
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/ui/Text.h"

// Shows which quality of the picture the player has chosen, and lets him choose the next one. It counts from the next
// run on.
class GraphicsButton final : public engine::Component {
 public:
  engine::Ref<engine::Text> text;
  void Toggle();
  void Start() override { Refresh(); }
  RECORD(GraphicsButton, text)
  ACTIONS(GraphicsButton, Toggle)

 private:
  void Refresh();
};
