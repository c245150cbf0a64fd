#include "audio/game/SoundCheck.h"

#include <set>

#include "audio/engine/Core.h"
#include "audio/engine/nodes/RealtimeParameters.h"
#include "audio/engine/playback/EngineAudioWrapper.h"
#include "audio/game/ButtonAudio.h"
#include "audio/game/SfxData.h"
#include "engine/audio/ClipFaults.h"
#include "engine/content/Template.h"

using namespace quellon::audio;
using engine::Assets;

namespace {

constexpr const char* kBoot = "sounds/boot";
constexpr const char* kTree = "sounds/tree";
// Events of the music, which code posts by name.
constexpr std::string_view kMusicEvents[] = {"play_synced_music",         "stop_synced_music",
                                             "play_boss_music",           "stop_boss_music",
                                             "mus_default_trans_to_core", "mus_default_trans_to_meta"};
constexpr std::string_view kInputs[] = {"Meta_Core", "Day_Night", "core_rush", "chest_best"};

class SoundCheck {
 public:
  std::vector<std::string> Faults() {
    CheckFixedEvents();
    for (const std::string& path : Assets::Below(SfxManager::SfxPath)) CheckDesignersEvents(path);
    for (const std::string_view each : kInputs) {
      const auto* const listeners = RealtimeParameters::GetModifiersWithTriggerName(each);
      if (!listeners || listeners->empty()) Tell(kTree, fmt::format("no modifier listens to '{}'", each));
    }
    for (const AudioNode* node : Core::Instance()->Object().GetAllInChildren<AudioNode>()) {
      if (node->AudioClipEnabled()) CheckLeaf(*node);
    }
    CheckUnheard();
    return std::move(faults);
  }

 private:
  void Tell(std::string_view asset, const std::string& fault) {
    std::string line = fmt::format("{}/{}.json: {}", Assets::Folder(), asset, fault);
    if (std::ranges::find(faults, line) == faults.end()) faults.push_back(std::move(line));
  }

  void Require(std::string_view event, std::string_view asset = kTree) {
    asked.emplace(event);
    if (!IsAnswered(event)) Tell(asset, fmt::format("no node answers '{}'", event));
  }
  template <class Type>
  void RequireAll(std::string_view (*nameOf)(Type)) {
    for (const auto& [name, value] : EnumInfoOf(Type{}).Values()) Require(nameOf(Type{value}));
  }

  void CheckFixedEvents() {
    for (const std::string_view each : kMusicEvents) Require(each);
    for (const auto& [name, value] : EnumInfoOf(SoundEvent{}).Values()) Require(name);
    RequireAll(&SfxManager::GetButtonSfxName);
    RequireAll(&SfxManager::GetCoreSfxName);
    RequireAll(&SfxManager::GetMetaSfxName);
    RequireAll(&SfxManager::GetUISfxName);
    for (const std::string_view each : {SfxManager::PopUpOpenEventName, SfxManager::PopUpCloseEventName}) Require(each);
    for (const auto& [name, value] : EnumInfoOf(ButtonAudio::ButtonSound{}).Values()) {
      if (!IsWritten(fmt::format(R"("buttonSound": "{}")", name))) continue;
      for (const std::string_view each : ButtonAudio::EventsOf(ButtonAudio::ButtonSound{value})) Require(each);
    }
  }

  // Events that neither code nor a file of designers ever posts.
  void CheckUnheard() {
    for (const auto& [event, actions] : AudioNode::GetNamedNodeActions()) {
      if (asked.contains(event) || IsWritten(fmt::format(R"("{}")", event))) continue;
      Tell(kTree, fmt::format("'{}' is never heard: nobody posts it", event));
    }
  }

  // Whether a file says so. The sounds themselves and the lists of clips don't count: they name everything.
  bool IsWritten(const std::string& words) {
    if (texts.empty()) {
      for (const std::string& path : Assets::Below("")) {
        const bool isOfSounds = path.starts_with("sounds/") || path.starts_with("Audio/");
        if (!isOfSounds && !path.starts_with("texts/")) texts += Assets::ReadText(path);
      }
    }
    return texts.find(words) != std::string::npos;
  }

  void CheckDesignersEvents(const std::string& path) {
    std::shared_ptr<const SfxData> data;
    try {
      data = Assets::Load<SfxData>(path);
    } catch (const engine::Error&) {
      return;  // the check of single files tells it
    }
    for (const OnSfx& each : data->OnSfxList) {
      Require(each.EventName(), path);
      if (each.OnWhen == OnWhen::LOOP) Require(each.StopName(), path);
    }
  }

  void CheckLeaf(const AudioNode& leaf) {
    const std::string& key = leaf.AudioClipKey();
    const AudioNode::AudioCategory category = leaf.GetCombinedCategory();
    if (category == AudioNode::AudioCategory::Undefined || category == AudioNode::AudioCategory::Master) {
      Tell(kTree, fmt::format("'{}' is never heard: no node above it has a category that plays", key));
    }
    if (!keys.insert(key).second) Tell(kTree, fmt::format("'{}' stands on two leaves", key));

    const std::string bank = leaf.GetCombinedValue(StringParameter::SoundbankName);
    const std::string path = SoundbankManager::AddressableSoundbankPrefix + bank;
    if (Core::GetBankState(bank) == SoundbankState::Unknown) Core::LoadBank(bank, SoundbankLoading::WaitIfLocal);
    if (!Core::IsBankLoaded(bank)) {
      // A missing file is reported here, a faulty one by the check of single files.
      if (!Assets::Exists(path))
        Tell(kTree, fmt::format("'{}' lies in the soundbank '{}', and there is none", key, bank));
      return;
    }
    const std::shared_ptr<const AudioContent> content = SoundbankManager::GetAudioContent(key);
    if (!content || !content->Clip()) return Tell(path, fmt::format("there is no clip '{}'", key));
    const engine::AudioClip& clip = *content->Clip();
    const engine::ClipUse use = leaf.GetCombinedValue(BoolParameter::LoopClip) ? engine::ClipUse::Loop
                                : category == AudioNode::AudioCategory::Music  ? engine::ClipUse::Music
                                                                               : engine::ClipUse::Effect;
    const auto at = [samples = clip.Samples(), channels = static_cast<size_t>(clip.Channels())](size_t frame,
                                                                                                int side) {
      return static_cast<float>(samples[frame * channels + static_cast<size_t>(side)]) / 32767.0f;
    };
    const std::string fault =
        engine::FindClipFault(static_cast<size_t>(clip.Frames()), clip.Channels(), clip.Rate(), use, at);
    if (!fault.empty()) Tell(path, fmt::format("'{}': {}", key, fault));
  }

  std::vector<std::string> faults;
  std::set<std::string> keys;
  std::set<std::string, std::less<>> asked;  // events that somebody posts
  std::string texts;
};

}  // namespace

bool IsAnswered(std::string_view event) {
  const AudioNode::Actions* const actions = AudioNode::GetNodeActionsForAudioEvent(event);
  return actions && !actions->empty();
}

std::vector<std::string> CheckSounds() {
  try {
    // Loads the sounds as the game does, so that the check sees what will be played.
    if (!Core::HasInstance()) Assets::Load<engine::Template>(kBoot)->Copy();
  } catch (const engine::Error&) {
    return {};  // the check of single files tells it
  }
  if (!Core::HasInstance()) return {fmt::format("{}/{}.json: it makes no manager of sounds", Assets::Folder(), kBoot)};
  return SoundCheck().Faults();
}
