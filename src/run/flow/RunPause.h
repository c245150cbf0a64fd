#pragma once

// The pause that a screen of the run owns: one, however often it asks, and given back only when it says so. A screen
// that goes with its run keeps it.
class RunPause {
 public:
  void Take();
  // The run goes on at the next touch, once nobody else has one. One that is over stays as it is: it would go on behind
  // its results.
  void GiveBack();
  void EndWithoutTouch();  // it goes on at once

  // So that he finds his way into a fight: the run waits for his hand, unless it already steers.
  static void AwaitHand();

 private:
  bool isTaken = false;
};
