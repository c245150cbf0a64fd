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

  bool Open(Mixer& mixer);  // false when there is no device; logs nothing
  bool IsOpen() const { return device != 0; }
  bool IsWorking() const;      // false once it was unplugged
  void SetHalted(bool value);  // sounds fade before the device halts
  void Close();

 private:
  Mixer* mixer = nullptr;
  uint32_t device = 0;
};

}  // namespace engine
