/*
 * Measures for how long, and in what state of device and settings, the game's audio could be
 * heard, and posts the totals as an "audio_events" event. Start must run first, as it sets the
 * timers and the clock from which Update takes its steps. After a warm-up, each long enough step
 * may take a sample, then adds its seconds to the totals according to the latest sample. Totals
 * are posted when a timer runs out or the game context changes, and then begin anew.
 */
#include "audio/engine/extras/Analytics.h"

#include "audio/engine/Core.h"
#include "engine/audio/Audio.h"
#include "engine/core/Guard.h"
#include "engine/device/Device.h"

namespace quellon::audio {

COMPONENT(Analytics);

namespace {

constexpr const char* kVersion = "v2.1.0";
constexpr float kShortestStep = 0.1f;  // seconds; shorter steps are added up first
constexpr float kWarmUp = 10, kFirstFlush = 50, kFlush = 600, kSampleGap = 0.0625f;
constexpr int kSamplesPerDeviceStatus = 16;

// While the two differ, a change of context waits for Update to post what was gathered under the
// earlier one.
struct GameContext {
  std::string now, before;
};
engine::Static<GameContext> context;

}  // namespace

engine::Static<Analytics::Post> Analytics::PostAnalyticsEvent;

DeviceStatus DeviceStatus::Read() {
  DeviceStatus status;
  status.WiredHeadphonesOn = engine::Device::HasHeadphones();
  status.CastingOn = engine::Device::IsCasting();
  status.MediaVolume = static_cast<int>(std::lround(engine::Device::MediaVolume() * 100));
  // Follows from the rounded volume: 0.004 becomes 0 and counts as muted, 0.45 becomes 45 and
  // doesn't.
  status.HardwareMuted = status.MediaVolume < 1;
  return status;
}

void Analytics::AnnounceGameContextChange(const std::string& newContext) {
  // Announcing the same context again must not touch the earlier one, or a change still waiting to
  // be posted would be lost.
  if (newContext == context->now) return;
  context->before = std::exchange(context->now, newContext);
}

void Analytics::Start() {
  warmupTimer = kWarmUp;
  flushEventsTimer = kFirstFlush;
  lastUpdateTime = engine::Audio::DspTime();
  *context = {"menu", "menu"};
  // A receiver that was set before Start stays; the console is only the fallback.
  if (!*PostAnalyticsEvent) PostAnalyticsEvent = &LogEventToConsole;
}

void Analytics::Update() {
  const double now = engine::Audio::DspTime();
  const auto delta = static_cast<float>(now - lastUpdateTime);
  // Returns without moving lastUpdateTime, so no time is lost: with calls 0.03 seconds apart, the
  // fourth sees 0.12 and goes on.
  if (delta < kShortestStep) return;
  lastUpdateTime = now;
  // Nothing is sampled or counted yet, so the warm-up is missing from the session time too.
  if (warmupTimer > 0) {
    warmupTimer -= delta;
    return;
  }
  // A sample sets this to 0.0625, which the next step of at least 0.1 uses up without sampling;
  // the step after that samples again.
  if (secondsToNextVolumeSample > 0) {
    secondsToNextVolumeSample -= delta;
  } else {
    Sample();
  }
  Count(delta);
  flushEventsTimer -= delta;
  if (flushEventsTimer > 0 && context->now == context->before) return;
  Flush(sessionData, context->before);
  // The session time runs on over all posts, the rest starts afresh. With no change of context,
  // the second post reports about 650 seconds of session but about 600 of measured time.
  sessionData = {.SessionTime = sessionData.SessionTime};
  context->before = context->now;
  // A post caused by a new context restarts the full interval as well.
  flushEventsTimer = kFlush;
}

void Analytics::Sample() {
  // The device is asked less often than the settings: after each reading, 16 samples reuse its
  // result.
  if (deviceStatusUpdateCycle < 1) {
    engine::Guarded("the sound device's status", [this] { deviceStatus = device(); });
    deviceStatusUpdateCycle = kSamplesPerDeviceStatus;
  } else {
    deviceStatusUpdateCycle--;
  }
  audioPreferences = {!Core::IsAmbienceMuted(), !Core::IsMusicMuted(), !Core::IsSfxMuted()};
  sessionData.SampleCount++;
  // A category adds either 100 or nothing, so its mean is the share of samples in which it wasn't
  // muted: 3 of 4 give 75.
  if (audioPreferences.AmbienceEnabled) sessionData.AvgAmbienceVolumeSum += 100;
  if (audioPreferences.SfxEnabled) sessionData.AvgSfxVolumeSum += 100;
  if (audioPreferences.MusicEnabled) sessionData.AVGMusicVolumeSum += 100;
  sessionData.AvgDeviceMediaVolumeSum += static_cast<float>(deviceStatus.MediaVolume);
  secondsToNextVolumeSample = kSampleGap;
}

// The times overlap, so they don't add up to the session: a step with headphones on and music
// muted counts in both.
void Analytics::Count(float seconds) {
  SessionData& data = sessionData;
  const auto count = [seconds](bool isSo, float& time) {
    if (isSo) time += seconds;
  };
  count(true, data.SessionTime);
  count(true, data.AudioMeasuredTime);
  count(deviceStatus.HardwareMuted, data.MutedHardwareTime);
  count(deviceStatus.AudioEnabled() && audioPreferences.AudioEnabled(), data.AudioActiveTime);
  count(deviceStatus.HeadphonesOn(), data.HeadphonesTimes);
  count(deviceStatus.CastingOn, data.CastingTime);
  count(deviceStatus.BluetoothHeadphonesOn, data.BluetoothHeadphonesTime);
  count(deviceStatus.BluetoothAudioOn(), data.BluetoothTotalTime);
  count(!audioPreferences.AmbienceEnabled, data.MutedAmbienceTime);
  count(!audioPreferences.MusicEnabled, data.MutedMusicTime);
  count(!audioPreferences.SfxEnabled, data.MutedSfxTime);
}

void Analytics::Flush(const SessionData& samples, const std::string& gameContext) {
  // Guards the means below against division by zero; nothing is posted without a sample.
  if (samples.SampleCount <= 0) return;
  // Cuts off the fraction instead of rounding: a mean of 66.7 is sent as "66".
  const auto whole = [](float value) { return std::to_string(static_cast<int>(value)); };
  const auto mean = [&](float sum) { return whole(sum / samples.SampleCount); };
  const Parameters parameters{{"avg_ambient_volume", mean(samples.AvgAmbienceVolumeSum)},
                              {"avg_sfx_volume", mean(samples.AvgSfxVolumeSum)},
                              {"avg_music_volume", mean(samples.AVGMusicVolumeSum)},
                              {"avg_device_media_volume", mean(samples.AvgDeviceMediaVolumeSum)},
                              {"session_time", whole(samples.SessionTime)},
                              {"audio_measured_time", whole(samples.AudioMeasuredTime)},
                              {"audio_active_time", whole(samples.AudioActiveTime)},
                              {"muted_hardware_time", whole(samples.MutedHardwareTime)},
                              {"muted_ambient_time", whole(samples.MutedAmbienceTime)},
                              {"muted_sfx_time", whole(samples.MutedSfxTime)},
                              {"muted_music_time", whole(samples.MutedMusicTime)},
                              {"headphones_time", whole(samples.HeadphonesTimes)},
                              {"game_context", gameContext},
                              {"cast_time", whole(samples.CastingTime)},
                              {"bluetooth_total_time", whole(samples.BluetoothTotalTime)},
                              {"bluetooth_headphones_time", whole(samples.BluetoothHeadphonesTime)},
                              {"version", kVersion}};
  if (!*PostAnalyticsEvent) return Logger::Log("PostAnalyticsEvent is not set");
  engine::Guarded("audio_events", [&] { (*PostAnalyticsEvent)("audio_events", parameters); });
}

// Goes through the Logger, so the event also reaches the other logging handlers, such as the
// debugger's messages.
void Analytics::LogEventToConsole(std::string_view eventName, const Parameters& parameters) {
  Logger::Log(fmt::format("Posting event '{}'", eventName));
  Logger::Log(EventParametersToString(parameters));
}

// Gives one line for each parameter, such as avg_sfx_volume: '75', the last one ending in a line
// break too.
std::string Analytics::EventParametersToString(const Parameters& parameters) {
  std::string text;
  for (const auto& [key, value] : parameters) text += fmt::format("{}: '{}'\n", key, value);
  return text;
}

}  // namespace quellon::audio
