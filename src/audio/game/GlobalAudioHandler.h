#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "audio/engine/Core.h"
#include "audio/game/AudioEvents.h"
#include "base/sounds/PopupNotices.h"
#include "engine/audio/AudioMixerGroup.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

enum class SceneEnum : int;

// Chooses the music for menu and run, and lets it step back behind popups, pauses and scene changes. The first scene
// brings one, which stays; without it sounds play all the same.
class GlobalAudioHandler final : public engine::Component {
 public:
  using Snapshots = AudioEvents::Snapshots;
  using Snapshot = std::shared_ptr<const engine::AudioMixerSnapshot>;

  static GlobalAudioHandler* Instance();  // null: there is none

  engine::Ref<engine::SceneObject> audioListener;  // kept on the ground
  Snapshots activeSnapshot = Snapshots::None;      // the one asked for last
  quellon::audio::PostResult musicPostResult;      // of the synced music: its layers play through menu and runs

  // A snapshot of None leaves all as loud as the nodes say.
  Snapshot mainSnapshot, transitionSnapshot, levelCompleteSnapshot, popupSnapshot, corePopupSnapshot, pauseSnapshot;
  // Nothing plays them yet.
  engine::List<std::string> VillageAmbienceOneShots, FarmlandsAmbienceOneShots, CavelandsAmbienceOneShots;

  // Start the music from its beginning; they work without a handler, too.
  static void PlaySyncedMusic();
  static void PlayBossMusic();  // in place of the synced music
  void SetSnapshot(Snapshots snapshot);
  void SetTheme(AudioEvents::Biomes biome, bool isRaining);
  void OnMetaStart();
  void OnCoreStart();
  void OnSceneTransitionStarted(SceneEnum scene);
  void OnSceneTransitionHappened(SceneEnum scene);
  void SetPopupOpenSnapshot(const OpenPopUpData& data);
  void SetPopupCloseSnapshot(const OpenPopUpData& data);

  // Maps a value linearly from one range to another, beyond its ends, too; 0 when the first range is empty or reversed.
  static float MapRange(float inRangeA, float inRangeB, float outRangeA, float outRangeB, float value);

  void Awake() override;
  void OnEnable() override;
  void Start() override;
  void LateUpdate() override;  // after the listener has followed the hero
  void OnDisable() override;
  RECORD(GlobalAudioHandler, mainSnapshot, transitionSnapshot, levelCompleteSnapshot, popupSnapshot, corePopupSnapshot,
         pauseSnapshot, VillageAmbienceOneShots, FarmlandsAmbienceOneShots, CavelandsAmbienceOneShots)

 private:
  void KeepMusicPlaying();
  void StepBackForTheTop();
  void Forget(const std::string& popup);

  quellon::audio::PostResult bossMusic;
  std::vector<std::pair<std::string, Snapshots>> steppedBackFor;  // open popups by name, the last one on top
  AudioEvents::Biomes currentBiome = AudioEvents::Biomes::Farmland;
  bool initRun = false;  // true until the menu has been shown for the first time
};

// Tells the handler that the player hears from here.
class AudioListenerHandler final : public engine::Component {
 public:
  void Start() override;
};
