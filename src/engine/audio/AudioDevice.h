#pragma once
#include <cstdint>

namespace engine {

class Mixer;

// The machine's sound device: its thread asks the mixer for blocks of 10 ms.
class AudioDevice {
 public:
  AudioDevice() = default;
  ~AudioDevice() { Close(); }
  AudioDevice(const AudioDevice&) = delete;
  AudioDevice& operator=(const AudioDevice&) = delete;

  bool Open(Mixer& mixer);  // false where there is none, without a word
  bool IsOpen() const { return device != 0; }
  bool IsWorking() const;      // false once it was unplugged
  void SetHalted(bool value);  // what sounds fades first
  void Close();

 private:
  Mixer* mixer = nullptr;
  uint32_t device = 0;
};

}  // namespace engine
