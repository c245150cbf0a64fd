#include "menu/settings/LanguagePanel.h"

#include "base/texts/LanguageManager.h"
#include "menu/settings/LanguageSelector.h"
#include "ui/Rows.h"

COMPONENT(LanguagePanel);

void LanguagePanel::Awake() { LanguageManager::OnLanguageChange->Add(this, &LanguagePanel::Refresh); }

void LanguagePanel::Open() {
  Refresh();
  CustomPopup::Open();
}

void LanguagePanel::Refresh() {
  const std::vector<int> languages = LanguageManager::SupportedLanguages();
  Rows::Fill<LanguageSelector>(
      list->content, row, static_cast<int>(languages.size()),
      [&languages](LanguageSelector& each, int index) { each.Initialize(languages[static_cast<size_t>(index)]); });
}
