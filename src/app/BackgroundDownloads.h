#pragma once

// Content that is not needed now, but soon: of offers, of the stages next to the player's, of heroes. What ships with
// the game is there at once.
class BackgroundDownloads {
 public:
  static void Begin();
};
