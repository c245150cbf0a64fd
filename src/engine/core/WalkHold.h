#pragma once
#include <memory>
#include <utility>

namespace engine {

// Keeps what is walked until the walk is over, whoever lets go of it meanwhile. Only the iterator that a walk begins
// with holds it: algorithms copy iterators by the thousand.
template <class T>
class WalkHold {
 public:
  WalkHold() = default;
  explicit WalkHold(std::shared_ptr<T> walked) : walked(std::move(walked)) {}
  WalkHold(const WalkHold&) {}
  WalkHold& operator=(const WalkHold&) { return *this; }

 private:
  std::shared_ptr<T> walked;
};

}  // namespace engine
