#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"

namespace quellon::audio {

// How the player's device would sound.
struct DeviceStatus {
  bool WiredHeadphonesOn = false, BluetoothHeadphonesOn = false, BluetoothSpeakerOn = false, CastingOn = false,
       HardwareMuted = false;
  int MediaVolume = 0;  // in percent

  bool HeadphonesOn() const { return WiredHeadphonesOn || BluetoothHeadphonesOn; }
  bool BluetoothAudioOn() const { return BluetoothSpeakerOn || BluetoothHeadphonesOn; }
  bool AudioEnabled() const { return !HardwareMuted && MediaVolume > 0; }

  static DeviceStatus Read();
};

struct AudioPreferences {
  bool AmbienceEnabled = false, MusicEnabled = false, SfxEnabled = false;
  bool AudioEnabled() const { return AmbienceEnabled || MusicEnabled || SfxEnabled; }
};

// Sums since the last event; times in seconds.
struct SessionData {
  float SessionTime = 0;  // total time of the session, never reset
  float SampleCount = 0, AvgAmbienceVolumeSum = 0, AvgSfxVolumeSum = 0, AVGMusicVolumeSum = 0,
        AvgDeviceMediaVolumeSum = 0;
  float AudioMeasuredTime = 0, AudioActiveTime = 0, MutedHardwareTime = 0, MutedAmbienceTime = 0, MutedSfxTime = 0,
        MutedMusicTime = 0, HeadphonesTimes = 0, CastingTime = 0, BluetoothTotalTime = 0, BluetoothHeadphonesTime = 0;
};

// Measures how the player hears the game, and posts it as one event: after 50 seconds, then every ten minutes, and
// whenever the context has changed. It stands in no scene yet.
class Analytics final : public engine::Component {
 public:
  using Parameters = std::vector<std::pair<std::string, std::string>>;
  using Post = std::function<void(std::string_view eventName, const Parameters& parameters)>;
  static engine::Static<Post> PostAnalyticsEvent;  // when not set, events go to the log

  std::function<DeviceStatus()> device = &DeviceStatus::Read;
  const DeviceStatus& GetDeviceStatus() const { return deviceStatus; }

  static void AnnounceGameContextChange(const std::string& newContext);
  static void Flush(const SessionData& samples, const std::string& gameContext);
  static void LogEventToConsole(std::string_view eventName, const Parameters& parameters);
  static std::string EventParametersToString(const Parameters& parameters);

  void Start() override;
  void Update() override;
  RECORD(Analytics)

 private:
  void Sample();
  void Count(float seconds);

  DeviceStatus deviceStatus;
  AudioPreferences audioPreferences;
  SessionData sessionData;
  float warmupTimer = 0, flushEventsTimer = 0, secondsToNextVolumeSample = 0;
  double lastUpdateTime = 0;
  int deviceStatusUpdateCycle = 0;
};

}  // namespace quellon::audio
