#pragma once
#include <fmt/core.h>

#include <exception>
#include <source_location>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace engine::Log {

enum class Level : int { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

struct Line {
  Level level;
  std::string text;
};

// A line passes at or below the filter, exceptions always. The filter starts at Error.
void SetFilter(Level highest);
Level Filter();
void Write(Level level, std::string_view text);
void Exception(std::string_view source, const std::exception_ptr& exception);
// For what may fail in every frame and would bury all else: writes the 1st, 2nd, 4th, 8th… that differ only in numbers.
void RecurringException(std::string_view source, const std::exception_ptr& exception);
std::string MessageOf(const std::exception_ptr& exception);
// "tween callback (Chest.cpp:12)": what a log line names as its source.
std::string SourceAt(std::string_view what, const std::source_location& place);
std::string ClassName(const std::type_info& type);

template <class... Args>
void Error(fmt::format_string<Args...> format, Args&&... args) {
  Write(Level::Error, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Warning(fmt::format_string<Args...> format, Args&&... args) {
  if (Filter() >= Level::Warning) Write(Level::Warning, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Info(fmt::format_string<Args...> format, Args&&... args) {
  if (Filter() >= Level::Log) Write(Level::Log, fmt::format(format, std::forward<Args>(args)...));
}

// Errors and exceptions of all threads since the last call, for reports to the maker. The first hundred: one fault may
// lead to many.
std::vector<Line> TakeFaults();

// While one lives, lines are kept in it instead of being printed, whatever the filter.
class Capture {
 public:
  Capture();
  ~Capture();
  Capture(const Capture&) = delete;
  Capture& operator=(const Capture&) = delete;

  bool Contains(std::string_view part) const;
  std::vector<Line> lines;

 private:
  Capture* outer;
  Level outerFilter;
};

}  // namespace engine::Log
