#pragma once
#include <string>

// The question whether the player likes to rate the game. Home asks it when its turn has come.
class RatingPrompt {
 public:
  static bool Show();       // false: he has answered it, put it off just now, or has no network
  static void ForceShow();  // in any case
  static bool IsWaiting();

  static void Begin();     // it is asked now
  static bool Rate();      // never asks again, and opens the store's page; false while there is none
  static void Postpone();  // it isn't asked again for a while
};
