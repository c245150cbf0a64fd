#include "engine/core/Log.h"

#include <cxxabi.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <unordered_map>
#include <utility>

#include "engine/core/Task.h"

namespace engine::Log {
namespace {

std::atomic<Level> filter = Level::Error;
std::mutex mutex;  // worker threads of the engine log too
Capture* capture = nullptr;
constexpr size_t kMostFaults = 100;
std::vector<Line> faults;
std::unordered_map<std::string, unsigned> recurring;  // how often, by their text without digits

constexpr const char* kNames[] = {"error", "assert", "warning", "log", "exception"};

}  // namespace

void SetFilter(Level highest) { filter = highest; }
Level Filter() { return filter; }

void Write(Level level, std::string_view text) {
  if (level > filter && level != Level::Exception) return;
  const std::lock_guard lock(mutex);
  const bool isFault = level == Level::Error || level == Level::Exception;
  if (isFault && faults.size() < kMostFaults) faults.push_back({level, std::string(text)});
  if (capture) {
    capture->lines.push_back({level, std::string(text)});
  } else {
    std::fprintf(stderr, "%s: %.*s\n", kNames[static_cast<int>(level)], static_cast<int>(text.size()), text.data());
  }
}

std::vector<Line> TakeFaults() {
  const std::lock_guard lock(mutex);
  return std::exchange(faults, {});
}

std::string MessageOf(const std::exception_ptr& exception) {
  try {
    std::rethrow_exception(exception);
  } catch (const std::exception& e) {
    return e.what();
  } catch (const Cancelled&) {
    return "cancelled";
  } catch (...) {
    return "an exception of an unknown type";
  }
}

std::string SourceAt(std::string_view what, const std::source_location& place) {
  if (place.line() == 0) return std::string(what);
  std::string_view file = place.file_name();
  file.remove_prefix(file.rfind('/') + 1);
  return fmt::format("{} ({}:{})", what, file, place.line());
}

std::string ClassName(const std::type_info& type) {
  char* text = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
  std::string name = text ? text : type.name();
  std::free(text);
  return name;
}

void Exception(std::string_view source, const std::exception_ptr& exception) {
  Write(Level::Exception, fmt::format("{}: {}", source, MessageOf(exception)));
}

void RecurringException(std::string_view source, const std::exception_ptr& exception) {
  std::string text = fmt::format("{}: {}", source, MessageOf(exception));
  std::erase_if(text, [](char letter) { return letter >= '0' && letter <= '9'; });
  unsigned count;
  {
    const std::lock_guard lock(mutex);
    count = ++recurring[text];
  }
  if (!std::has_single_bit(count)) return;
  Exception(count == 1 ? std::string(source) : fmt::format("{} ({} times by now)", source, count), exception);
}

Capture::Capture() : outerFilter(filter) {
  const std::lock_guard lock(mutex);
  recurring.clear();  // the capture tells each exception that comes from now on
  outer = std::exchange(capture, this);
  filter = Level::Exception;
}

Capture::~Capture() {
  const std::lock_guard lock(mutex);
  capture = outer;
  filter = outerFilter;
}

bool Capture::Contains(std::string_view part) const {
  return std::any_of(lines.begin(), lines.end(),
                     [part](const Line& line) { return line.text.find(part) != std::string::npos; });
}

}  // namespace engine::Log
