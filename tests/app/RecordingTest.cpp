#include <gtest/gtest.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "TestGame.h"
#include "app/Recording.h"
#include "audio/engine/playback/EngineAudioWrapper.h"
#include "engine/App.h"
#include "engine/core/Background.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/web/Web.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

// Moves by everything that a recording must reproduce: input, time, random numbers.
struct Wanderer : Component {
  void Awake() override { Move(Random::Value()); }
  void OnEnable() override {
    App::OnPause().At(1).Add(this, &Wanderer::Turn);
    App::OnFocus().At(1).Add(this, &Wanderer::Look);
  }
  void Look(bool isFocused) { Move(isFocused ? 7.0f : 9.0f); }
  void Turn(bool isPaused) { Move(isPaused ? 100.0f : 200.0f); }
  void Update() override {
    Move(Random::Value() * Time::Delta() + static_cast<float>(Time::DeviceMicroseconds() % 1'000'000) / 1e6f);
    for (const Pointer::Touch& touch : Pointer::Touches()) Move(touch.position.x);
  }
  void Move(float by) { Object().SetLocalPosition(Object().LocalPosition() * 0.99f + Vec3(by, 0, 0)); }
};
COMPONENT(Wanderer);

class RecordingTest : public TestGame {};

TEST_F(RecordingTest, ReplayEndsInTheSameState) {
  WriteAsset("scene.json", R"json({ "children": [ { "name": "one", "Wanderer": {} } ] })json");
  const std::string path = Folder() + "/input.txt";
  uint64_t recorded;
  {
    Random::Seed(99);
    const auto recorder = Recorder::Start(path, "scene", [] {});
    const double delta = 1.0 / 61;
    for (int i = 0; i < 50; i++) {
      if (i == 5) Pointer::Feed({Pointer::Change::Press, 0, {123.456f, 1}});
      if (i == 5) Pointer::Feed({Pointer::Change::Release, 0, {123.456f, 1}});  // told a frame later
      if (i == 20) Pointer::Feed({Pointer::Change::Press, 3, {1 / 3.0f, 1}});
      if (i == 22) Pointer::Feed({Pointer::Change::Press, 4, {50, 1}});  // a second finger, which stays
      if (i == 25) Pointer::Feed({Pointer::Change::Release, 3, {1 / 3.0f, 1}});
      if (i == 30) App::OnPause().Raise("pause", true);
      if (i == 35) App::OnFocus().Raise("focus", false);
      App::Step(delta * i);
      recorder->WriteFrame(delta * i);
    }
    recorded = HashState();
  }
  for (int i = 0; i < 2; i++) {
    Restart();
    Random::Seed(5);  // the replay begins with other random numbers and another screen
    Time::SetDeviceMicroseconds(Time::DeviceMicroseconds() + 123'456'789);
    Screen::SetWindowSize(700, 900);
    EXPECT_EQ(Replay(path, [] {}), recorded);
    EXPECT_EQ(Screen::InWindow().width, 1080);
  }
  std::ofstream(path, std::ios::app) << "frame 0.02 0 0 500 500\n";
  Restart();
  EXPECT_NE(Replay(path, [] {}), recorded);
  std::ofstream(path) << "something else";
  EXPECT_THROW(Replay(path, [] {}), Error);
}

TEST_F(RecordingTest, SoundsAreNoPartOfTheState) {
  auto* const audio = SceneObject::Make("audio")->Add<quellon::audio::EngineAudioWrapper>();
  const uint64_t before = HashState();
  SceneObject::Make("emitter", &audio->Object());
  EXPECT_EQ(HashState(), before);
  Random::Value();  // now the next random number differs
  EXPECT_NE(HashState(), before);
}

// Whatever differs between two games changes the hash.
TEST_F(RecordingTest, TheStateIsAllThatThereIs) {
  SceneObject* object = SceneObject::Make("one");
  SceneObject* child = SceneObject::Make("child", object);
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"name", [&] { child->SetName("other"); }},
      {"activity", [&] { child->SetActive(false); }},
      {"place", [&] { child->SetLocalPosition({0, 0, 1}); }},
      {"size", [&] { child->SetLocalScale({1, 1, 2}); }},
      {"rotation", [&] { child->SetLocalEuler({0, 0, 5}); }},
      {"components", [&] { child->Add<Wanderer>(); }},
      {"children", [&] { SceneObject::Make("", child); }},
      {"time", [] { Step(); }}};
  for (const auto& [name, change] : changes) {
    const uint64_t before = HashState();
    EXPECT_EQ(HashState(), before);
    change();
    EXPECT_NE(HashState(), before) << name;
  }
}

// The replay waits for loads as long as the recording did.
TEST_F(RecordingTest, FramesWaitForWhatEarlierOnesAskedFor) {
  WriteAsset("scene.json", "{}");
  Background::SetWaiting(false);
  const auto recorder = Recorder::Start(Folder() + "/input.txt", "scene", [] {});
  const Task<int> work = Background::Run<int>([] {
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    return 1;
  });
  Step(2);
  EXPECT_TRUE(work.IsDone());
}

// The network would answer differently each time.
TEST_F(RecordingTest, ThereIsNoNetworkInARecordedGame) {
  WriteAsset("scene.json", "{}");
  const auto recorder = Recorder::Start(Folder() + "/input.txt", "scene", [] {});
  const Task<WebResponse> answer = Web::Send({.address = "http://127.0.0.1:9"});
  Step(3);
  ASSERT_TRUE(answer.IsDone());
  EXPECT_EQ(answer.Result().error, "there is no network in a recorded game");
}

}  // namespace
}  // namespace engine
