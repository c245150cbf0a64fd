/*
 * Plays runs with their sounds and checks two things: that the sound does not influence the run,
 * and that pauses, hits and deaths are heard as they should be. The first test hashes the state
 * after three runs that differ in their sound output alone. The others read the active snapshot,
 * the state of the hit source or how often a sound was heard; where sounds are counted, LetSound
 * comes before Play.
 */
#include "app/Recording.h"
#include "audio/game/GlobalAudioHandler.h"
#include "base/settings/SettingsSaveData.h"
#include "base/sounds/SfxManager.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"
#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "player/progress/TrackingEventData.h"
#include "player/skills/EntityUtils.h"
#include "run/RunGame.h"
#include "run/combat/Hits.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/PausePopup.h"
#include "ui/Popups.h"

// A run with all its sounds.
class RunSoundTest : public RunGame {
 protected:
  enum class Sound { FromDevice, Muted, WithoutDevice };

  // Pins down what could differ between runs: the saved game is dropped, the attempts are cleared
  // and the seed is fixed. What remains is the sound, so unequal hashes mean that it has touched
  // the run.
  uint64_t StateAfterARunWith(Sound sound) {
    CloseAndStartAgain();
    Saved<GameStateSaveData>().Abort();  // so that each run is a new one
    auto& tries = Saved<TrackingEventData>();
    tries.stageAttempts = tries.replayedStageAttempts = engine::List<int>::New();  // the ground differs each time
    engine::Random::Seed(7);
    // SDL's dummy driver plays into nothing, so a device can be opened on a machine without one.
    // It has to be chosen before the device is opened.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    if (sound != Sound::WithoutDevice) engine::Audio::OpenDevice();
    EXPECT_EQ(engine::Audio::GetDriver() == engine::Audio::Driver::Device, sound != Sound::WithoutDevice);
    engine::Assets::Load<engine::Template>("sounds/boot")->Copy();
    SfxManager::MuteSfx(sound == Sound::Muted);
    SfxManager::MuteMusic(sound == Sound::Muted);
    Play();
    for (int i = 0; i < 40; i++) AddCreature({engine::Random::Range(-9.0f, 9.0f), 7, 0});
    for (int frame = 0; frame < 200; frame++) {
      // The sounds are asked for in each frame and in all three modes. If one drew from the run's
      // random numbers just when it is audible, the later draws would shift and the hash would
      // differ.
      SfxManager::PlayOnSkill(SkillType::FIREBALL, OnWhen::HIT);
      SfxManager::PlayItemLoot(ItemLootType::Xp, OnWhen::DEFAULT);
      game.hitAudioSource().value->Play();
      Step();
    }
    const uint64_t state = HashState();
    engine::Audio::CloseDevice();
    unsetenv("SDL_AUDIODRIVER");
    return state;
  }
};

TEST_F(RunSoundTest, EndsTheSameWhateverIsHeard) {
  const uint64_t heard = StateAfterARunWith(Sound::FromDevice);
  EXPECT_EQ(StateAfterARunWith(Sound::Muted), heard);
  EXPECT_EQ(StateAfterARunWith(Sound::WithoutDevice), heard);
}

TEST_F(RunSoundTest, MusicMakesRoomForPausesAndTheEnd) {
  LetSound();
  Play();
  const auto snapshot = [] { return GlobalAudioHandler::Instance()->activeSnapshot; };
  InGameUIManager& screen = **InGameUIManager::instance;
  screen.Pause();
  EXPECT_EQ(snapshot(), AudioEvents::Snapshots::Pause);
  Popups::Get<PausePopup>("popups/pause")->Close();
  EXPECT_EQ(snapshot(), AudioEvents::Snapshots::Snapshot);
  Step(30);
  state.SetGameOver(false, false);
  Step(5);
  EXPECT_EQ(snapshot(), AudioEvents::Snapshots::LevelEnd);
  EXPECT_EQ(TimesHeard("mus_stinger_core_level_fail"), 1);
  EXPECT_EQ(TimesHeard("ui_core_level_fail"), 1);
}

TEST_F(RunSoundTest, HitsAreHeardUnlessSoundsAreOff) {
  Play();
  Disarm();
  GameEntity& enemy = AddCreature({3, 0, 0});
  Step(2);
  for (const bool isMuted : {false, true}) {
    Saved<SettingsSaveData>().soundMuted = isMuted;
    // Lets the sound of the first hit run out; otherwise the source could still be playing when
    // the muted hit is checked.
    StepSeconds(1);
    Hits::AddDamage(enemy, 1, false);
    Step();
    EXPECT_EQ(game.hitAudioSource().value->IsPlaying(), !isMuted);
  }
}

TEST_F(RunSoundTest, WhoIsStrongIsHeardWhenHeFalls) {
  LetSound();
  Play();
  Disarm();
  // Takes the setter of a mark, so that the same death can be tried for different ranks. The
  // counts add up over the calls: the elite brings the burst to 1, the boss brings it to 2 and
  // adds his own sound.
  const auto fells = [this](void (GameEntity::*mark)(bool)) {
    GameEntity& enemy = AddCreature({4, 0, 0});
    (enemy.*mark)(true);
    Step(2);
    enemy.gettingDestroyed(true);
    StepSeconds(2.5f);
  };
  fells(&GameEntity::isEnemy);
  EXPECT_EQ(TimesHeard("gp_enemy_burst"), 0);
  fells(&GameEntity::isElite);
  EXPECT_EQ(TimesHeard("gp_enemy_burst"), 1);
  EXPECT_EQ(TimesHeard("gp_boss_death"), 0);
  fells(&GameEntity::isBoss);
  EXPECT_EQ(TimesHeard("gp_enemy_burst"), 2);
  EXPECT_EQ(TimesHeard("gp_boss_death"), 1);
}
