#include "base/settings/ExpBackoff.h"

#include <algorithm>

#include "base/settings/OrvellLog.h"

using namespace engine;

namespace orvell {

void ExpBackoff::Init(std::string value, std::function<void()> callback, std::vector<float> delays) {
  name = std::move(value);
  Callback = std::move(callback);
  Delays = std::move(delays);
}

Task<> ExpBackoff::Restart() {
  Log("CallBack Started.");
  const float delay = Delays[attemptCount];
  const double end = Time::UnscaledNow() + delay - kAlmost;
  const int before = stops;
  co_await WaitUntil([this, end, before] { return stops != before || Time::UnscaledNow() >= end; });
  try {
    if (stops != before) throw Error("stopped");
    Log(fmt::format("CallBack Invoked After {} Seconds.", delay));
    Callback();
  } catch (const std::exception&) {
    Log("CallBack Failed.");
  }
  attemptCount = std::min(attemptCount + 1, Delays.size() - 1);
}

void ExpBackoff::Stop() {
  Log("CallBack Stopped.");
  attemptCount = 0;
  stops++;
}

void ExpBackoff::Log(const std::string& message) const {
  OrvellLog::Log("ExponentialBackoff", fmt::format("{} :: Name= {} Attempt= {}", message, name, attemptCount));
}

}  // namespace orvell
