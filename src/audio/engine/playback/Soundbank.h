#pragma once
#include <memory>
#include <string>

#include "engine/audio/AudioClip.h"
#include "engine/data/Record.h"

namespace quellon::audio {

// A clip that leaves play by its key.
class AudioContent {
 public:
  AudioContent() = default;
  AudioContent(std::string leafNodeKey, std::string assetIdentification, std::shared_ptr<const engine::AudioClip> clip)
      : leafNodeKey(std::move(leafNodeKey)),
        assetIdentification(std::move(assetIdentification)),
        clip(std::move(clip)) {}

  const std::string& LeafNodeKey() const { return leafNodeKey; }
  const std::string& AssetIdentification() const { return assetIdentification; }
  const std::shared_ptr<const engine::AudioClip>& Clip() const { return clip; }
  std::string ClipName() const { return clip ? clip->Name() : "MISSING:" + assetIdentification; }

  std::string LoadedBankName;  // empty until its bank is loaded

 private:
  std::string leafNodeKey, assetIdentification;
  std::shared_ptr<const engine::AudioClip> clip;
};

// Clips that are loaded together. An asset below "Audio/Soundbanks/"; a key that is a clip's own name stands alone, any
// other names its clip:
//   { "kind": "Soundbank", "AudioContents": ["gp_item_gold", { "gold-rain": "gp_item_gold" }] }
struct Soundbank {
  engine::List<std::shared_ptr<AudioContent>> AudioContents;
  RECORD(Soundbank, AudioContents)
};
void ReadJson(const engine::Json& from, AudioContent& content);
void WriteJson(const AudioContent& content, engine::Json& to);

// Where the bank of a name lies; kept by the sound designers' tools, and not read while playing.
struct SoundbankEntry {
  std::string SoundbankName, SoundbankAssetPath;
  RECORD(SoundbankEntry, SoundbankName, SoundbankAssetPath)
};
struct SoundbankIndex {
  engine::List<SoundbankEntry> SoundbankEntries = engine::List<SoundbankEntry>::New();  // by name

  const SoundbankEntry* GetSoundbankEntry(const std::string& soundbankName) const;
  void UpdateSoundbankEntry(const std::string& soundbankName, const std::string& assetPath);
  void AddSoundbankEntry(const SoundbankEntry& entry) {
    UpdateSoundbankEntry(entry.SoundbankName, entry.SoundbankAssetPath);
  }
  bool DeleteSoundbankEntry(const std::string& soundbankName);
  RECORD(SoundbankIndex, SoundbankEntries)
};

}  // namespace quellon::audio
