#include "base/settings/OrvellLog.h"

#include "engine/core/Log.h"
#include "engine/core/Static.h"

namespace orvell {

namespace {

struct State {
  OrvellLogLevel level = OrvellLogLevel::ERROR;
  std::function<void(const std::string&, const std::string&)> onLog;
};
engine::Static<State> state;

void Write(OrvellLogLevel least, engine::Log::Level level, const std::string& tag, const std::string& message) {
  if (state->onLog) state->onLog(tag, message);
  if (state->level >= least) engine::Log::Write(level, OrvellLog::Format(tag, message));
}

}  // namespace

void OrvellLog::Log(const std::string& tag, const std::string& message) {
  Write(OrvellLogLevel::DEBUG, engine::Log::Level::Log, tag, message);
}
bool OrvellLog::IsRead() {
  return state->onLog || (state->level >= OrvellLogLevel::DEBUG && engine::Log::Filter() >= engine::Log::Level::Log);
}
void OrvellLog::LogW(const std::string& tag, const std::string& message) {
  Write(OrvellLogLevel::WARNING, engine::Log::Level::Warning, tag, message);
}
void OrvellLog::LogE(const std::string& tag, const std::string& message) {
  Write(OrvellLogLevel::ERROR, engine::Log::Level::Error, tag, message);
}
std::string OrvellLog::Format(const std::string& tag, const std::string& message) {
  return "[Orvell/" + tag + "]: " + message;
}
void OrvellLog::SetLogLevel(OrvellLogLevel) { state->level = OrvellLogLevel::NONE; }
std::function<void(const std::string&, const std::string&)>& OrvellLog::OnLog() { return state->onLog; }

}  // namespace orvell
