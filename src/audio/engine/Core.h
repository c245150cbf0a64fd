#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "audio/engine/diagnostics/Logger.h"
#include "audio/engine/playback/PostedAction.h"
#include "audio/engine/playback/SoundbankManager.h"

namespace quellon::audio {

class EngineAudioWrapper;

// All that the game calls of the audio engine. It posts events by name; the nodes decide what is heard. Before the
// manager exists all of it does nothing.
//
//   Core::PostEvent("gp_item_gold");
//   PostResult music = Core::PostEvent("play_synced_music");
//   Core::SetRealtimeState("Meta_Core", "Core", 1);
class Core {
 public:
  // Without a delay or fade the nodes' own count. The sounds follow the object.
  static PostResult PostEvent(std::string_view eventName, engine::SceneObject* go = nullptr,
                              std::optional<float> delayInSeconds = {}, std::optional<float> fadeDurationOverride = {});
  static void StopAudioEvents(std::string_view eventName, const engine::SceneObject* go = nullptr);  // of all objects
  static void Stop(PlaybackInstance& playback, std::optional<float> fadeDurationOverride = {});
  static void Pause(PlaybackInstance& playback, std::optional<float> fadeDurationOverride = {});
  static void Resume(PlaybackInstance& playback, std::optional<float> fadeDurationOverride = {});
  static void SetVolume(PlaybackInstance& playback, float volumeFactor);
  static void SetPitch(PlaybackInstance& playback, float pitchFactor);
  // Changes a parameter of the node that plays `playback`.
  static void SetParameterValue(const PlaybackInstance& playback, FloatParameter parameter, float value);
  static std::vector<AudioNode*> GetNodesForEventName(std::string_view eventName);

  // Sends a value to modifiers. With a playback or an object only modifiers meant for single sounds hear it.
  static void SetRealtimeParameterInput(std::string_view realTimeParameterName, float inputValue,
                                        float transitionSeconds = 0);
  static void SetRealtimeParameterInput(std::string_view realTimeParameterName, float inputValue,
                                        const PlaybackInstance& playback, float transitionSeconds = 0);
  static void SetRealtimeParameterInput(std::string_view realTimeParameterName, float inputValue,
                                        const engine::SceneObject& followed, float transitionSeconds = 0);
  static void SetRealtimeState(std::string_view stateName, std::string_view stateString, float transitionSeconds = 0);

  // The player's three switches. They outlive the program.
  static constexpr const char* MuteMusicKey = "QuellonAudioMuteMusic";
  static constexpr const char* MuteSfxKey = "QuellonAudioMuteSfx";
  static constexpr const char* MuteAmbienceKey = "QuellonAudioMuteAmbience";
  static bool IsMusicMuted();
  static bool IsSfxMuted();
  static bool IsAmbienceMuted();
  static void MuteMusic(bool mute = false);
  static void MuteSfx(bool mute = false);
  static void MuteAmbience(bool mute = false);

  using SoundbankState = audio::SoundbankState;
  using SoundbankLoading = audio::SoundbankLoading;
  static SoundbankState LoadBank(const std::string& bankName, SoundbankLoading loadingMode);
  static void UnLoadBank(const std::string& bankName);
  static SoundbankState GetBankState(std::string_view bankName);
  static bool IsBankLoaded(std::string_view bankName);
  static std::vector<std::string> GetSoundbankNamesForEvent(std::string_view eventName);

  static LogLevel LogLevelAudioLog();  // messages below this level aren't kept
  static void SetLogLevelAudioLog(LogLevel value);
  static LogLevel LogLevelDeviceConsole();
  static void SetLogLevelDeviceConsole(LogLevel value);
  static void ShowRuntimeDebugger();  // a window that tells what is heard, and what isn't and why

  static float GetPitchFactorFromDeltaCents(float deltaCents);
  static float GetDeltaCentsForPitchFactor(float pitchFactor);
  static float GetVolumeChangeInDB(float volumeFactor);  // the lowest number there is for 0 or less
  static float GetVolumeChangeFactorFromDB(float changeInDb);

  // Used by the engine itself.
  static void SetMiddleWareInstance(EngineAudioWrapper* instance);  // the first one counts
  static EngineAudioWrapper* Instance();
  static bool HasInstance() { return Instance(); }
};

}  // namespace quellon::audio
