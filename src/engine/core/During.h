#pragma once

namespace engine {

// A flag that has a value until the end of a scope, whatever ends that, and the opposite from then on.
class During {
 public:
  explicit During(bool& flag, bool value = true) : flag(flag), value(value) { flag = value; }
  ~During() { flag = !value; }
  During(const During&) = delete;
  During& operator=(const During&) = delete;

 private:
  bool& flag;
  const bool value;
};

}  // namespace engine
