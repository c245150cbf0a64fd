#include "TestGame.h"
#include "audio/game/SoundCheck.h"
#include "base/sounds/SfxManager.h"
#include "engine/audio/AudioClip.h"
#include "engine/content/Assets.h"
#include "engine/core/Log.h"

class SoundCheckTest : public TestGame {};

// "good", and one clip for each way to be wrong.
static const engine::AudioClip* FindClip(std::string_view name) {
  static const auto make = [](const char* name, int attack, int end, int loudness) {
    std::vector<int16_t> samples(24000);
    for (int i = 0; i < end; i++) {
      const double level = std::min(1.0, (i + 1.0) / attack) * std::pow(1 - i / 20000.0, 2);
      samples[static_cast<size_t>(i)] = static_cast<int16_t>(level * loudness * std::sin(i * 0.1));
    }
    samples.resize(static_cast<size_t>(end));
    return engine::AudioClip(name, std::move(samples));
  };
  static const engine::AudioClip clips[] = {make("good", 1, 20000, 9000), make("silent", 1, 20000, 50),
                                            make("clipped", 1, 20000, 32767), make("late", 2400, 20000, 9000),
                                            make("cut", 1, 3000, 9000)};
  for (const engine::AudioClip& each : clips) {
    if (each.Name() == name) return &each;
  }
  return nullptr;
}

TEST_F(SoundCheckTest, NamesEventsWithoutNodesAndClipsThatCantBeRight) {
  engine::Assets::AddSource(FindClip);
  WriteAsset("sounds/boot.json", R"({ "EngineAudioInitializer": { "EngineAudioManagerTemplate": "sounds/manager",
    "ContentTemplates": ["sounds/tree"] } })");
  WriteAsset("sounds/manager.json", R"({ "EngineAudioWrapper": {}, "SoundbankManager": {} })");
  WriteAsset("Audio/Soundbanks/b.json", R"({ "kind": "Soundbank",
    "AudioContents": ["good", "silent", "clipped", "late", "cut", { "seam": "cut" }] })");
  WriteAsset("SFX/Skills/METEOR.json", R"({ "kind": "SfxData", "skillType": "METEOR", "OnSfxList": [
    { "OnWhen": "LOOP", "SfxEvent": "gp_spell_fire_meteor_loop" }, { "OnWhen": "HIT", "SfxEvent": "gp_spell_fire_hit_med" }] })");
  WriteAsset("sounds/tree.json", R"({ "AudioNode": { "Category": "Sfx", "SoundbankName": "b" }, "children": [
    { "AudioNode": { "AudioClipKey": "good", "NodeActions": { "ui_gen_button_back": "Play", "gp_spell_fire_meteor_loop": "Play",
      "forgotten": "Play", "gp_boss_smash": "Play", "ui_gen_button_info": "Play", "ui_gen_inventory_open": "Play" } } },
    { "AudioNode": { "AudioClipKey": "silent" } }, { "AudioNode": { "AudioClipKey": "clipped" } },
    { "AudioNode": { "AudioClipKey": "late" } }, { "AudioNode": { "AudioClipKey": "cut" } },
    { "AudioNode": { "AudioClipKey": "seam", "LoopClip": true } }, { "AudioNode": { "AudioClipKey": "gone" } },
    { "AudioNode": { "AudioClipKey": "lost", "SoundbankName": "nowhere" } },
    { "AudioNode": { "AudioClipKey": "mute", "Category": "Master" } } ] })");
  WriteAsset("enemies/troll.json", R"({ "sound": "gp_boss_smash" })");
  WriteAsset("kit/help.json", R"({ "ButtonAudio": { "buttonSound": "ButtonInfo" } })");
  const engine::Log::Capture log;
  std::string faults;
  for (const std::string& each : CheckSounds()) faults += each.substr(Folder().size() + 8) + "\n";
  for (const char* each : {
           "sounds/tree.json: no node answers 'ui_gen_button_select'",
           "sounds/tree.json: no node answers 'play_boss_music'",
           "sounds/tree.json: no node answers 'ui_meta_fuse_forge_STOP'",
           "sounds/tree.json: no modifier listens to 'core_rush'",
           "SFX/Skills/METEOR.json: no node answers 'gp_spell_fire_meteor_loop_STOP'",
           "SFX/Skills/METEOR.json: no node answers 'gp_spell_fire_hit_med'",
           "Audio/Soundbanks/b.json: 'silent': it is silent",
           "Audio/Soundbanks/b.json: 'clipped': it is clipped",
           "Audio/Soundbanks/b.json: 'late': it is late",
           "Audio/Soundbanks/b.json: 'cut': it is cut off",
           "Audio/Soundbanks/b.json: 'seam': its end doesn't meet its beginning",
           "Audio/Soundbanks/b.json: there is no clip 'gone'",
           "sounds/tree.json: 'lost' lies in the soundbank 'nowhere', and there is none",
           "sounds/tree.json: 'mute' is never heard",
           "sounds/tree.json: 'forgotten' is never heard: nobody posts it",
           "sounds/tree.json: 'ui_gen_inventory_open' is never heard: nobody posts it",
       }) {
    EXPECT_NE(faults.find(each), std::string::npos) << each << "\n" << faults;
  }
  // Expects an answer to every sound that the game asks for by a type.
  const auto expectAll = [&faults]<class Type>(std::string_view (*nameOf)(Type)) {
    for (const auto& [name, value] : EnumInfoOf(Type{}).Values()) {
      const std::string event(nameOf(Type{value}));
      if (event != "ui_gen_button_back") EXPECT_NE(faults.find("'" + event + "'"), std::string::npos) << event;
    }
  };
  expectAll(&SfxManager::GetButtonSfxName);
  expectAll(&SfxManager::GetCoreSfxName);
  expectAll(&SfxManager::GetMetaSfxName);
  expectAll(&SfxManager::GetUISfxName);
  for (const char* each :
       {"'good'", "'ui_gen_button_back'", "'gp_spell_fire_meteor_loop'\n", "'gp_boss_smash'", "'ui_gen_button_info'"}) {
    EXPECT_EQ(faults.find(each), std::string::npos) << each;
  }
}
