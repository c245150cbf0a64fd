#include "menu/settings/SettingsPanel.h"

#include "base/settings/OrvellFramework.h"
#include "base/texts/LanguageManager.h"
#include "engine/device/Device.h"
#include "engine/device/Haptics.h"
#include "menu/settings/Links.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

using orvell::OrvellFramework;

COMPONENT(SettingsPanel);

namespace {

constexpr size_t kWholeId = 9, kShownOfId = 10;  // how many letters of an id are shown whole, and of a longer one

}  // namespace

void SettingsPanel::Open() {
  if (isOpen) return;
  SetLanguageString();
  SetGetUID();
  version->Show("ui_settings_version", engine::Device::Version());
  vibration->SetActive(engine::Haptics::AreThere());
  language->SetActive(LanguageManager::SupportedLanguages().size() > 1);
  help->SetActive(Links::IsThere(Links::Community()));
  privacy->SetActive(Links::IsThere(Links::Privacy()));
  CustomPopup::Open();
}

void SettingsPanel::SetLanguageString() {
  languageText->Write([] { return LanguageManager::GetLanguageName(LanguageManager::CurrentLanguage()); });
}

// Before the first login there is no id.
void SettingsPanel::SetGetUID() {
  const std::string id = OrvellFramework::GetBrennetAccountId();
  playerIdText->SetText(id.size() > kWholeId ? id.substr(0, kShownOfId) + "..." : id);
  player->SetActive(!id.empty());
}

void SettingsPanel::CopyUID() {
  SetGetUID();
  engine::Device::CopyText(OrvellFramework::GetBrennetAccountId());
  ToastManager::Show("ui_settings_playerIdCopied");
}

void SettingsPanel::ShowTos() { Popups::Open("popups/terms"); }
void SettingsPanel::ShowPrivacyPolicy() { engine::Device::OpenAddress(Links::Privacy()); }

void SettingsPanel::OpenDiscord() {
  TrackingEventData::SendButtonClickedEvent("help");
  Links::OpenCommunity();
}

void SettingsPanel::OpenLanguageSelectPopup() { Popups::Open("popups/languages"); }
