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
  // The text is only put together when somebody reads it.
  template <std::invocable Text>
  static void Log(const std::string& tag, Text text) {
    if (IsRead()) Log(tag, std::string(text()));
  }
  static bool IsRead();  // lines of the lowest level are
  static void LogW(const std::string& tag, const std::string& message);
  static void LogE(const std::string& tag, const std::string& message);
  static std::string Format(const std::string& tag, const std::string& message);
  static void SetLogLevel(OrvellLogLevel level);  // whatever the level, all lines are written from then on
  static std::function<void(const std::string& tag, const std::string& message)>& OnLog();  // hears every call
};

}  // namespace orvell
