#pragma once
#include <functional>
#include <memory>

#include "engine/core/Task.h"

namespace engine {

// Work on the engine's own threads. Its results arrive at the start of a frame, in the order of asking among those that
// are ready. The work must not touch anything of the main thread. What may wait for long has `interrupt`, which makes
// it end soon: it is called from outside when the program ends.
class Background {
 public:
  template <class T>
  static Task<T> Run(std::function<T()> work, std::function<void()> interrupt = nullptr) {
    const auto result = std::make_shared<std::optional<T>>();
    const auto error = std::make_shared<std::exception_ptr>();
    Completion<T> completion;
    Start(
        [work = std::move(work), result, error] {
          try {
            result->emplace(work());
          } catch (...) {
            *error = std::current_exception();
          }
        },
        [completion, result, error]() mutable {
          if (*error) return completion.Fail(*error);
          completion.Set(std::move(**result));
        },
        std::move(interrupt));
    return completion;
  }

  // While recording, replaying or testing, frames wait for all that earlier ones asked for: a run repeats exactly.
  static void SetWaiting(bool value);
  static void Deliver();  // call it once a frame
  static void Stop();     // at the end: waits for what runs, drops what has not begun

 private:
  static void Start(std::function<void()> work, std::function<void()> deliver, std::function<void()> interrupt);
};

}  // namespace engine
