#pragma once
#include "TestGame.h"

// A test with the game's own assets, whose frames are drawn off screen.
class DrawnGame : public TestGame {
 protected:
  static constexpr int kWidth = 270, kHeight = 480;

  DrawnGame();
  ~DrawnGame() override;
};
