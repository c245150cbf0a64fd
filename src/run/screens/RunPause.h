#pragma once

// The pause that a screen of the run owns: one, however often it asks, and given back only when it says so. A screen
// that goes with its run keeps it.
class RunPause {
 public:
  void Take();
  void GiveBack();         // the run goes on at the next touch, once nobody else has one
  void EndWithoutTouch();  // … or at once

 private:
  bool isTaken = false;
};
