#include "audio/game/GlobalAudioHandler.h"

#include <algorithm>

#include "audio/engine/playback/AudioEmitter.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/audio/Audio.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"

using quellon::audio::AudioEmitter;
using quellon::audio::Core;

COMPONENT(GlobalAudioHandler);
COMPONENT(AudioListenerHandler);

namespace {

engine::Static<engine::Ref<GlobalAudioHandler>> theOne;

constexpr const char* kMetaCore = "Meta_Core";  // the state that the layers of music listen to

// Music that is fading out no longer counts as heard.
bool IsHeard(const quellon::audio::PostResult& posted) {
  return std::ranges::any_of(posted.PostedActions, [](const auto& action) {
    return !action->IsCancelled && std::ranges::any_of(action->LaunchedPlaybackInstances, [](const auto& playback) {
      return playback->HasPlayback() && playback->Emitter->GetState() != AudioEmitter::State::FadingToStop;
    });
  });
}

// None: this popup leaves the mixer as it is.
AudioEvents::Snapshots SnapshotFor(PopUpType type) {
  using enum AudioEvents::Snapshots;
  switch (type) {
    case PopUpType::Energy:
    case PopUpType::RouletteInfo:
    case PopUpType::LevelUp:
    case PopUpType::Slot:
      return CorePopup;
    case PopUpType::LevelEnd:
      return LevelEnd;
    case PopUpType::Pause:
      return Pause;
    default:
      return None;
  }
}

}  // namespace

GlobalAudioHandler* GlobalAudioHandler::Instance() { return *theOne; }

// If the first scene is opened again, the existing handler stays.
void GlobalAudioHandler::Awake() {
  if (*theOne) return Object().Destroy();
  *theOne = this;
}

void GlobalAudioHandler::Start() {
  engine::Scene::KeepAlways(&Object());
  initRun = true;
}

void GlobalAudioHandler::OnEnable() {
  AudioEvents::SetSnapshot->Add(this, &GlobalAudioHandler::SetSnapshot);
  AudioEvents::SetTheme->Add(this, &GlobalAudioHandler::SetTheme);
  AudioEvents::OnMetaStart->Add(this, &GlobalAudioHandler::OnMetaStart);
  AudioEvents::OnCoreStart->Add(this, &GlobalAudioHandler::OnCoreStart);
  PopupNotices::OnPopupOpen->Add(this, &GlobalAudioHandler::SetPopupOpenSnapshot);
  PopupNotices::OnPopupClose->Add(this, &GlobalAudioHandler::SetPopupCloseSnapshot);
  SfxManager::OnTransitionStarted->Add(this, &GlobalAudioHandler::OnSceneTransitionStarted);
  SfxManager::OnTransitionHappened->Add(this, &GlobalAudioHandler::OnSceneTransitionHappened);
}

void GlobalAudioHandler::OnDisable() {
  AudioEvents::SetSnapshot->RemoveAll(this);
  AudioEvents::SetTheme->RemoveAll(this);
  AudioEvents::OnMetaStart->RemoveAll(this);
  AudioEvents::OnCoreStart->RemoveAll(this);
  PopupNotices::OnPopupOpen->RemoveAll(this);
  PopupNotices::OnPopupClose->RemoveAll(this);
  SfxManager::OnTransitionStarted->RemoveAll(this);
  SfxManager::OnTransitionHappened->RemoveAll(this);
}

void GlobalAudioHandler::LateUpdate() {
  if (!audioListener) return;
  const engine::Vec3 place = audioListener->Position();
  audioListener->SetPosition({place.x, place.y, 0});
}

float GlobalAudioHandler::MapRange(float inRangeA, float inRangeB, float outRangeA, float outRangeB, float value) {
  const float range = inRangeB - inRangeA;
  return range > 0 ? outRangeA + (outRangeB - outRangeA) * (value - inRangeA) / range : 0;
}

// ---- Music

void GlobalAudioHandler::PlaySyncedMusic() {
  quellon::audio::PostResult posted = Core::PostEvent("play_synced_music");
  if (*theOne) (*theOne)->musicPostResult = std::move(posted);
}

void GlobalAudioHandler::PlayBossMusic() {
  Core::PostEvent("stop_synced_music");
  quellon::audio::PostResult posted = Core::PostEvent("play_boss_music");
  if (*theOne) (*theOne)->bossMusic = std::move(posted);
}

// Starts the music unless some can be heard: a continued run may still have that of its boss.
void GlobalAudioHandler::KeepMusicPlaying() {
  if (!IsHeard(musicPostResult) && !IsHeard(bossMusic)) PlaySyncedMusic();
}

void GlobalAudioHandler::OnMetaStart() {
  Core::PostEvent("stop_boss_music");
  Core::PostEvent("mus_default_trans_to_meta");
  Core::SetRealtimeState(kMetaCore, "Meta", std::exchange(initRun, false) ? 0 : 1);
  KeepMusicPlaying();
}

void GlobalAudioHandler::OnCoreStart() {
  Core::PostEvent("mus_default_trans_to_core");
  Core::SetRealtimeState(kMetaCore, "Core", 1);
  KeepMusicPlaying();
}

void GlobalAudioHandler::SetTheme(AudioEvents::Biomes biome, bool /*isRaining*/) { currentBiome = biome; }

// ---- The mixer's states

void GlobalAudioHandler::SetSnapshot(Snapshots snapshot) {
  activeSnapshot = snapshot;
  const auto moveTo = [](const Snapshot& target, float seconds) { engine::Audio::TransitionTo(target, seconds); };
  switch (snapshot) {
    case Snapshots::Transition:
      return moveTo(transitionSnapshot, 1);
    case Snapshots::LevelEnd:
      return moveTo(levelCompleteSnapshot, 0.2f);
    case Snapshots::Popup:
      return moveTo(popupSnapshot, 0.2f);
    case Snapshots::CorePopup:
      return moveTo(corePopupSnapshot, 0.2f);
    case Snapshots::Pause:
      return moveTo(pauseSnapshot, 0.2f);
    default:
      return moveTo(mainSnapshot, 0.2f);
  }
}

void GlobalAudioHandler::OnSceneTransitionStarted(SceneEnum scene) {
  if (scene == SceneEnum::Main) return;
  if (scene == SceneEnum::Game) Core::PostEvent("stop_boss_music");  // by a cheat one run follows another
  steppedBackFor.clear();                                            // popups close with their scene
  SetSnapshot(Snapshots::Transition);
}
void GlobalAudioHandler::OnSceneTransitionHappened(SceneEnum scene) {
  if (scene != SceneEnum::Main) StepBackForTheTop();  // cards or a pause may be open from the start
}

void GlobalAudioHandler::SetPopupOpenSnapshot(const OpenPopUpData& data) {
  const Snapshots snapshot = SnapshotFor(data.PopUpType);
  if (snapshot == Snapshots::None) return;
  Forget(data.GameObjectName);
  steppedBackFor.emplace_back(data.GameObjectName, snapshot);
  SetSnapshot(snapshot);
}

// Another popup may still be open below: a question over the pause, an advert over the cards.
void GlobalAudioHandler::SetPopupCloseSnapshot(const OpenPopUpData& data) {
  Forget(data.GameObjectName);
  StepBackForTheTop();
}

void GlobalAudioHandler::StepBackForTheTop() {
  SetSnapshot(steppedBackFor.empty() ? Snapshots::Snapshot : steppedBackFor.back().second);
}

void GlobalAudioHandler::Forget(const std::string& popup) {
  std::erase_if(steppedBackFor, [&popup](const auto& each) { return each.first == popup; });
}

void AudioListenerHandler::Start() {
  if (*theOne) (*theOne)->audioListener = &Object();
}
