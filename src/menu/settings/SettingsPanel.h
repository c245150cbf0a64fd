#pragma once
#include "engine/ui/Text.h"
#include "ui/CustomPopup.h"

// The player's options, his language and his id, and where he finds help.
class SettingsPanel final : public CustomPopup {
 public:
  engine::Ref<engine::Text> playerIdText, languageText, version;
  engine::Ref<engine::SceneObject> vibration;      // hidden where nothing can knock
  engine::Ref<engine::SceneObject> language;       // hidden while there is no choice
  engine::Ref<engine::SceneObject> player;         // the row with the player's id
  engine::Ref<engine::SceneObject> help, privacy;  // hidden while they lead nowhere

  void Open() override;
  void SetLanguageString();
  void SetGetUID();
  void CopyUID();
  void ShowTos();
  void ShowPrivacyPolicy();
  void OpenDiscord();
  void OpenLanguageSelectPopup();
  RECORD_OF(SettingsPanel, CustomPopup, playerIdText, languageText, version, vibration, language, player, help, privacy)
  ACTIONS_OF(SettingsPanel, CustomPopup, CopyUID, ShowTos, ShowPrivacyPolicy, OpenDiscord, OpenLanguageSelectPopup)
};
