#pragma once
#include "TestGame.h"
#include "audio/engine/Core.h"
#include "audio/engine/diagnostics/Information.h"
#include "audio/engine/playback/EngineAudioWrapper.h"
#include "engine/content/Assets.h"
#include "engine/content/Template.h"

// The audio engine with trees and banks that a test writes. Each letter from "a" to "h" is a clip of a second, in the
// bank "Test": a steady sound.
class AudioTest : public TestGame {
 protected:
  using AudioNode = quellon::audio::AudioNode;
  using Core = quellon::audio::Core;
  using InfoType = quellon::audio::InfoType;

  AudioTest() {
    [[maybe_unused]] static const bool areKnown = (engine::Assets::AddSource<engine::AudioClip>(&FindClip), true);
    WriteAsset("Audio/Soundbanks/Test.json",
               R"({ "kind": "Soundbank", "AudioContents": ["a", "b", "c", "d", "e", "f", "g", "h"] })");
    engine::SceneObject* const manager = engine::SceneObject::Make("Audio Manager");
    wrapper = manager->Add<quellon::audio::EngineAudioWrapper>();
    banks = manager->Add<quellon::audio::SoundbankManager>();
    Step();
  }

  // The tree's top. Its sounds are effects, out of the bank.
  AudioNode& Tree(const std::string& nodes) {
    WriteAsset("tree.json", nodes);
    auto* const top = engine::Assets::Load<engine::Template>("tree")->Make<AudioNode>(&wrapper->Object());
    top->Category = AudioNode::AudioCategory::Sfx;
    top->SetParameterValueAndEnable(quellon::audio::StringParameter::SoundbankName, "Test", false);
    AudioNode::ResetNodeDictionariesIfNeeded(wrapper->Object());
    return *top;
  }
  static AudioNode& Node(const std::string& name) { return *engine::SceneObject::Find(name)->Need<AudioNode>(); }

  // The clips that play below the node, in the order in which they began.
  static std::string Playing(const AudioNode& node) {
    std::string keys;
    for (AudioNode* each : node.GetBranchPlaybackInstances()) {
      if (each) keys += each->PlaybackInstance->AudioClipKey();
    }
    return keys;
  }
  static int ReportsOf(InfoType type) { return quellon::audio::Information::Instance().GetRecord(type).Count; }

  quellon::audio::EngineAudioWrapper* wrapper;
  quellon::audio::SoundbankManager* banks;

 private:
  static const engine::AudioClip* FindClip(std::string_view name) {
    static const std::vector<engine::AudioClip> clips = [] {
      std::vector<engine::AudioClip> made;
      for (char name = 'a'; name <= 'h'; name++)
        made.emplace_back(std::string(1, name), std::vector<int16_t>(48000, 16384));
      return made;
    }();
    return name.size() == 1 && name[0] >= 'a' && name[0] <= 'h' ? &clips[static_cast<size_t>(name[0] - 'a')] : nullptr;
  }
};
