/*
 * Spreads the audio engine's reports to those who read them. Free text goes through Tell to all
 * LoggingHandlers, and each handler applies its own threshold. The fixed kinds take another path:
 * LogInformation prints them, keeps them as messages and sums them up by direct calls.
 */
#include "audio/engine/diagnostics/Logger.h"

#include "audio/engine/diagnostics/Information.h"
#include "engine/core/Log.h"

namespace quellon::audio {

// The console and the debugger's messages are there from the start; other handlers can be added
// next to them.
engine::Static<Logger::Handlers> Logger::LoggingHandlers{[] {
  Handlers handlers;
  handlers.Add(&EngineLoggingHandler);
  handlers.Add(&Information::MessageLoggingHandler);
  return handlers;
}};
engine::Static<LogLevel> Logger::LogLevel{audio::LogLevel::Information};

namespace {

void Tell(LogLevel level, std::string_view message, std::string_view caller, const char* file) {
  (*Logger::LoggingHandlers)(level, message, Logger::ModuleName, Logger::FormatCaller(caller, file));
}

}  // namespace

void Logger::LogDebug(std::string_view message, std::string_view caller, const char* file) {
  Tell(audio::LogLevel::Debug, message, caller, file);
}
void Logger::Log(std::string_view message, std::string_view caller, const char* file) {
  Tell(audio::LogLevel::Information, message, caller, file);
}
void Logger::LogWarning(std::string_view message, std::string_view caller, const char* file) {
  Tell(audio::LogLevel::Warning, message, caller, file);
}
void Logger::LogError(std::string_view message, std::string_view caller, const char* file) {
  Tell(audio::LogLevel::Error, message, caller, file);
}

// Doesn't raise LoggingHandlers, since MessageLoggingHandler would then keep the report a second
// time as generic text. Printing and keeping have separate thresholds, but the sums take in every
// report, whatever its level.
void Logger::LogInformation(InfoType type, const InfoData& data, AudioNode* node, std::string_view caller,
                            const char* file) {
  const audio::LogLevel level = Information::GetLogLevel(type);
  if (level >= *LogLevel) {
    const std::string text = fmt::format("{} ({})", engine::EnumName(type), data.GetDescription());
    EngineLoggingHandler(level, text, ModuleName, FormatCaller(caller, file));
  }
  Information& information = Information::Instance();
  if (level >= *Information::LogLevel) information.AddMessage(Message(type, data.GetDescription(), node));
  information.StoreInformation(type, data, node);
}

void Logger::EngineLoggingHandler(audio::LogLevel level, std::string_view message, std::string_view module,
                                  std::string_view caller) {
  // The second test refuses a report whose own level is None, which would otherwise pass each
  // threshold.
  if (level < *LogLevel || level >= audio::LogLevel::None) return;
  std::string line;
  if (!module.empty()) line += fmt::format("[{}] ", module);
  if (!caller.empty()) line += fmt::format("({}) ", caller);
  line += message;
  using Level = engine::Log::Level;
  engine::Log::Write(level == audio::LogLevel::Error     ? Level::Error
                     : level == audio::LogLevel::Warning ? Level::Warning
                                                         : Level::Log,
                     line);
}

// Without a caller the file's bare name stands in: "src/audio/Core.cpp" gives "Core". With no
// slash, rfind returns npos and adding 1 makes it 0, so the name is taken from its start. The
// result is a view into one of the arguments.
std::string_view Logger::FormatCaller(std::string_view caller, std::string_view callerFilePath) {
  if (!caller.empty()) return caller;
  const std::string_view file = callerFilePath.substr(callerFilePath.rfind('/') + 1);
  return file.substr(0, file.rfind('.'));
}

}  // namespace quellon::audio
