#include "Finger.h"
#include "base/save/SavePrefix.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/content/SceneLoading.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "engine/ui/Button.h"
#include "menu/settings/DiscordPopup.h"
#include "menu/settings/LanguageSelector.h"
#include "menu/settings/SettingsPanel.h"
#include "menu/settings/TermsPopup.h"
#include "partners/OrvellBrennetInstaller.h"
#include "partners/brennet/Server.h"
#include "player/economy/CurrencyData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"
#include "ui/items/RewardTile.h"

using namespace engine;

namespace {

class SettingsPanelTest : public RunGame {
 protected:
  void Open(const char* popup = "popups/settings") {
    LoadSceneNow("scenes/UIScene");
    StepSeconds(0.5);
    Popups::Open(popup);
    StepSeconds(1);
  }
  static void TapOn(const char* button) {
    Finger::Tap(button);
    StepSeconds(0.4);
  }
  static std::string TextOf(const char* object) { return SceneObject::Find(object)->Get<Text>()->Shown(); }
  static std::vector<std::string> TextsOfTheMenu() {
    std::vector<std::string> all;
    for (const char* canvas : {"canvas", "flights"}) {
      for (const Text* text : SceneObject::Find(canvas)->GetAllInChildren<Text>()) {
        all.push_back(text->Object().Parent()->Name() + "/" + text->Object().Name() + ": " + text->Shown());
      }
    }
    return all;
  }
  static bool CanSee(const char* object) { return SceneObject::Find(object); }
};

TEST_F(SettingsPanelTest, EachSwitchTurnsItsSetting) {
  Open();
  const auto& settings = Saved<SettingsSaveData>();
  TapOn("sound");
  EXPECT_TRUE(settings.soundMuted);
  TapOn("sound");
  EXPECT_FALSE(settings.soundMuted);
  TapOn("joystick");
  EXPECT_TRUE(settings.joystickDisabled);
  TapOn("high");
  EXPECT_EQ(settings.graphics, 2);
  TapOn("auto");
  EXPECT_EQ(settings.graphics, 0);
  EXPECT_FALSE(CanSee("help") || CanSee("privacy"));  // these buttons have no address to open
}

TEST_F(SettingsPanelTest, EveryTextFollowsTheLanguage) {
  Open();
  EXPECT_EQ(TextOf("languageText"), "English");
  TapOn("languages");
  StepSeconds(0.5);
  for (Button* each : Finger::FindAll()) {
    const auto* name = each->Object().GetInChildren<Text>();
    if (name && name->Shown() == "Deutsch") Finger::Tap(*each);
  }
  StepSeconds(0.4);
  EXPECT_EQ(TextOf("languageText"), "Deutsch");
  for (const LanguageSelector* each : Popups::Get("popups/languages")->Object().GetAllInChildren<LanguageSelector>()) {
    EXPECT_EQ(each->check->IsActive(), each->text->Shown() == "Deutsch") << each->text->Shown();
  }
  EXPECT_EQ(SceneObject::Find("sound")->FindDescendant("nameText")->Get<Text>()->Shown(), "Ton");
  const std::vector<std::string> changed = TextsOfTheMenu();
  LoadSceneNow("scenes/UIScene");  // in German from the start
  StepSeconds(0.5);
  EXPECT_EQ(changed, TextsOfTheMenu());
}

TEST_F(SettingsPanelTest, AnIdIsShownAsFarAsThereIsRoom) {
  orvell::OrvellBrennetInstaller::InstallBindings();
  for (const auto& [id, shown] : {std::pair("", ""), {"123456789", "123456789"}, {"123456789012", "1234567890..."}}) {
    Preferences::SetText("OrvellGames.Framework.Brennet.Session.AccountId", id);
    Open();
    const auto& panel = *Popups::Get<SettingsPanel>("popups/settings");
    EXPECT_EQ(panel.playerIdText->Shown(), shown);
    EXPECT_EQ(panel.player->IsActive(), *id != '\0');
  }
}

TEST_F(SettingsPanelTest, TermsAreAcceptedAnewEachTime) {
  auto& terms = *Popups::Get<TermsPopup>("popups/terms");
  for (const bool accepts : {true, false}) {
    const Task<bool> answer = terms.Ask();
    StepSeconds(1);
    EXPECT_FALSE(CanSee("close"));  // the game can't begin without an answer
    accepts ? terms.Accept() : terms.Close();
    StepSeconds(1);
    EXPECT_EQ(answer.Result(), accepts);
  }
  terms.Open();
  StepSeconds(1);
  EXPECT_TRUE(CanSee("close"));  // who only reads the terms can leave
}

TEST_F(SettingsPanelTest, EachPageHasItsButtonIfItsOwnAddressIsKnown) {
  auto& addresses = const_cast<brennet::ServicesSettings&>(*brennet::ServicesSettings::Shipped());
  addresses.privacyAddress = "nowhere";
  Open();
  EXPECT_TRUE(CanSee("privacy"));
  EXPECT_FALSE(CanSee("help"));
  std::swap(addresses.privacyAddress, addresses.communityAddress);
  Open();
  EXPECT_FALSE(CanSee("privacy"));
  EXPECT_TRUE(CanSee("help"));
}

TEST_F(SettingsPanelTest, TheFirstVisitToTheCommunityPaysOnce) {
  auto& addresses = const_cast<brennet::ServicesSettings&>(*brennet::ServicesSettings::Shipped());
  addresses.cloudHost = addresses.communityAddress = "nowhere";
  Device::SetReachability(Reachability::None);
  Open("popups/community");
  const int before = Saved<CurrencyData>().gem;
  TapOn("join");
  StepSeconds(2);
  EXPECT_EQ((*ToastManager::instance)->text->Shown(), "No connection");
  EXPECT_EQ(Saved<CurrencyData>().gem, before);
  Device::SetReachability(Reachability::Local);
  TapOn("join");
  TapOn("join");
  StepSeconds(2);
  const int after = Saved<CurrencyData>().gem;
  const ItemPtr promised = Popups::Get<DiscordPopup>("popups/community")->uiRewardItem->Shown();
  EXPECT_EQ(promised->type, ItemType::Gem);
  EXPECT_EQ(after - before, promised->GetAmount());
  EXPECT_EQ(Preferences::GetInt(SavePrefix::discordJoined, 0), 1);
  for (const bool isNoted : {true, false}) {  // false: killed before the note was written
    if (!isNoted) Preferences::Delete(SavePrefix::discordJoined);
    TapOn("join");
    StepSeconds(2);
    EXPECT_EQ(Saved<CurrencyData>().gem, after) << isNoted;
  }
}

}  // namespace
