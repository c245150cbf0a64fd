#pragma once
#include <cstdint>

#include "engine/audio/Filters.h"

namespace engine {

// A change of loudness that goes on by itself, however slow the frames are. Where nothing is heard yet it begins at
// `from`, else where the sound stands: nothing jumps.
struct AudioFade {
  float from = 1, to = 1, seconds = 0;
  int number = 0;  // each fade has a new number
  bool operator==(const AudioFade&) const = default;
};

// How a voice sounds from the next block on.
struct VoiceSettings {
  float left = 1, right = 1;
  float speed = 1;
  float followSeconds = 0;  // loudness arrives after so long; 0: after a block
  AudioFade fade;
  int priority = 128;  // lower ones are heard first
  int group = 0;
  bool loops = false;
  AudioFilters filters;
  bool operator==(const VoiceSettings&) const = default;
};

// A requested sound. It may be over, and its place taken by another one.
struct Voice {
  int place = -1;
  uint32_t number = 0;
};

}  // namespace engine
