#include "AudioTest.h"
#include "Golden.h"
#include "audio/engine/extras/Analytics.h"
#include "audio/engine/extras/AudioTimeline.h"
#include "audio/engine/extras/StateStack.h"
#include "audio/engine/playback/AudioEmitter.h"
#include "engine/core/Log.h"

using namespace quellon::audio;

// ---- StateStack

class StateStackTest : public testing::Test {
 protected:
  void Push(const std::string& name) {
    const auto state = std::make_shared<State>(name);
    const auto tell = [this, name](const char* what) { return [this, name, what] { told += name + what + " "; }; };
    state->WhenPushed = tell("+");
    state->WhenInterrupted = tell("|");
    state->WhenResumed = tell("!");
    state->WhenDropped = tell("-");
    stack.Push(state);
  }
  std::string Told() { return std::exchange(told, ""); }

  StateStack stack;
  std::string told;
};

TEST_F(StateStackTest, TellsEachStateWhatBecomesOfIt) {
  stack.Pop();
  for (const char* each : {"music", "fight", "menu", "help"}) Push(each);
  EXPECT_EQ(Told(), "music+ music| fight+ fight| menu+ menu| help+ ");
  stack.DropOnly("fight");
  EXPECT_EQ(Told(), "fight- ");
  stack.DropUntil("music");
  EXPECT_EQ(Told(), "help- menu- music! ");
  stack.DropUntil("music");
  EXPECT_EQ(Told(), "music! ");
  Push("fight");
  Push("menu");
  Told();
  stack.DropStateAndStatesAboveIt("fight");
  EXPECT_EQ(Told(), "menu- fight- music! ");
  Push("fight");
  Told();
  stack.DropOnly("fight");
  EXPECT_EQ(Told(), "fight- music! ");
  Push("fight");
  Told();
  EXPECT_EQ(stack.SwitchTo("music")->Name, "music");
  EXPECT_EQ(Told(), "fight- music! ");
  const auto content = std::make_shared<StateContent>();
  stack.SwitchTo("map", content, [this] { told += "new"; });
  EXPECT_EQ(Told(), "music| new");
  EXPECT_TRUE(stack.Contains("map", content.get()));
  EXPECT_FALSE(stack.Contains("map", std::make_unique<StateContent>().get()));
  for (const char* each : {"fight", "menu", "fight"}) Push(each);
  Told();
  stack.DropStateAndStatesAboveIt("fight");  // there are two: the upper one goes
  EXPECT_EQ(Told(), "fight- menu! ");
}

TEST_F(StateStackTest, CountsTimeInTheStackAndOnTop) {
  Push("music");
  stack.Update(1);
  Push("fight");
  std::string tops;
  stack.Get(0)->WhenUpdated = stack.Get(1)->WhenUpdated = [&tops](bool isTop) { tops += isTop ? "top " : "below "; };
  stack.Update(2);
  EXPECT_EQ(tops, "below top ");
  EXPECT_EQ(stack.Get(0)->LifeTimeSeconds, 3);
  EXPECT_EQ(stack.Get(0)->TopTimeSeconds, 1);
  EXPECT_EQ(stack.Top()->TopTimeSeconds, 2);
}

// ---- Clips of a timeline

class AudioTimelineTest : public AudioTest {
 protected:
  AudioTimelineTest()
      : top(Tree(R"({ "AudioNode": { "NodeActions": { "thunder": "Play" }, "FadeOut": 0.1 }, "children": [
          { "AudioNode": { "AudioClipKey": "a" } }, { "AudioNode": { "AudioClipKey": "b" } } ] })")) {}
  struct Item final : AudioTimelineItem {
    Item(const AudioTimelineItem& designed, std::string& told) : AudioTimelineItem(designed), told(told) {}
    void OnPostingAudioEvent() override { told += "begins "; }
    void OnPlayableEndReached() override { told += "ends "; }
    void OnAllPlaybackStopped() override { told += "is silent "; }
    std::string& told;
  };
  std::shared_ptr<AudioTimelineItem> Clip(bool isImmortal) {
    AudioTimelineAsset asset;
    asset.Item.AudioEvent = "thunder";
    asset.Item.Immortal = isImmortal;
    return std::make_shared<Item>(*asset.CreateBehaviour(), told);
  }
  std::string told;
  AudioNode& top;
};

TEST_F(AudioTimelineTest, SoundsFollowTheirClip) {
  const auto clip = Clip(false);
  clip->ProcessFrame({.IsPlaying = false});
  EXPECT_EQ(Playing(top), "");
  clip->ProcessFrame({.Weight = 0.25f});
  EXPECT_EQ(Playing(top), "ab");
  EXPECT_EQ(top.GetBranchPlaybackInstances()[0]->PlaybackInstance->Emitter->Source().volume, 0.25f) << "at once";
  for (const float weight : {0.5f, 0.0f, 0.5f}) {
    clip->ProcessFrame({.Weight = weight});
    for (const auto& each : top.GetBranchPlaybackInstances()) {
      EXPECT_EQ(each->PlaybackInstance->Emitter->Source().volume, weight);
    }
  }
  clip->OnBehaviourPause({.IsPlaying = false, .Time = 1, .Duration = 3, .DeltaTime = 0.1});
  StepSeconds(0.3);
  EXPECT_EQ(Playing(top), "ab") << "it was only halted";
  clip->OnBehaviourPause({.IsPlaying = false, .Time = 2.95, .Duration = 3, .DeltaTime = 0.1});
  StepSeconds(0.3);
  EXPECT_EQ(Playing(top), "");
  EXPECT_EQ(ReportsOf(InfoType::AudioTimelinePlaybackStopped), 1);
  EXPECT_EQ(told, "begins ends is silent ");
}

TEST_F(AudioTimelineTest, ImmortalSoundsGoOn) {
  auto clip = Clip(true);
  clip->ProcessFrame({});
  for (int i = 0; i < 2; i++) clip->OnGraphStop();
  EXPECT_EQ(told, "begins ends ");
  clip = nullptr;
  StepSeconds(0.5);
  EXPECT_EQ(Playing(top), "ab");
  StepSeconds(1);
  EXPECT_EQ(Playing(top), "");
}

// ---- Analytics

TEST_F(AudioTest, EveryWayToHearTheGameHasItsTime) {
  std::string text;
  Analytics::PostAnalyticsEvent = [&text](std::string_view name, const Analytics::Parameters& parameters) {
    text += fmt::format("{}\n", name);
    for (const auto& [key, value] : parameters) text += fmt::format("  {} {}\n", key, value);
  };
  auto* const analytics = engine::SceneObject::Make("analytics")->Add<Analytics>();
  DeviceStatus device;
  analytics->device = [&device] { return device; };
  StepSeconds(10, 0.25);
  float volume = 10;
  bool isMuted = false;
  for (bool DeviceStatus::* way :
       {&DeviceStatus::WiredHeadphonesOn, &DeviceStatus::BluetoothHeadphonesOn, &DeviceStatus::BluetoothSpeakerOn,
        &DeviceStatus::CastingOn, &DeviceStatus::HardwareMuted}) {
    device = {.MediaVolume = static_cast<int>(volume += 15)};
    device.*way = true;
    Core::MuteAmbience(isMuted);
    Core::MuteSfx(isMuted = !isMuted);
    StepSeconds(volume, 0.25);
    Analytics::AnnounceGameContextChange(fmt::format("at volume {}", volume));
  }
  StepSeconds(1, 0.25);
  ExpectGolden("audio-analytics", text, 0);
}

TEST(DeviceStatusTest, ADesktopIsHeardThroughItsSpeakers) {
  const DeviceStatus status = DeviceStatus::Read();
  EXPECT_EQ(status.MediaVolume, 100);
  EXPECT_TRUE(status.AudioEnabled());
  EXPECT_FALSE(status.HardwareMuted || status.HeadphonesOn() || status.CastingOn);
}

TEST_F(AudioTest, HowThePlayerHearsTheGameIsPosted) {
  std::vector<std::map<std::string, std::string>> events;
  Analytics::PostAnalyticsEvent = [&events](std::string_view name, const Analytics::Parameters& parameters) {
    EXPECT_EQ(name, "audio_events");
    events.emplace_back(parameters.begin(), parameters.end());
  };
  auto* const analytics = engine::SceneObject::Make("analytics")->Add<Analytics>();
  DeviceStatus device{.BluetoothSpeakerOn = true, .MediaVolume = 40};
  analytics->device = [&device] { return device; };
  Core::MuteMusic(true);
  StepSeconds(61.5, 0.25);
  ASSERT_EQ(events.size(), 1u);
  EXPECT_EQ(events[0]["avg_music_volume"], "0");
  EXPECT_EQ(events[0]["avg_sfx_volume"], "100");
  EXPECT_EQ(events[0]["avg_device_media_volume"], "40");
  EXPECT_EQ(events[0]["muted_music_time"], events[0]["audio_measured_time"]);
  EXPECT_EQ(events[0]["audio_active_time"], "50");
  EXPECT_EQ(events[0]["bluetooth_total_time"], "50");
  EXPECT_EQ(events[0]["game_context"], "menu");

  device = {.HardwareMuted = true};
  StepSeconds(20, 0.25);
  for (int i = 0; i < 2; i++) Analytics::AnnounceGameContextChange("run");  // announcing it twice hides nothing
  StepSeconds(1, 0.25);
  ASSERT_EQ(events.size(), 2u);
  EXPECT_EQ(events[1]["game_context"], "menu") << "what was before the change";
  EXPECT_GE(std::stoi(events[1]["muted_hardware_time"]), 5);
  const engine::Log::Capture log;
  device.MediaVolume = 7;
  analytics->device = []() -> DeviceStatus { throw engine::Error("it is gone"); };
  StepSeconds(20, 0.25);
  EXPECT_TRUE(analytics->GetDeviceStatus().HardwareMuted);
}
