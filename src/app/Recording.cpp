#include "app/Recording.h"

#include <cstring>
#include <sstream>

#include "engine/App.h"
#include "engine/core/Background.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

using namespace engine;

namespace {

constexpr const char* kHeader = "input 1";
constexpr int kSeed = 1;

void Begin() {
  Random::Seed(kSeed);
  Background::SetWaiting(true);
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

Recorder::Recorder(const std::string& path) : file(path) {
  if (!file) throw Error(path + " can't be written");
  Begin();
  file << kHeader << " " << Screen::InWindow().width << " " << Screen::InWindow().height << "\n";
  file.precision(9);
}

void Recorder::WriteFrame(double delta) {
  file << delta;
  for (const Pointer::Input& input : Pointer::TakenThisFrame()) {
    file << " " << static_cast<int>(input.change) << " " << input.finger << " " << input.position.x << " "
         << input.position.y;
  }
  file << "\n";
}

uint64_t Replay(const std::string& path) {
  std::ifstream file(path);
  std::string line;
  int width = 0, height = 0;
  if (!std::getline(file, line) || !line.starts_with(kHeader) ||
      std::sscanf(line.c_str() + std::strlen(kHeader), "%d %d", &width, &height) != 2) {
    throw Error(path + " is no recorded input");
  }
  Begin();
  Screen::SetWindowSize(width, height);
  while (std::getline(file, line)) {
    std::istringstream words(line);
    double delta = 0;
    if (!(words >> delta)) throw Error(path + ": '" + line + "' is no frame");
    int change;
    Pointer::Input input;
    while (words >> change >> input.finger >> input.position.x >> input.position.y) {
      input.change = static_cast<Pointer::Change>(change);
      Pointer::Feed(input);
    }
    App::Step(delta);
  }
  return HashState();
}

uint64_t HashState() {
  Hash hash;
  hash.Add(Time::Now());
  hash.Add(Random::State());
  for (const Scene* scene : Scene::All()) {
    for (const SceneObject* root : scene->Roots()) hash.Add(*root);
  }
  return hash.hash;
}
