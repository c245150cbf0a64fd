#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Json;

// A recorded sound: 16-bit samples, one channel or two that alternate. Templates and records name it by its asset.
class AudioClip {
 public:
  // Maps a WAV file: only what is played is read, so a long piece costs nothing to load. Throws Error when it is none,
  // or none with 16 bits. A file may be replaced by another one meanwhile, not written into.
  AudioClip(std::string name, const std::string& file);
  AudioClip(std::string name, std::vector<int16_t> samples, int channels = 1, int rate = 48000);

  const std::string& Name() const { return name; }
  const int16_t* Samples() const { return samples; }
  int64_t Frames() const { return frames; }  // samples of one channel
  int Channels() const { return channels; }
  int Rate() const { return rate; }
  float Seconds() const { return static_cast<float>(static_cast<double>(frames) / rate); }
  void Release() const;  // who played it has ended: a long piece leaves the memory

 private:
  std::string name;
  std::shared_ptr<const void> memory;
  std::string_view mapped;  // the samples, in a mapped file
  const int16_t* samples = nullptr;
  int64_t frames = 0;
  int channels = 1, rate = 48000;
};

// The clips that the build made, by the names of their files.
class AudioClips {
 public:
  static const AudioClip* Find(std::string_view name);  // null when there is none; kept for the whole process
};

void ReadJson(const Json& from, std::shared_ptr<const AudioClip>& clip);
void WriteJson(const std::shared_ptr<const AudioClip>& clip, Json& to);

}  // namespace engine
