#pragma once
#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

// Misuse by our own code. The message names what was asked for and the values involved.
class Error : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// The name of a type, which may be declared only, for messages.
template <class T>
std::string NameOf() {
  const std::string_view text = __PRETTY_FUNCTION__;  // ends in "[T = Chest]"
  const size_t start = text.find("[T = ") + 5;
  return std::string(text.substr(start, text.size() - start - 1));
}

}  // namespace engine
