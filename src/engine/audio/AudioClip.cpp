/*
 * Gives clips their samples, either from a mapped WAV file or from values made in memory. Both
 * constructors leave a plain pointer to the samples beside a shared owner that keeps them alive.
 * AudioClips lists the sound folder at the first search and opens a file only when its name is
 * first asked for.
 */
#include "engine/audio/AudioClip.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <map>

#include "engine/content/Assets.h"
#include "engine/core/Error.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"

namespace engine {
namespace {

// Copies the bytes because a chunk's fields may lie at addresses that aren't aligned for T. The
// caller must have checked that enough bytes are left.
template <class T>
T At(const char* place) {
  T value;
  std::memcpy(&value, place, sizeof value);
  return value;
}

}  // namespace

AudioClip::AudioClip(std::string clipName, const std::string& file) : name(std::move(clipName)) {
  const Files::Mapped whole = Files::Map(file);
  memory = whole.memory;
  mapped = whole.bytes;
  const char* const bytes = mapped.data();
  const size_t size = mapped.size();
  const auto fail = [&file](const char* what) { throw Error(file + ": " + what); };
  if (size < 12 || std::memcmp(bytes, "RIFF", 4) != 0 || std::memcmp(bytes + 8, "WAVE", 4) != 0) fail("it is no WAV");
  bool hasFormat = false;
  for (size_t at = 12; at + 8 <= size && !samples;) {
    const char* const chunk = bytes + at + 8;
    // A chunk may claim more than the file holds, so its length is cut to what is left: at byte 36
    // of 1,000, at most 956.
    const size_t length = std::min<size_t>(At<uint32_t>(bytes + at + 4), size - at - 8);
    // The fields read below end at byte 16 of the chunk, hence the least length.
    if (std::memcmp(bytes + at, "fmt ", 4) == 0 && length >= 16) {
      channels = At<uint16_t>(chunk + 2);
      // Limited before the conversion, as a large unsigned value could become a negative int.
      rate = static_cast<int>(std::min<uint32_t>(At<uint32_t>(chunk + 4), 1'000'000));
      if (At<uint16_t>(chunk + 14) != 16) fail("its samples don't have 16 bits");
      if (channels < 1 || channels > 2 || rate == 0) fail("it has neither one channel nor two");
      hasFormat = true;
    } else if (std::memcmp(bytes + at, "data", 4) == 0) {
      // The format has to come first: the count of frames below divides by its channels.
      if (!hasFormat) fail("it doesn't say what its samples are");
      samples = reinterpret_cast<const int16_t*>(chunk);
      // Drops an incomplete frame at the end: 4,099 bytes in stereo are 2,049 samples and 1,024
      // frames.
      frames = static_cast<int64_t>(length / sizeof(int16_t)) / channels;
    }
    // Chunks are padded to an even length: one of 5 bytes moves on by 8 + 5 + 1 = 14.
    at += 8 + length + length % 2;
  }
  // Also reached when there was no data chunk at all.
  if (frames == 0) fail("it holds no sound");
}

AudioClip::AudioClip(std::string name, std::vector<int16_t> values, int channels, int rate)
    : name(std::move(name)), channels(channels), rate(rate) {
  // The vector moves into shared ownership before its address is taken, so the pointer holds as
  // long as the clip. `channels` must not be 0.
  const auto kept = std::make_shared<const std::vector<int16_t>>(std::move(values));
  samples = kept->data();
  frames = static_cast<int64_t>(kept->size()) / channels;
  memory = kept;
}

void AudioClip::Release() const {
  constexpr size_t kLong = 1 << 20;  // bytes; shorter clips stay in memory, since they are soon heard again
  // Clips made from values have nothing mapped, so their size here is 0 and they are left alone.
  if (mapped.size() > kLong) Files::Release(mapped);
}

const AudioClip* AudioClips::Find(std::string_view name) {
  struct Known {
    std::string file;
    std::unique_ptr<const AudioClip> clip;
  };
  static std::map<std::string, Known, std::less<>> all = [] {
    namespace fs = std::filesystem;
    std::map<std::string, Known, std::less<>> found;
    if (!fs::is_directory(GAME_SOUNDS)) return found;
    for (const fs::directory_entry& each : fs::recursive_directory_iterator(GAME_SOUNDS)) {
      if (each.path().extension() != ".wav") continue;
      // The key is the path below the folder without its extension: ui/click.wav is found as
      // "ui/click".
      found[fs::relative(each.path(), GAME_SOUNDS).replace_extension().string()].file = each.path().string();
    }
    return found;
  }();
  const auto found = all.find(name);
  if (found == all.end()) return nullptr;
  Known& known = found->second;
  // If the constructor throws, the entry stays without a clip and the next search tries the file
  // again.
  if (!known.clip) known.clip = std::make_unique<const AudioClip>(found->first, known.file);
  return known.clip.get();
}

void ReadJson(const Json& from, std::shared_ptr<const AudioClip>& clip) {
  clip = from.IsNull() ? nullptr : Assets::Load<AudioClip>(from.AsText());
}
void WriteJson(const std::shared_ptr<const AudioClip>&, Json& to) { to = nullptr; }

}  // namespace engine
