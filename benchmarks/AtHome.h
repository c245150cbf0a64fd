#pragma once
#include <algorithm>

#include "Bench.h"

class NavMenuController;

// What trials of the menu share: a player at home, and the frames that follow.
namespace AtHome {

NavMenuController& Begin();
NavMenuController& BeginWithShop();  // with all its sections, and a pack for each stage that has one
void LogIn();                        // the store and the calendar wait for it
void LogInToEvents();                // so that those of the calendar run
void Wait(int frames);
void Frame();  // up to the GL calls

// Milliseconds of the worst of so many frames. The first one begins with `act`.
template <class Act>
double WorstOf(int frames, const Act& act) {
  double worst = 0;
  for (int i = 0; i < frames; i++) {
    const double start = ProcessorTime();
    if (i == 0) act();
    Frame();
    worst = std::max(worst, ProcessorTime() - start);
  }
  return 1000 * worst;
}

// Milliseconds for each frame of a movement that `begin` starts again and again.
template <class Function>
double InMotion(const Function& begin) {
  constexpr int kRounds = 10, kFrames = 24;
  double seconds = 0;
  for (int i = 0; i < kRounds; i++) {
    begin(i);
    const double start = ProcessorTime();
    for (int frame = 0; frame < kFrames; frame++) Frame();
    seconds += ProcessorTime() - start;
    Wait(60);
  }
  return 1000 * seconds / (kRounds * kFrames);
}

}  // namespace AtHome
