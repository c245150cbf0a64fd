#pragma once
#include <memory>
#include <string>

#include "engine/data/Record.h"

namespace engine {

// Sounds that are turned up and down together. An asset:
//   { "kind": "AudioMixerGroup", "parent": "audio/groups/sfx", "exposedVolume": "SpellVolume" }
struct AudioMixerGroup {
  std::shared_ptr<const AudioMixerGroup> parent;  // none: directly below the mixer's main group
  std::string exposedVolume;                      // the name by which Audio::SetExposedVolume reaches it
  float volume = 1;                               // when nothing turns it; 1.4 is 3 dB more
  float followSeconds = 0;  // seconds in which its sources reach a new volume; 0: as fast as makes no click
  RECORD(AudioMixerGroup, parent, exposedVolume, volume, followSeconds)
};

// How loud the groups are in one situation; those that it doesn't name stand at 1, unfiltered. An asset:
//   { "kind": "AudioMixerSnapshot", "levels": [{ "group": "audio/groups/music", "volume": 0.4, "lowPass": 800 }] }
struct AudioMixerSnapshot {
  struct Level {
    std::shared_ptr<const AudioMixerGroup> group;
    float volume = 1;
    float lowPass = 22000;  // Hz: what is above sounds muffled
    RECORD(Level, group, volume, lowPass)
  };
  List<Level> levels;
  RECORD(AudioMixerSnapshot, levels)
};

// Templates and records name a group by its asset.
void ReadJson(const Json& from, std::shared_ptr<const AudioMixerGroup>& group);
void WriteJson(const std::shared_ptr<const AudioMixerGroup>& group, Json& to);
void ReadJson(const Json& from, std::shared_ptr<const AudioMixerSnapshot>& snapshot);
void WriteJson(const std::shared_ptr<const AudioMixerSnapshot>& snapshot, Json& to);

}  // namespace engine
