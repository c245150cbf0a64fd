#include "menu/settings/LanguageSelector.h"

#include "base/texts/LanguageManager.h"

COMPONENT(LanguageSelector);

void LanguageSelector::Initialize(int language) {
  code = language;
  text->SetText(LanguageManager::GetLanguageName(language));
  const bool isChosen = language == LanguageManager::CurrentLanguage();
  bg->SetPicture(isChosen ? selectedBg : defaultBg);
  check->SetActive(isChosen);
}

void LanguageSelector::ChangeLanguage() { LanguageManager::ChangeLanguage(code); }
