#include "app/Recording.h"

#include <cstring>
#include <sstream>

#include "audio/engine/playback/EngineAudioWrapper.h"
#include "engine/App.h"
#include "engine/content/SceneLoading.h"
#include "engine/content/Template.h"
#include "engine/core/Background.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/web/Web.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

using namespace engine;

namespace {

constexpr const char* kHeader = "input 2";
constexpr const char* kFrame = "frame";
constexpr const char* kPause = "pause";
constexpr const char* kFocus = "focus";
constexpr int kSeed = 1;
constexpr const char* kSounds = "sounds/boot";  // replays load these sounds, as they are there while recording

// How a recorded game began.
struct Beginning {
  int width = 0, height = 0;  // of the screen in the window
  int64_t clock = 0;
  std::string scene;
};

Task<WebResponse> FindNoNetwork(WebRequest) {
  co_await WaitFrames(1);
  co_return WebResponse{.error = "there is no network in a recorded game"};
}

void Begin(const Beginning& beginning, void (*prepare)()) {
  Random::Seed(kSeed);
  Time::SetDeviceMicroseconds(beginning.clock);
  Screen::SetWindowSize(beginning.width, beginning.height);
  Background::SetWaiting(true);
  Web::AnswerWith(FindNoNetwork);
  prepare();
  LoadSceneNow(beginning.scene);
  if (Assets::Exists(kSounds)) Assets::Load<Template>(kSounds)->Copy();
}

void Play(const std::string& line) {
  std::istringstream words(line);
  std::string what;
  bool isOn = false;
  double delta = 0;
  words >> what;
  if (what == kPause && words >> isOn) {
    App::OnPause().Raise(kPause, isOn);
  } else if (what == kFocus && words >> isOn) {
    App::OnFocus().Raise(kFocus, isOn);
  } else if (what == kFrame && words >> delta) {
    int change;
    Pointer::Input input;
    while (words >> change >> input.finger >> input.position.x >> input.position.y) {
      input.change = static_cast<Pointer::Change>(change);
      Pointer::Feed(input);
    }
    App::Step(delta);
  } else {
    throw Error("'" + line + "' is no recorded input");
  }
}

class Hash {
 public:
  template <class T>
  void Add(const T& value) {
    unsigned char bytes[sizeof(T)];
    std::memcpy(bytes, &value, sizeof(T));
    for (const unsigned char byte : bytes) hash = (hash ^ byte) * 1099511628211u;
  }
  void Add(const SceneObject& object) {
    Add(HashText(object.Name()));
    Add(object.IsActive());
    for (const Vec3& value : {object.LocalPosition(), object.LocalScale()}) Add(value);
    Add(object.LocalRotation());
    Add(object.Components().size());
    for (const SceneObject* child : object.Children()) Add(*child);
  }
  uint64_t hash = 14695981039346656037u;
};

}  // namespace

std::shared_ptr<Recorder> Recorder::Start(const std::string& path, const std::string& scene, void (*prepare)()) {
  const auto recorder = std::make_shared<Recorder>();
  recorder->file.open(path);
  if (!recorder->file) throw Error(path + " can't be written");
  const Screen::Area area = Screen::InWindow();
  const Beginning beginning{area.width, area.height, Time::DeviceMicroseconds(), scene};
  recorder->file << fmt::format("{} {} {} {} {}\n", kHeader, beginning.width, beginning.height, beginning.clock, scene);
  App::OnPause().At(0).Add(recorder.get(), &Recorder::WritePause);
  App::OnFocus().At(0).Add(recorder.get(), &Recorder::WriteFocus);
  Begin(beginning, prepare);
  return recorder;
}

void Recorder::WritePause(bool isPaused) { file << kPause << " " << isPaused << "\n"; }
void Recorder::WriteFocus(bool isFocused) { file << kFocus << " " << isFocused << "\n"; }

void Recorder::WriteFrame(double delta) {
  file << fmt::format("{} {}", kFrame, delta);
  for (const Pointer::Input& input : Pointer::TakenThisFrame()) {
    file << fmt::format(" {} {} {} {}", static_cast<int>(input.change), input.finger, input.position.x,
                        input.position.y);
  }
  file << "\n";
}

uint64_t Replay(const std::string& path, void (*prepare)()) {
  std::ifstream file(path);
  std::string line;
  Beginning beginning;
  std::getline(file, line);
  std::istringstream header(line.starts_with(kHeader) ? line.substr(std::strlen(kHeader)) : "");
  if (!(header >> beginning.width >> beginning.height >> beginning.clock >> beginning.scene)) {
    throw Error(path + " is no recorded input");
  }
  Begin(beginning, prepare);
  while (std::getline(file, line)) Play(line);
  return HashState();
}

uint64_t HashState() {
  Hash hash;
  hash.Add(Time::Now());
  hash.Add(Random::State());
  for (const Scene* scene : Scene::All()) {
    for (const SceneObject* root : scene->Roots()) {
      if (!root->Get<quellon::audio::EngineAudioWrapper>()) hash.Add(*root);  // sounds go by real time
    }
  }
  return hash.hash;
}
