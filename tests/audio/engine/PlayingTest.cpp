#include "../../engine/audio/SoundTest.h"
#include "AudioTest.h"
#include "Golden.h"
#include "engine/audio/AudioListener.h"
#include "engine/core/Log.h"
#include "player/Records.h"

using namespace quellon::audio;
using engine::Json;
using engine::SceneObject;

// What becomes of sounds from their event to their end. golden/audio-playing.txt tells, for each thing that happens to
// them, how loud it is on the left and on the right in each quarter of a second, what the engine reports, what its
// sounds are told to do, and which banks are held for them.
class PlayingTest : public AudioTest, protected Hearing {
 protected:
  PlayingTest() {
    engine::Audio::DriveByHand();
    Core::SetLogLevelAudioLog(LogLevel::Debug);
    banks->LocalBankAutoUnload = true;
    banks->LocalBankAutoUnloadingSeconds = 6;
  }

  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "silence": "Stop" } },
    "children": [
    { "name": "steady", "AudioNode": { "AudioClipKey": "a", "Loop": true, "FadeIn": 0.5, "FadeOut": 0.75,
        "NodeActions": { "hum": "Play", "hum at once": { "FadeOverride": true }, "no hum": { "ExecutedAction": "Stop",
        "FadeOverride": true, "FadeDuration": 0.25 } }, "ParameterModifiers": [ { "TriggerName": "rush" ,
        "InitialInputValue": 1 }, { "TriggerName": "rush", "InitialInputValue": 1, "ParameterToModify": "PanStereo",
        "TargetOnlyInstances": true } ] } },
    { "name": "varied", "AudioNode": { "AudioClipKey": "b", "VolumeRandomization": [0.2, 0.8], "PanRandomization": [-1, 1],
        "PitchRandomization": [0.8, 1.2], "SpatialBlend": 0.5, "MaxDistance": 20, "EchoFilter": true, "EchoDelay": 0.3,
        "RolloffMode": { "AudioRolloffMode": "Custom", "CustomCurve": { "keys": [{ "value": 0.5 }] } },
        "NodeActions": { "hit": "Play" } } },
    { "name": "plain", "AudioNode": { "AudioClipKey": "c", "NodeActions": { "click": "Play" } } },
    { "name": "few", "AudioNode": { "MaxBranchInstances": 2, "FadeOut": 0.5, "NodeActions": {
        "few": { "ExecutedAction": "PlayNext", "InstanceLimitMode": "DiscardNewest" },
        "last few": { "ExecutedAction": "PlayNext", "MaxFadingInstancesForDiscard": 1 } } }, "children": [
      { "AudioNode": { "AudioClipKey": "d" } }, { "AudioNode": { "AudioClipKey": "e", "Pitch": 0.5 } } ] },
    { "name": "ladder", "AudioNode": { "BeginsAnewAfter": 1, "NodeActions": { "step": "PlayNext" },
        "ParameterModifiers": [ { "TriggerName": "ladder", "ParameterToModify": "Pitch",
        "InitialInputValue": 1 } ] }, "children": [ { "AudioNode": { "AudioClipKey": "f" } },
      { "AudioNode": { "AudioClipKey": "g" } }, { "AudioNode": { "AudioClipKey": "h" } } ] },
    { "name": "late", "AudioNode": { "Delay": 0.5, "NodeActionCooldown": 1, "NodeActions": {
        "late": "PlayAllSequentially" } }, "children": [ { "AudioNode": { "AudioClipKey": "t", "Delay": 0.25 } },
      { "AudioNode": { "AudioClipKey": "c", "LeafNodeCooldown": 60 } }, { "AudioNode": { "AudioClipKey": "z" } } ] } ] })");

  void Post(const char* event, SceneObject* go = nullptr, std::optional<float> delay = {},
            std::optional<float> fade = {}) {
    result = Core::PostEvent(event, go, delay, fade);
    for (const auto& posted : result.PostedActions) {
      posted->OnPlaybackEnded = [this](PlaybackInstance& each) { calls += " end-" + each.AudioClipKey(); };
      posted->OnPlaybackStarted = [this](PlaybackInstance& each) { calls += " start-" + each.AudioClipKey(); };
    }
    for (const auto& each : result.GetLaunchedPlaybackInstances()) last = each;
  }

  Json Now() {
    Json all = Json::Object();
    std::map<std::string, int> count;
    for (AudioNode* each : top.GetBranchPlaybackInstances()) {
      if (!each) continue;
      const AudioEmitter& emitter = *each->PlaybackInstance->Emitter;
      Json sound = SettingsOf(emitter);
      sound.Set("state", engine::EnumName(emitter.GetState()));
      sound.Set("x", emitter.Object().Position().x);
      const std::string& clip = emitter.LeafNodeKey();
      all.Set(fmt::format("{}{}", clip, ++count[clip]), sound);
    }
    all.Set("bank", engine::EnumName(Core::GetBankState("Test")));
    all.Set("clips in use", SoundbankManager::GetBankReferenceCount("Test"));
    for (const auto& [key, handle] : banks->GetAudioHandles()) all.Set("uses of " + key, handle.ReferenceCount);
    return Json::Parse(all.ToText());
  }

  // Reports since the last call, and which objects they come from.
  std::string Reports() {
    std::string text;
    for (const Message& each : Information::Instance().Messages()) {
      if (each.SerialNumber < nextMessage) continue;
      nextMessage = each.SerialNumber + 1;
      text += fmt::format("  {} {} ({})\n", engine::EnumName(each.InfoType), each.Text, each.NodeName());
    }
    return text;
  }

  std::string Loudness() {
    const auto mean = [](const std::vector<float>& samples) {
      double sum = 0;
      for (const float each : samples) sum += std::abs(each);
      return sum / static_cast<double>(samples.size());
    };
    return fmt::format(" {:.2f} {:.2f} ", mean(left), mean(right));
  }

  std::shared_ptr<PlaybackInstance> last;
  PostResult result;
  std::string calls;
  int64_t nextMessage = 0;
};

TEST_F(PlayingTest, EachSoundGoesItsWay) {
  SceneObject* const ears = SceneObject::Make("ears");
  ears->Add<engine::AudioListener>();
  SceneObject* const hero = SceneObject::Make("hero");
  hero->SetPosition({4, 0, 0});
  const std::pair<const char*, std::function<void()>> deeds[] = {
      // ---- Fades
      {"hum", [&] { Post("hum"); }},
      {"pause", [&] { Core::Pause(*last); }},
      {"pause once more", [&] { Core::Pause(*last, 0); }},
      {"go on", [&] { Core::Resume(*last); }},
      {"go on, though it does", [&] { Core::Resume(*last); }},
      {"pause at once", [&] { Core::Pause(*last, 0); }},
      {"end while it pauses", [&] { Core::Stop(*last); }},
      {"hum at once", [&] { Post("hum at once"); }},
      {"pause slowly", [&] { Core::Pause(*last, 2); }},
      {"end sooner", [&] { Core::Stop(*last, 0.75f); }},
      {"hum very slowly", [&] { Post("hum", nullptr, {}, 4); }},
      {"that fast", [&] { Core::Resume(*last, 0.5f); }},
      {"no hum", [&] { Post("no hum"); }},
      {"hum by the mixer", [&] { Post("hum at once"), last->Emitter->SmoothFading = true, Core::Pause(*last, 1); }},
      {"back by the mixer", [&] { Core::Resume(*last, 1); }},
      {"quieter by the mixer", [&] { Core::Pause(*last, 2); }},
      {"loud at once", [&] { Core::Resume(*last, 0); }},
      {"volume", [&] { Core::SetVolume(*last, 0.5f); }},
      {"end by the mixer", [&] { Core::Stop(*last, 0.5f); }},
      {"hum again", [&] { Post("hum at once"); }},
      {"pitch", [&] { Core::SetPitch(*last, 1.5f); }},
      {"its node's", [&] { Core::SetParameterValue(*last, FloatParameter::Pitch, 0.5f); }},
      {"the node's at rest", [&] { Core::SetParameterValue(*last, FloatParameter::Pitch, 1); }},
      // ---- Inputs
      {"no rush", [] { Core::SetRealtimeParameterInput("rush", 0.5f, 1); }},
      {"rush", [] { Core::SetRealtimeParameterInput("rush", 1); }},
      {"rush for it", [&] { Core::SetRealtimeParameterInput("rush", -1, *last, 0.5f); }},
      {"unknown input", [] { Core::SetRealtimeParameterInput("rash", 1); }},
      {"silence", [&] { Post("silence"); }},
      // ---- Followed
      {"hit the hero", [&] { Post("hit", hero); }},
      {"he runs", [&] { Post("hum", hero), Post("hum"), hero->SetPosition({10, 0, 0}); }},
      {"rush for him", [&] { Core::SetRealtimeParameterInput("rush", -1, *hero, 0.5f); }},
      {"hit him again", [&] { Post("hit", hero), Post("hum at once", hero); }},
      {"he is gone", [&] { hero->Destroy(); }},
      {"a call comes", [] { engine::App::OnPause().Raise("test", true); }},
      {"it ends", [] { engine::App::OnPause().Raise("test", false); }},
      // ---- Limits
      {"few", [&] { Post("few"), Post("few"); }},
      {"too many", [&] { Post("few"), Post("few"), Post("few"); }},
      {"the last ones", [&] { Post("few"), Post("few"), Post("last few"), Post("last few"); }},
      {"step", [&] { Post("step"); }},
      {"next step", [&] { Post("step"); }},
      {"another step", [&] { Post("step"); }},
      // ---- Delays
      {"late", [&] { Post("late"); }},
      {"too early", [&] { Post("late"); }},
      {"it goes on", [] {}},
      {"click later", [&] { Post("click", nullptr, 0.5f); }},
      {"not at all", [&] { Post("click", nullptr, 0.5f), result.CancelPendingPlayback(); }},
      {"its bank goes", [&] { Post("click", nullptr, 0.5f), Core::UnLoadBank("Test"); }},
      {"and all else", [&] { Post("click"), result.StopAllPlayback(); }},
      {"an unknown one", [&] { Post("clack"); }},
      // ---- Switches
      {"no effects", [&] { Post("hum at once"), Core::MuteSfx(true); }},
      {"no music", [] { Core::MuteMusic(true); }},
      {"effects", [] { Core::MuteSfx(false); }},
      {"stop the event", [] { Core::StopAudioEvents("hum at once"); }},
      {"a long rest", [&] { StepSeconds(10, 0.1); }},
      {"no such bank", [] { Core::LoadBank("Nowhere", SoundbankLoading::Synchronous); }}};
  const engine::Log::Capture log;
  std::string diary;
  Json before = Now();
  for (const auto& [name, deed] : deeds) {
    deed();
    diary += std::string(name) + "\n";
    std::string loudness;
    for (int i = 0; i < 4; i++) {
      Hear(0.24);
      loudness += Loudness();
      if (i == 0 || i == 3) {
        const Json now = Now();
        diary += TellChanges(before, now);
        before = now;
      }
    }
    diary += Reports() + "  heard" + loudness + "\n";
    if (!calls.empty()) diary += "  calls" + std::exchange(calls, "") + "\n";
  }
  ExpectGolden("audio-playing", diary, 0.011);
}

// Sounds that no node plays are muted by the mixer, where their groups have a name.
TEST_F(PlayingTest, AMuteReachesTheWholeMixer) {
  auto* const source = SceneObject::Make("screen")->Add<engine::AudioSource>();
  source->clip = std::make_shared<engine::AudioClip>("tone", std::vector<int16_t>(48000, 10000));
  source->loops = true;
  source->group = std::make_shared<engine::AudioMixerGroup>(engine::AudioMixerGroup{.exposedVolume = "screens"});
  source->Play();
  wrapper->ExposedSfxVolumeKey = "screens";
  const auto isHeard = [this] {
    Hear(0.5);
    Hear(0.1);
    return Peak(left) > 0.1f;
  };
  EXPECT_TRUE(isHeard());
  Core::MuteMusic(true);
  EXPECT_TRUE(isHeard());
  Core::MuteSfx(true);
  EXPECT_FALSE(isHeard());
  Core::MuteSfx(false);
  EXPECT_TRUE(isHeard());
}
