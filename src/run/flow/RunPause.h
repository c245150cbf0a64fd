#pragma once

// The pause of one screen: however often the screen asks, it is a single pause, and lasts until the screen gives it
// back. If the screen ends with the run, the run stays paused.
class RunPause {
 public:
  void Take();
  // The run goes on at the next touch, once no other screen pauses it. A run that is over stays paused: it would go on
  // behind its results.
  void GiveBack();
  void EndWithoutTouch();  // the run goes on without a touch

  // Lets the run wait for a touch, unless a finger steers already: so the player finds his way into a fight.
  static void AwaitHand();

 private:
  bool isTaken = false;
};
