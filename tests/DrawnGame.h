#pragma once
#include "TestGame.h"

// The same, but drawn off screen, with the game's own assets.
class DrawnGame : public TestGame {
 protected:
  static constexpr int kWidth = 270, kHeight = 480;

  DrawnGame();
  ~DrawnGame() override;
};
