#pragma once
#include "engine/content/Action.h"
#include "engine/ui/Text.h"

// The player's wish for the quality of the picture: automatic, low or high, side by side. It counts from the next run
// on.
class GraphicsButton final : public engine::Component {
 public:
  engine::List<engine::Ref<engine::Text>> choices;  // automatic, low, high
  engine::Ref<engine::Rect> light;                  // slides below the chosen one
  engine::Color quiet;                              // colour of the choices that aren't selected

  void Choose(int choice);
  void Toggle();  // selects the next choice
  void Start() override { Refresh(0); }
  RECORD(GraphicsButton, choices, light, quiet)
  ACTIONS(GraphicsButton, Choose, Toggle)

 private:
  void Refresh(float seconds);
};
