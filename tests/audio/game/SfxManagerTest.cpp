#include "audio/game/PostedTest.h"
#include "audio/game/SfxData.h"
#include "audio/game/UISoundManager.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/audio/SoundTest.h"
#include "engine/core/Log.h"
#include "engine/data/Preferences.h"
#include "player/items/ItemTypes.h"

class SfxManagerTest : public PostedTest {
 protected:
  void WriteSound(const std::string& path, const std::string& fields) {
    WriteAsset("SFX/" + path + ".json", R"({ "kind": "SfxData", )" + fields + " }");
  }
};

TEST_F(SfxManagerTest, DesignersSayWhatIsHeardWhen) {
  WriteSound("Skills/bolt", R"("skillType": "FROSTBOLT", "OnSfxList": [
    { "OnWhen": "CAST", "SfxEvent": "gp_spell_frost_cast_small" }, { "OnWhen": "HIT", "SfxEvent": "gp_spell_frost_hit_med" },
    { "OnWhen": "CAST", "SfxEvent": "gp_spell_frost_shield", "isManuel": true, "ManuelEventName": "crackle" }])");
  WriteSound("Weapons/staff", R"("sfxInitiator": "WEAPON", "weaponType": "STAFF", "OnSfxList": [
    { "OnWhen": "HIT2", "SfxEvent": "gp_wpn_frost_staff_hit_blast" }])");
  SfxManager::PlayOnSkill(SkillType::FROSTBOLT, OnWhen::CAST);
  EXPECT_EQ(Posted(), "gp_spell_frost_cast_small crackle");
  SfxManager::PlayOnSkill(SkillType::FROSTBOLT, OnWhen::SPECIAL1);
  SfxManager::PlayOnWeapon(WeaponType::STAFF, OnWhen::HIT2);
  EXPECT_EQ(Posted(), "gp_wpn_frost_staff_hit_blast");
  const auto named = [](const char* name) {
    return fmt::format(R"("OnSfxList": [{{ "isManuel": true, "ManuelEventName": "{}" }}])", name);
  };
  WriteSound("ItemLoot/gold", R"("sfxInitiator": "ITEMLOOT", "itemLootType": "Gold", )" + named("clink"));
  WriteSound("Music/splash", R"("sfxInitiator": "MUSIC", "musicType": "SPLASH", )" + named("song"));
  SfxManager::InitSfxData();
  SfxManager::PlayItemLoot(ItemLootType::Gold, OnWhen::DEFAULT);
  SfxManager::PlayItemLoot(ItemLootType::Gold, OnWhen::CAST);
  SfxManager::PlayMusic(MusicType::SPLASH, OnWhen::DEFAULT);
  EXPECT_EQ(Posted(), "clink song");
}

// Whatever sound is asked for first, nothing was loaded for it before.
class FirstSoundTest : public SfxManagerTest, public testing::WithParamInterface<int> {};

TEST_P(FirstSoundTest, IsHeardAndKnowsWhatIsMuted) {
  const auto write = [this](const char* path, const char* key) {
    WriteSound(path, fmt::format(R"({}, "OnSfxList": [ {{ "isManuel": true, "ManuelEventName": "sound" }},
      {{ "OnWhen": "LOOP", "isManuel": true, "ManuelEventName": "sound" }} ])",
                                 key));
  };
  write("Skills/a", R"("skillType": "FROSTBOLT")");
  write("Weapons/a", R"("sfxInitiator": "WEAPON", "weaponType": "STAFF")");
  write("Music/a", R"("sfxInitiator": "MUSIC", "musicType": "SPLASH")");
  write("ItemLoot/a", R"("sfxInitiator": "ITEMLOOT", "itemLootType": "Gold")");
  engine::Preferences::SetInt("soundMuted", 1);
  const std::function<void()> ways[] = {[] { SfxManager::PlayOnSkill(SkillType::FROSTBOLT, OnWhen::DEFAULT); },
                                        [] { SfxManager::PlayOnWeapon(WeaponType::STAFF, OnWhen::DEFAULT); },
                                        [] { SfxManager::PlayMusic(MusicType::SPLASH, OnWhen::DEFAULT); },
                                        [] { SfxManager::PlayItemLoot(ItemLootType::Gold, OnWhen::DEFAULT); },
                                        [] { SfxManager::ToggleSkillLoop(SkillType::FROSTBOLT, true); }};
  ways[GetParam()]();
  EXPECT_EQ(Posted(), "sound");
  EXPECT_TRUE(Core::IsSfxMuted());
  EXPECT_FALSE(Core::IsMusicMuted());
}
INSTANTIATE_TEST_SUITE_P(Ways, FirstSoundTest, testing::Range(0, 5));

TEST_F(SfxManagerTest, OnlyPlacedSoundsFollowTheirTarget) {
  AudioNode& node = Tree(R"({ "AudioNode": { "NodeActions": { "gp_item_gold": "Play" }, "AudioClipKey": "a" } })");
  engine::SceneObject* const coin = engine::SceneObject::Make("coin");
  const auto followed = [&](bool is3D, engine::SceneObject* target) {
    OnSfx sound;
    sound.SfxEvent = "gp_item_gold";
    sound.is3D = is3D;
    SfxManager::PlayOnSfx(sound, target);
    return node.GetBranchPlaybackInstances().back()->PlaybackInstance->SceneObject.Get();
  };
  EXPECT_EQ(followed(true, coin), coin);
  EXPECT_EQ(followed(false, coin), nullptr);
  EXPECT_EQ(followed(true, nullptr), nullptr);
}

TEST_F(SfxManagerTest, LoopsEndByTheirListedName) {
  const auto sound = [](const char* skill, const char* rest) {
    return fmt::format(R"("skillType": "{}", "OnSfxList": [{{ "OnWhen": "LOOP", {} }}])", skill, rest);
  };
  WriteSound("Skills/1", sound("METEOR", R"("SfxEvent": "gp_spell_fire_meteor_loop")"));
  WriteSound("Skills/2", sound("FIREBREATH", R"("SfxEvent": "gp_spell_fire_beam_loop", "isManuel": true,
    "ManuelEventName": "roar")"));
  WriteSound("Skills/3", sound("ARCANEBEAM", R"("isManuel": true, "ManuelEventName": "hum")"));
  for (const SkillType each : {SkillType::METEOR, SkillType::FIREBREATH, SkillType::ARCANEBEAM}) {
    SfxManager::ToggleSkillLoop(each, true);
    SfxManager::ToggleSkillLoop(each, false);
  }
  EXPECT_EQ(Posted(),
            "gp_spell_fire_meteor_loop gp_spell_fire_meteor_loop_STOP roar gp_spell_fire_beam_loop_STOP hum hum_STOP");
}

TEST_F(SfxManagerTest, WhatIsMissingIsTold) {
  engine::Log::Capture log;
  const auto told = [&log](const char* text) { return log.Contains(text); };
  SfxManager::PlayOnWeapon(WeaponType::SWORD, OnWhen::HIT);
  EXPECT_FALSE(told("SWORD")) << "there are no sounds of weapons yet";
  WriteSound("Skills/a", R"("skillType": "TORNADO")");
  WriteSound("Weapons/a", R"("weaponType": "SWORD", "OnSfxList": [{ "isManuel": true, "ManuelEventName": "first" }])");
  WriteSound("Weapons/b", R"("weaponType": "SWORD", "OnSfxList": [{ "isManuel": true, "ManuelEventName": "second" }])");
  SfxManager::InitSfxData();
  EXPECT_TRUE(told("There was an error when adding weapon SFX: SWORD"));
  SfxManager::PlayOnWeapon(WeaponType::SWORD, OnWhen::DEFAULT);
  EXPECT_EQ(Posted(), "first");
  SfxManager::PlayOnWeapon(WeaponType::STAFF, OnWhen::HIT);
  EXPECT_TRUE(told("There was not any SFX File with the weapon: STAFF"));
  SfxManager::ToggleSkillLoop(SkillType::TORNADO, true);
  EXPECT_TRUE(told("There was not any LOOP SFX Data found with the skill: TORNADO"));
  // What hits without being a skill passes `count`.
  SfxManager::PlayOnSkill(SkillType::count, OnWhen::HIT);
  EXPECT_FALSE(told("count"));
  EXPECT_THROW(SfxManager::PlayCoreSfx(CoreType{14}), std::out_of_range);
  EXPECT_THROW(SfxManager::OnButtonPressed(ButtonSoundType{-1}), std::out_of_range);
  EXPECT_EQ(Posted(), "");
}

TEST_F(SfxManagerTest, FilesNameWhatCanBeHeard) {
  WriteSound("Skills/a", R"("OnSfxList": [{ "SfxEvent": "gp_wpn_fire_sword_hit" }])");
  WriteSound("Skills/b", R"("OnSfxList": [{ "OnWhen": "LOOP", "SfxEvent": "gp_spell_fire_beam_loop" },
    { "OnWhen": "LOOP", "SfxEvent": "gp_spell_fire_cast_loop" }])");
  const std::vector<std::string> faults = engine::Assets::Check();
  ASSERT_EQ(faults.size(), 2u);
  EXPECT_NE(faults[0].find("'gp_wpn_fire_sword_hit' is no event of SKILL"), std::string::npos) << faults[0];
  EXPECT_NE(faults[1].find("second LOOP"), std::string::npos) << faults[1];
}

TEST_F(SfxManagerTest, RewardsArriveWithTheirOwnSounds) {
  for (const ItemType each : {ItemType::Gold, ItemType::Gem, ItemType::Energy, ItemType::Gear}) {
    SfxManager::PlayOrvellFlowSound(each);
  }
  EXPECT_EQ(Posted(),
            "ui_meta_resource_receive_coin ui_meta_resource_receive_gem ui_meta_resource_receive_energy "
            "ui_meta_resource_receive_gen");
}

// Three places know what is muted: the record, the preferences for the time before it is loaded, and the engine.
TEST_F(SfxManagerTest, MutesAgree) {
  using engine::Preferences;
  const auto muted = [] { return std::pair(Core::IsSfxMuted(), Core::IsMusicMuted()); };
  Preferences::SetInt("soundMuted", 1);
  Preferences::SetInt("musicMuted", 2);
  Core::MuteMusic(true);
  SfxManager::HandleMute();
  EXPECT_EQ(muted(), std::pair(true, false));

  SaveLoadManager::Initialize();
  auto& settings = Saved<SettingsSaveData>();
  EXPECT_EQ(muted(), std::pair(settings.soundMuted, settings.musicMuted)) << "the record wins";
  settings.ToggleSound(true);
  settings.ToggleMusic(true);
  EXPECT_EQ(muted(), std::pair(true, true));
  SaveLoadManager::SaveAllDirty();
  EXPECT_EQ(Preferences::GetInt("soundMuted"), 1);
  settings.ToggleSound(false);
  EXPECT_EQ(muted(), std::pair(false, true));
}

class ScreenSoundsTest : public PostedTest, protected Hearing {};

TEST_F(ScreenSoundsTest, ScreensPlayTheirClipsUnlessMuted) {
  engine::Audio::DriveByHand();
  SaveLoadManager::Initialize();
  auto* const screen = engine::SceneObject::Make("screen")->Add<UISoundManager>();
  screen->sound = screen->Object().Add<engine::AudioSource>();
  screen->successClip = std::make_shared<engine::AudioClip>("coins", std::vector<int16_t>(4800, 10000));
  const std::function<void()> ways[] = {[] { UISoundManager::instance()->PlaySuccessSound(); },
                                        [screen] { screen->PlaySoundOver(screen->successClip); }};
  for (const auto& play : ways) {
    for (const bool isMuted : {true, false}) {
      Saved<SettingsSaveData>().ToggleSound(isMuted);
      play();
      Hear(0.06);
      EXPECT_EQ(Peak(left) > 0.05f, !isMuted);
      Hear(0.2);
    }
  }
  UISoundManager::PlayButtonSound();
  EXPECT_EQ(Posted(), "ui_gen_button_select");
}
