#pragma once
#include <map>
#include <string>

#include "engine/core/Event.h"

namespace engine {

// A notice of the application. Receivers hear it by their number, lowest first; one's error does not reach the others.
template <class... Args>
class Notice {
 public:
  Event<Args...>& At(int order) { return events[order]; }
  void Raise(std::string_view source, Args... args) {
    for (auto& [order, event] : events) event.RaiseSafely(source, args...);
  }

 private:
  std::map<int, Event<Args...>> events;
};

class App {
 public:
  // The whole frame. `delta` is the real time since the last one, in seconds. One that nobody sees isn't drawn.
  static void Step(double delta, bool isSeen = true);

  static void TakeEvents();  // of the window: input, size, focus, minimising, closing
  static bool IsMinimised();

  static void Draw();  // the frame's picture: what cameras see, then the interface

  static Event<>& OnTick();             // every frame, also at time scale 0: services without a scene object
  static Event<>& OnBack();             // the key that leads out of a screen: Escape, or a phone's own
  static Event<std::string>& OnLink();  // raised when a link is opened while the game runs
  static Notice<bool>& OnPause();       // true: minimised, and no frames until false
  static Notice<bool>& OnFocus();
  static bool HasFocus();  // as the window system told last
  static Notice<>& OnQuit();
  static Notice<>& OnLowMemory();

  // A pause notice, then the quit notice; the loop ends after this frame.
  static void Quit();
  static bool IsQuitting();

  static int TargetFrameRate();
  static void SetTargetFrameRate(int framesPerSecond);  // 60 or 30
};

}  // namespace engine
