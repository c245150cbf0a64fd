#include "engine/audio/AudioDevice.h"

#include <SDL.h>

#include "engine/audio/Mixer.h"
#include "engine/core/Log.h"

namespace engine {

bool AudioDevice::Open(Mixer& target) {
  if (IsOpen()) return true;
  if (!SDL_WasInit(SDL_INIT_AUDIO) && SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
  SDL_AudioSpec wanted{};
  wanted.freq = Mixer::kRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = Mixer::kBlock;
  wanted.userdata = &target;
  wanted.callback = [](void* userdata, uint8_t* bytes, int size) {
    static_cast<Mixer*>(userdata)->Render(reinterpret_cast<float*>(bytes), size / static_cast<int>(2 * sizeof(float)));
  };
  // Where there is no device, opening one would have others write to the console. SDL must not change the block: it
  // writes beyond its own buffer when that is no power of two.
  if (SDL_GetNumAudioDevices(0) != 0) device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (!IsOpen()) {
    Log::Info("there is no sound device");
    return false;  // SDL stays on: it tells when a device comes
  }
  mixer = &target;
  SDL_PauseAudioDevice(device, 0);
  return true;
}

bool AudioDevice::IsWorking() const { return IsOpen() && SDL_GetAudioDeviceStatus(device) != SDL_AUDIO_STOPPED; }

void AudioDevice::SetHalted(bool value) {
  if (!IsOpen()) return;
  mixer->SetHalted(value);
  for (int i = 0; value && i < 50 && !mixer->IsSilent(); i++) SDL_Delay(2);
  SDL_PauseAudioDevice(device, value);
}

void AudioDevice::Close() {
  if (IsOpen()) {
    SetHalted(true);
    SDL_CloseAudioDevice(device);
    device = 0;
    mixer->SetHalted(false);
  }
  if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace engine
