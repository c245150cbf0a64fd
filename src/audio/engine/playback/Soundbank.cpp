#include "audio/engine/playback/Soundbank.h"

#include "engine/content/Assets.h"

namespace quellon::audio {

ASSET(Soundbank);
ASSET(SoundbankIndex);

void ReadJson(const engine::Json& from, AudioContent& content) {
  const bool isPair = from.IsObject();
  if (isPair && from.AsObject().size() != 1) engine::json::Fail("expected one key with the name of its clip");
  const std::string& key = isPair ? from.AsObject()[0].first : from.AsText();
  const engine::Json& clipName = isPair ? from.AsObject()[0].second : from;
  std::shared_ptr<const engine::AudioClip> clip;
  engine::ReadJson(clipName, clip);
  content = AudioContent(key, clipName.AsText(), std::move(clip));
}
void WriteJson(const AudioContent& content, engine::Json& to) {
  to = engine::Json::Object{{content.LeafNodeKey(), content.AssetIdentification()}};
}

const SoundbankEntry* SoundbankIndex::GetSoundbankEntry(const std::string& soundbankName) const {
  for (const SoundbankEntry& each : SoundbankEntries) {
    if (each.SoundbankName == soundbankName) return &each;
  }
  return nullptr;
}

void SoundbankIndex::UpdateSoundbankEntry(const std::string& soundbankName, const std::string& assetPath) {
  DeleteSoundbankEntry(soundbankName);
  int place = 0;
  while (place < SoundbankEntries.Count() && SoundbankEntries[place].SoundbankName < soundbankName) place++;
  SoundbankEntries.Insert(place, {soundbankName, assetPath});
}

bool SoundbankIndex::DeleteSoundbankEntry(const std::string& soundbankName) {
  const SoundbankEntry* const entry = GetSoundbankEntry(soundbankName);
  if (entry) SoundbankEntries.RemoveAt(static_cast<int>(entry - &SoundbankEntries[0]));
  return entry;
}

}  // namespace quellon::audio
