#include "audio/engine/Core.h"

#include <cmath>
#include <limits>

#include "audio/engine/debugger/RuntimeDebugger.h"
#include "audio/engine/diagnostics/Information.h"
#include "audio/engine/nodes/RealtimeParameters.h"
#include "audio/engine/playback/EngineAudioWrapper.h"
#include "engine/data/Preferences.h"

namespace quellon::audio {
namespace {

// One of the player's mute switches, and where it is stored.
struct Mute {
  const char* key;
  const char* label;
  bool isOn = false;
};
struct State {
  engine::Ref<EngineAudioWrapper> instance;
  bool areMutesLoaded = false;
  Mute music{Core::MuteMusicKey, "Music"}, sfx{Core::MuteSfxKey, "Sfx"}, ambience{Core::MuteAmbienceKey, "Ambience"};
};
engine::Static<State> state;

bool IsOn(const Mute& mute) {
  if (!std::exchange(state->areMutesLoaded, true)) {
    for (Mute* each : {&state->music, &state->ambience, &state->sfx}) {
      each->isOn = engine::Preferences::GetInt(each->key) != 0;
    }
  }
  return mute.isOn;
}

void Set(Mute& mute, bool value, void (EngineAudioWrapper::*apply)(bool)) {
  if (std::exchange(mute.isOn, value) != value) {
    const std::string text = fmt::format("{}: {}", mute.label, value ? "muted" : "unmuted");
    Logger::LogInformation(InfoType::TopLevelMuteSet, InfoString(text));
  }
  engine::Preferences::SetInt(mute.key, value ? 1 : 0);
  if (state->instance) ((*state->instance).*apply)(value);
}

AudioPlayer* Player() { return state->instance ? state->instance->Player() : nullptr; }

}  // namespace

void Core::SetMiddleWareInstance(EngineAudioWrapper* instance) {
  if (!instance) return Logger::LogError("Null Middleware Instance not allowed.");
  if (state->instance) return Logger::LogError("Middleware Instance already set.");
  state->instance = instance;
}
EngineAudioWrapper* Core::Instance() { return state->instance; }

// ---- Sounds

PostResult Core::PostEvent(std::string_view eventName, engine::SceneObject* go, std::optional<float> delayInSeconds,
                           std::optional<float> fadeDurationOverride) {
  AudioPlayer* const player = Player();
  return player ? player->PostEvent(eventName, go, delayInSeconds, fadeDurationOverride) : PostResult();
}

void Core::StopAudioEvents(std::string_view eventName, const engine::SceneObject*) {
  if (eventName.empty()) return;
  for (const AudioNode* node : AudioNode::GetNodesForEventName(eventName)) {
    const std::vector<engine::Ref<AudioNode>> playing = node->GetBranchPlaybackInstances();  // a stop shortens the list
    for (AudioNode* each : playing) {
      if (each && each->PlaybackInstance) each->PlaybackInstance->Stop();
    }
  }
}

void Core::Stop(PlaybackInstance& playback, std::optional<float> fade) { playback.Stop(fade); }
void Core::Pause(PlaybackInstance& playback, std::optional<float> fade) { playback.Pause(fade); }
void Core::Resume(PlaybackInstance& playback, std::optional<float> fade) { playback.Resume(fade); }
void Core::SetVolume(PlaybackInstance& playback, float volumeFactor) { playback.SetVolume(volumeFactor); }
void Core::SetPitch(PlaybackInstance& playback, float pitchFactor) { playback.SetPitch(pitchFactor); }
void Core::SetParameterValue(const PlaybackInstance& playback, FloatParameter parameter, float value) {
  if (AudioNode* const node = playback.GetSourceAudioNode()) node->SetParameterValueAndEnable(parameter, value, true);
}
std::vector<AudioNode*> Core::GetNodesForEventName(std::string_view eventName) {
  return AudioNode::GetNodesForEventName(eventName);
}

// ---- Inputs of modifiers

void Core::SetRealtimeParameterInput(std::string_view name, float inputValue, float transitionSeconds) {
  if (HasInstance()) RealtimeParameters::Set(name, inputValue, transitionSeconds);
}
void Core::SetRealtimeParameterInput(std::string_view name, float inputValue, const PlaybackInstance& playback,
                                     float transitionSeconds) {
  if (HasInstance()) RealtimeParameters::Set(name, inputValue, playback, transitionSeconds);
}
void Core::SetRealtimeParameterInput(std::string_view name, float inputValue, const engine::SceneObject& followed,
                                     float transitionSeconds) {
  if (HasInstance()) RealtimeParameters::Set(name, inputValue, followed, transitionSeconds);
}
void Core::SetRealtimeState(std::string_view stateName, std::string_view stateString, float transitionSeconds) {
  RealtimeParameters::SetState(stateName, stateString, transitionSeconds);
}

// ---- Mutes

bool Core::IsMusicMuted() { return IsOn(state->music); }
bool Core::IsSfxMuted() { return IsOn(state->sfx); }
bool Core::IsAmbienceMuted() { return IsOn(state->ambience); }
void Core::MuteMusic(bool mute) { Set(state->music, mute, &EngineAudioWrapper::MuteMusic); }
void Core::MuteSfx(bool mute) { Set(state->sfx, mute, &EngineAudioWrapper::MuteSfx); }
void Core::MuteAmbience(bool mute) { Set(state->ambience, mute, &EngineAudioWrapper::MuteAmbience); }

// ---- Banks

SoundbankState Core::LoadBank(const std::string& bankName, SoundbankLoading loadingMode) {
  SoundbankManager* const manager = SoundbankManager::Instance();
  return manager ? manager->LoadBank(bankName, loadingMode) : SoundbankState::Unknown;
}
void Core::UnLoadBank(const std::string& bankName) {
  if (SoundbankManager* const manager = SoundbankManager::Instance()) manager->UnloadBank(bankName);
}
SoundbankState Core::GetBankState(std::string_view bankName) { return SoundbankManager::GetBankState(bankName); }
bool Core::IsBankLoaded(std::string_view bankName) { return SoundbankManager::IsBankLoaded(bankName); }
std::vector<std::string> Core::GetSoundbankNamesForEvent(std::string_view eventName) {
  std::vector<std::string> names;
  for (const AudioNode* node : GetNodesForEventName(eventName)) {
    names.push_back(node->GetCombinedValue(StringParameter::SoundbankName));
  }
  return names;
}

// ---- Diagnostics and conversions

LogLevel Core::LogLevelAudioLog() { return *Information::LogLevel; }
void Core::SetLogLevelAudioLog(LogLevel value) { Information::LogLevel = value; }
LogLevel Core::LogLevelDeviceConsole() { return *Logger::LogLevel; }
void Core::SetLogLevelDeviceConsole(LogLevel value) { Logger::LogLevel = value; }
void Core::ShowRuntimeDebugger() { RuntimeDebugger::ShowWindow(); }

float Core::GetPitchFactorFromDeltaCents(float deltaCents) { return std::exp2(deltaCents / 1200); }
float Core::GetDeltaCentsForPitchFactor(float pitchFactor) { return 1200 * std::log2(pitchFactor); }
float Core::GetVolumeChangeInDB(float volumeFactor) {
  return volumeFactor > 0 ? 20 * std::log10(volumeFactor) : std::numeric_limits<float>::lowest();
}
float Core::GetVolumeChangeFactorFromDB(float changeInDb) { return std::pow(10.0f, changeInDb / 20); }

}  // namespace quellon::audio
