#pragma once
#include <string>
#include <string_view>

#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

namespace quellon::audio {

class AudioNode;
class InfoData;
enum class InfoType : int;

// A report passes a threshold that is not above its level; None lets nothing through.
ENUM(LogLevel, Debug = 1, Information, Warning, Error, None)

// The one way in which the audio engine tells what it does: to the console, to the messages and sums that the debugger
// shows (Information.h), or to whoever else adds himself.
class Logger {
 public:
  static void LogDebug(std::string_view message, std::string_view caller = {}, const char* file = __builtin_FILE());
  static void Log(std::string_view message, std::string_view caller = {}, const char* file = __builtin_FILE());
  static void LogWarning(std::string_view message, std::string_view caller = {}, const char* file = __builtin_FILE());
  static void LogError(std::string_view message, std::string_view caller = {}, const char* file = __builtin_FILE());

  // One of the fixed kinds of reports. Its text is made only when somebody will read it.
  static void LogInformation(InfoType type, const InfoData& data, AudioNode* node = nullptr,
                             std::string_view caller = {}, const char* file = __builtin_FILE());

  // Level, message, module, caller.
  using Handlers = engine::Event<audio::LogLevel, std::string_view, std::string_view, std::string_view>;
  static engine::Static<Handlers> LoggingHandlers;
  static engine::Static<audio::LogLevel> LogLevel;  // lines below this level aren't printed
  static constexpr std::string_view ModuleName = "Audio";

  static void EngineLoggingHandler(audio::LogLevel level, std::string_view message, std::string_view module,
                                   std::string_view caller);
  static std::string_view FormatCaller(std::string_view caller, std::string_view callerFilePath);
};

}  // namespace quellon::audio
