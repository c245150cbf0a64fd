/*
 * Checks the engine's static entry points: calls before a manager exists, mutes across a restart,
 * conversions of loudness and pitch, and repeated starts of a scene. The first test stands on
 * TestGame, because the constructor of AudioTest would already make the manager.
 */
#include <limits>

#include "AudioTest.h"
#include "audio/engine/Core.h"
#include "engine/data/Preferences.h"

using namespace quellon::audio;

// The run sets its inputs in every frame, whether there is sound or not.
TEST_F(TestGame, NothingHappensBeforeTheManagerIsMade) {
  const engine::Log::Capture log;
  EXPECT_TRUE(Core::PostEvent("hit").IsCancelled());
  Core::SetRealtimeParameterInput("core_rush", 0.5f);
  Core::SetRealtimeState("Meta_Core", "Core");
  EXPECT_EQ(Core::LoadBank("Test", SoundbankLoading::Synchronous), SoundbankState::Unknown);
  EXPECT_TRUE(log.lines.empty());
}

TEST_F(AudioTest, MutesOutliveTheProgram) {
  EXPECT_FALSE(Core::IsMusicMuted());
  Core::MuteMusic(true);
  // Setting the same value again is not reported, so the count stays at one.
  Core::MuteMusic(true);
  EXPECT_EQ(ReportsOf(InfoType::TopLevelMuteSet), 1);
  EXPECT_EQ(engine::Preferences::GetInt(Core::MuteMusicKey), 1);
  engine::Preferences::Save();
  Restart();
  EXPECT_TRUE(Core::IsMusicMuted());
  EXPECT_FALSE(Core::IsSfxMuted());
}

TEST_F(AudioTest, ConvertsLoudnessAndPitch) {
  // An octave is 1200 cents and doubles the speed. Loudness goes by 20 * log10(factor), so 0.1
  // gives -20 dB.
  EXPECT_FLOAT_EQ(Core::GetPitchFactorFromDeltaCents(1200), 2);
  EXPECT_FLOAT_EQ(Core::GetDeltaCentsForPitchFactor(0.5f), -1200);
  EXPECT_FLOAT_EQ(Core::GetVolumeChangeInDB(0.1f), -20);
  EXPECT_FLOAT_EQ(Core::GetVolumeChangeFactorFromDB(20), 10);
  // The logarithm of zero would be minus infinity; the lowest finite float is expected in its
  // place.
  EXPECT_EQ(Core::GetVolumeChangeInDB(0), std::numeric_limits<float>::lowest());
}

TEST_F(AudioTest, IsMadeOnceHoweverOftenItsSceneBegins) {
  const engine::Log::Capture log;
  Core::SetMiddleWareInstance(nullptr);
  EXPECT_TRUE(log.Contains("Null Middleware Instance not allowed."));
  WriteAsset("tree.json", R"({ "AudioNode": { "Category": "Sfx", "SoundbankName": "Test", "AudioClipKey": "a",
    "NodeActions": { "hit": "Play" } } })");
  for (int visit = 0; visit < 2; visit++) {
    engine::SceneObject* const boot = engine::SceneObject::Make("boot");
    // The component gets its list of templates while the object is inactive, so the list is there
    // when activation starts it.
    boot->SetActive(false);
    boot->Add<EngineAudioInitializer>()->ContentTemplates = {"tree"};
    boot->SetActive(true);
    // A second copy of the tree would answer the event too and give two instances on the second
    // visit.
    EXPECT_EQ(Core::PostEvent("hit").GetLaunchedPlaybackInstances().size(), 1u) << visit;  // in the same frame
    Step();
  }
}
