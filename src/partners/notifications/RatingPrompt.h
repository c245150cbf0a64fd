#pragma once
#include <string>

// The question whether the player likes to rate the game. Home asks it when its turn has come.
class RatingPrompt {
 public:
  static bool Show();       // false: answered already, put off just now, or no network
  static void ForceShow();  // asks in any case
  static bool IsWaiting();
  static bool WasAnswered();  // also by putting it off

  static void Begin();     // call it when the question is shown
  static bool Rate();      // never asks again, and opens the store's page; false while there is none
  static void Postpone();  // puts the question off for a while
};
