/*
 * A test fixture that sets up a small audio engine and turns its state into plain values that are
 * easy to compare. The constructor adds generated clips as a source of assets, writes the bank's
 * file, puts the wrapper and the bank manager on one object and lets a frame pass. A test then
 * gives a tree as JSON to Tree, which hangs it below the wrapper's object and brings the node
 * dictionaries up to date, so that events can reach it. After that the test reads back clip keys,
 * an emitter's settings or the count of a report.
 */
#pragma once
#include <cmath>
#include <numbers>

#include "TestGame.h"
#include "audio/engine/Core.h"
#include "audio/engine/diagnostics/Information.h"
#include "audio/engine/playback/AudioEmitter.h"
#include "audio/engine/playback/EngineAudioWrapper.h"
#include "engine/content/Assets.h"
#include "engine/content/Template.h"
#include "engine/data/ToJson.h"

// The audio engine with trees and banks that a test writes. Each letter from "a" to "h" is a clip of a second, in the
// bank "Test": a steady sound. "t" has three tones of 200, 1000 and 5000 Hz, a fifth of a second long, and then
// silence.
class AudioTest : public TestGame {
 protected:
  using AudioNode = quellon::audio::AudioNode;
  using Core = quellon::audio::Core;
  using InfoType = quellon::audio::InfoType;

  AudioTest() {
    // A static local is initialised once in the process, so the source is added once although each
    // test builds a new fixture. The comma turns the call into the value true.
    [[maybe_unused]] static const bool areKnown = (engine::Assets::AddSource<engine::AudioClip>(&FindClip), true);
    WriteAsset("Audio/Soundbanks/Test.json",
               R"({ "kind": "Soundbank", "AudioContents": ["a", "b", "c", "d", "e", "f", "g", "h", "t"] })");
    engine::SceneObject* const manager = engine::SceneObject::Make("Audio Manager");
    wrapper = manager->Add<quellon::audio::EngineAudioWrapper>();
    banks = manager->Add<quellon::audio::SoundbankManager>();
    Step();
  }

  // The tree's top. Its sounds are effects, out of the bank.
  AudioNode& Tree(const std::string& nodes) {
    WriteAsset("tree.json", nodes);
    auto* const top = engine::Assets::Load<engine::Template>("tree")->Make<AudioNode>(&wrapper->Object());
    // Set after the tree is made, so these two replace whatever the JSON gave the top node.
    top->Category = AudioNode::AudioCategory::Sfx;
    top->SetParameterValueAndEnable(quellon::audio::StringParameter::SoundbankName, "Test", false);
    AudioNode::ResetNodeDictionariesIfNeeded(wrapper->Object());
    return *top;
  }
  // The name must belong to an object that exists, for the result of Find is dereferenced at once.
  static AudioNode& Node(const std::string& name) { return *engine::SceneObject::Find(name)->Need<AudioNode>(); }

  // The clips that play below the node, in the order in which they began.
  static std::string Playing(const AudioNode& node) {
    // The keys are joined without a separator, so clip "a" followed by clip "c" reads "ac". Empty
    // entries in the list are skipped.
    std::string keys;
    for (AudioNode* each : node.GetBranchPlaybackInstances()) {
      if (each) keys += each->PlaybackInstance->AudioClipKey();
    }
    return keys;
  }
  // All settings of an emitter's source.
  static engine::Json SettingsOf(const quellon::audio::AudioEmitter& emitter) {
    const engine::AudioSource& source = emitter.Source();
    engine::Json sound = engine::ToJson(source);
    sound.Set("group", source.group ? source.group->exposedVolume : "");
    for (const auto& [name, type] : EnumInfoOf(engine::AudioSourceCurveType()).Values()) {
      // Counts the keys of each curve; their times and values are not compared.
      sound.Set(name, engine::ToJson(source.curves[static_cast<size_t>(type)].keys.Count()));
    }
    sound.Set("reverb zones", source.reverbZoneMix);
    const engine::AudioFilters& filters = source.filters;
    const std::pair<const char*, bool> flags[] = {{"bypasses effects", source.bypassesEffects},
                                                  {"bypasses the listener's", source.bypassesListenerEffects},
                                                  {"bypasses zones", source.bypassesReverbZones},
                                                  {"stands in space", source.isSpatialized},
                                                  {"outlives who it follows", emitter.IsIndestructible},
                                                  {"fades in the mixer", emitter.SmoothFading},
                                                  {"low pass", filters.lowPass.has_value()},
                                                  {"high pass", filters.highPass.has_value()},
                                                  {"echo", filters.echo.has_value()},
                                                  {"distortion", filters.distortion.has_value()},
                                                  {"reverb", filters.reverb.has_value()},
                                                  {"chorus", filters.chorus.has_value()}};
    for (const auto& [name, isOn] : flags) sound.Set(name, isOn);
    return sound;
  }
  static int ReportsOf(InfoType type) { return quellon::audio::Information::Instance().GetRecord(type).Count; }

  quellon::audio::EngineAudioWrapper* wrapper;
  quellon::audio::SoundbankManager* banks;

 private:
  static const engine::AudioClip* FindClip(std::string_view name) {
    // Built on the first search and constant from then on, so the pointers handed out into it stay
    // valid.
    static const std::vector<engine::AudioClip> clips = [] {
      std::vector<engine::AudioClip> made;
      // 48000 samples make a second at the rate that the tones below use. Each holds 16384, half
      // of the 16-bit range.
      for (char name = 'a'; name <= 'h'; name++)
        made.emplace_back(std::string(1, name), std::vector<int16_t>(48000, 16384));
      std::vector<int16_t> tones(48000);
      for (size_t i = 0; i < 9600; i++) {
        for (const double hertz : {200.0, 1000.0, 5000.0}) {
          // Three tones of 5000 add up to 15000 at most, which fits into 16 bits. The 9600 samples
          // are 0.2 seconds; the rest stay zero.
          tones[i] +=
              static_cast<int16_t>(5000 * std::sin(2 * std::numbers::pi * hertz * static_cast<double>(i) / 48000));
        }
      }
      made.emplace_back("t", std::move(tones));
      return made;
    }();
    const auto found = std::ranges::find(clips, name, &engine::AudioClip::Name);
    // Null stands for an unknown name. Tests use this with clip "z" to bring about a missing
    // sound.
    return found == clips.end() ? nullptr : &*found;
  }
};
