#pragma once
#include <concepts>
#include <functional>
#include <string>

#include "engine/data/Enum.h"

namespace orvell {

ENUM(OrvellLogLevel, ERROR, WARNING, DEBUG, NONE);

// The framework's log lines, each under the tag of who writes it.
class OrvellLog {
 public:
  static void Log(const std::string& tag, const std::string& message);
  // The text is only built when the log is read.
  template <std::invocable Text>
  static void Log(const std::string& tag, Text text) {
    if (IsRead()) Log(tag, std::string(text()));
  }
  static bool IsRead();  // whether lines of the lowest level are written
  static void LogW(const std::string& tag, const std::string& message);
  static void LogE(const std::string& tag, const std::string& message);
  static std::string Format(const std::string& tag, const std::string& message);
  static void SetLogLevel(OrvellLogLevel level);  // any call makes the log write all lines from then on
  static std::function<void(const std::string& tag, const std::string& message)>& OnLog();  // called for every line
};

}  // namespace orvell
