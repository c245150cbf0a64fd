/*
 * Registers groups and snapshots as assets and lets JSON refer to them. Reading loads the named
 * asset, or gives an empty pointer for null; writing puts null whatever the pointer holds.
 */
#include "engine/audio/AudioMixerGroup.h"

#include "engine/content/Assets.h"
#include "engine/data/Json.h"

namespace engine {

ASSET(AudioMixerGroup);
ASSET(AudioMixerSnapshot);

void ReadJson(const Json& from, std::shared_ptr<const AudioMixerGroup>& group) {
  group = from.IsNull() ? nullptr : Assets::Load<AudioMixerGroup>(from.AsText());
}
void WriteJson(const std::shared_ptr<const AudioMixerGroup>&, Json& to) { to = nullptr; }
void ReadJson(const Json& from, std::shared_ptr<const AudioMixerSnapshot>& snapshot) {
  snapshot = from.IsNull() ? nullptr : Assets::Load<AudioMixerSnapshot>(from.AsText());
}
void WriteJson(const std::shared_ptr<const AudioMixerSnapshot>&, Json& to) { to = nullptr; }

}  // namespace engine
