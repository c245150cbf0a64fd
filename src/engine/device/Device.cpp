#include "engine/device/Device.h"

#include <SDL.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>
#include <random>
#include <set>
#include <thread>

#include "engine/core/Guard.h"
#include "engine/core/Static.h"
#include "engine/data/Date.h"
#include "engine/data/Files.h"

extern char** environ;

namespace engine {
namespace {

constexpr const char* kLinkEnding = ".link";

struct State {
  std::optional<Reachability> reachability;
  std::set<std::string> takenLinks;  // files that can't be deleted
  std::string id, copied, launchLink;
  int quality = 1;
};
Static<State> state;

// Whether any interface leads to the world.
bool HasRoute() {
  std::ifstream routes("/proc/net/route");
  std::string line, interface, destination;
  while (routes >> interface >> destination && std::getline(routes, line)) {
    if (destination == "00000000") return true;
  }
  return false;
}

std::string PassedLinks() { return Files::PersistentFolder() + "/links"; }

// Files with links, in the order in which they were passed.
std::set<std::string> LinkFiles() {
  std::set<std::string> files;
  std::error_code ignored;  // no such folder: no link was ever passed
  for (auto each = std::filesystem::directory_iterator(PassedLinks(), ignored); each != end(each);
       each.increment(ignored)) {
    if (each->path().extension() == kLinkEnding) files.insert(each->path());
  }
  return files;
}

bool HasVideo() { return SDL_WasInit(SDL_INIT_VIDEO); }

}  // namespace

const char* Device::ProductName() { return GAME_NAME; }
const char* Device::Identifier() { return GAME_IDENTIFIER; }
const char* Device::Version() { return GAME_VERSION; }
const char* Device::Platform() { return "Android"; }
int Device::MemoryMegabytes() { return SDL_GetSystemRAM(); }

std::string Device::Id() {
  // In a file of its own: preferences may be deleted, the device stays the same.
  const std::string path = Files::PersistentFolder() + "/device";
  if (state->id.empty()) Guarded("reading the device's id", [&path] { state->id = Files::Read(path).value_or(""); });
  if (state->id.empty()) {
    std::random_device random;
    for (int i = 0; i < 4; i++) state->id += fmt::format("{:08x}", random());
    Guarded("keeping the device's id", [&path] { Files::Write(path, state->id); });
  }
  return state->id;
}

std::string Device::SystemLocale() {
  const char* value = std::getenv("LC_ALL");
  if (!value || !*value) value = std::getenv("LANG");
  return value ? value : "en";
}

std::string Device::SystemLanguage() {
  const std::string locale = SystemLocale();
  if (locale.starts_with("zh_TW") || locale.starts_with("zh_HK") || locale.starts_with("zh_MO")) return "zh-Hant";
  return locale.size() >= 2 && locale != "POSIX" && locale.substr(0, 2) != "C." && locale != "C" ? locale.substr(0, 2)
                                                                                                 : "en";
}

Reachability Device::GetReachability() {
  if (state->reachability) return *state->reachability;
  return HasRoute() ? Reachability::Local : Reachability::None;
}
void Device::SetReachability(Reachability value) { state->reachability = value; }

void Device::CopyText(const std::string& text) {
  state->copied = text;
  if (HasVideo()) SDL_SetClipboardText(text.c_str());
}

std::string Device::CopiedText() {
  if (!HasVideo()) return state->copied;
  char* text = SDL_GetClipboardText();
  std::string copied = text ? text : "";
  SDL_free(text);
  return copied;
}

bool Device::OpenAddress(const std::string& address) {
  if (!address.starts_with("https://") && !address.starts_with("http://")) return false;
  Log::Info("opening {}", address);
  if (!HasVideo()) return true;
  // One argument, no shell: nothing in the address can become a command.
  char program[] = "xdg-open";
  std::string argument = address;
  char* const arguments[] = {program, argument.data(), nullptr};
  pid_t process;
  if (posix_spawnp(&process, program, nullptr, nullptr, arguments, environ) != 0) return false;
  std::thread([process] { waitpid(process, nullptr, 0); }).detach();
  return true;
}

const std::string& Device::LaunchLink() { return state->launchLink; }
void Device::SetLaunchLink(std::string link) { state->launchLink = std::move(link); }

// Several copies may be started at the same time: each writes a file of its own.
void Device::PassLink(const std::string& link) {
  static int count = 0;
  Files::Write(
      fmt::format("{}/{:020}-{}-{}{}", PassedLinks(), DateTime::UtcNow().ticks, getpid(), count++, kLinkEnding), link);
}

std::string Device::TakePassedLink() {
  for (const std::string& file : LinkFiles()) {
    if (!state->takenLinks.insert(file).second) continue;
    std::string link;
    Guarded("a passed link", [&] {
      link = Files::Read(file).value_or("");
      Files::Delete(file);
      state->takenLinks.erase(file);
    });
    if (!link.empty()) return link;
  }
  return "";
}

const std::vector<std::string>& Device::QualityLevels() {
  static const std::vector<std::string> levels{"Low", "High"};
  return levels;
}
int Device::Quality() { return state->quality; }
void Device::SetQuality(int level) {
  state->quality = std::clamp(level, 0, static_cast<int>(QualityLevels().size()) - 1);
}

void Device::KeepAwake(bool value) {
  if (HasVideo()) value ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

}  // namespace engine
