#include "base/texts/LanguageManager.h"

#include <algorithm>
#include <array>
#include <map>

#include "base/save/SavePrefix.h"
#include "base/texts/CalcUtils.h"
#include "engine/content/Assets.h"
#include "engine/core/Guard.h"
#include "engine/data/Numbers.h"
#include "engine/data/Preferences.h"
#include "engine/data/Text.h"
#include "engine/device/Device.h"
#include "engine/text/Font.h"
#include "engine/ui/Counter.h"
#include "engine/ui/Text.h"

namespace {

// The texts of one language: assets/texts/enUS.
struct Translations {
  engine::Map<std::string, std::string> texts = engine::Map<std::string, std::string>::New();
  RECORD(Translations, texts)
};
ASSET(Translations);

constexpr int kEnglish = 0;

struct Language {
  const char *codeName, *name;
  const char* device;  // as the system names it
};
const std::map<int, Language> kLanguages{
    {0, {"enUS", "English", ""}},    {2, {"frFR", "Français", "fr"}},
    {3, {"zhCN", "简体中文", "zh"}}, {4, {"zhTW", "正體中文", "zh-Hant"}},
    {5, {"deDE", "Deutsch", "de"}},  {7, {"jaJP", "日本語", "ja"}},
    {8, {"koKR", "한국어", "ko"}},   {10, {"ptBR", "Português", "pt"}},
    {12, {"esES", "Español", "es"}}, {92, {"idID", "Bahasa Indonesia", "id"}},
};

engine::Static<int> chosen{kEnglish};
engine::Static<std::map<int, std::shared_ptr<const Translations>>> loaded;

// Texts stay in memory once they are loaded.
const std::string& Find(const std::string& id, const std::string& grid, int language) {
  static const std::string kNone;
  const auto known = kLanguages.find(language);
  if (grid != "Translations" || known == kLanguages.end()) return kNone;
  const std::string path = LanguageManager::PathOfTexts(language);
  std::shared_ptr<const Translations>& translations = (*loaded)[language];
  if (!translations && engine::Assets::IsHere(path)) {
    translations = std::make_shared<Translations>();  // set first: if the download is faulty, English is shown
    engine::Guarded(path, [&] { translations = engine::Assets::Load<Translations>(path); });
  }
  const std::string* text = translations ? translations->texts.Find(id) : nullptr;
  return text ? *text : kNone;
}

std::string TwoDigits(int number) { return (number <= 9 ? "0" : "") + std::to_string(number); }

void Choose(int language) {
  chosen = language;
  const auto known = kLanguages.find(language);
  engine::Font::SetLanguage(known == kLanguages.end() ? "" : known->second.device);
  engine::Text::SetTranslator([](const std::string& key) { return LanguageManager::GetString(key); });
  engine::Counter::SetWriter([](double amount) { return CalcUtils::FormatNumber(amount); });
}

}  // namespace

std::string LanguageManager::GetString(const std::string& id, const std::string& grid, bool showEnglishIfEmpty) {
  const std::string& text = Find(id, grid, *chosen);
  return text.empty() && showEnglishIfEmpty ? GetEnglishString(id, grid) : text;
}

std::string LanguageManager::GetEnglishString(const std::string& id, const std::string& grid) {
  return Find(id, grid, kEnglish);
}

void LanguageManager::SetText(engine::Text& label, const std::string& id, bool upper) {
  label.textCase = upper ? engine::TextCaseState::Upper : engine::TextCaseState::None;
  label.Show(id);
}

void LanguageManager::SetLanguageInitial() {
  engine::NumberStyle::SetUsual(engine::Device::SystemLocale());
  int language = engine::Preferences::GetInt(SavePrefix::selectedLanguage, -1);
  if (language == -1) {
    language = kEnglish;
    const std::string device = engine::Device::SystemLanguage();
    for (const auto& [code, each] : kLanguages) {
      if (device == each.device) language = code;
    }
    engine::Preferences::SetInt(SavePrefix::selectedLanguage, language);
    engine::Guarded("saving the language", engine::Preferences::Save);  // a full disk keeps nobody from playing
  }
  LanguageInt = language;
  Choose(language);
}

void LanguageManager::ChangeLanguage(int newLanguage) {
  Choose(newLanguage);
  engine::Preferences::SetInt(SavePrefix::selectedLanguage, newLanguage);
  engine::Guarded("saving the language", engine::Preferences::Save);
  OnLanguageChange->RaiseSafely("another language");
}

std::vector<int> LanguageManager::SupportedLanguages() {
  std::vector<int> all;
  for (const auto& [code, each] : kLanguages) {
    if (engine::Assets::IsHere(PathOfTexts(code))) all.push_back(code);
  }
  return all;
}

int LanguageManager::CurrentLanguage() {
  const std::vector<int> all = SupportedLanguages();
  return all.empty() || std::ranges::find(all, *chosen) != all.end() ? *chosen : all.front();
}

std::string LanguageManager::GetLanguageName(int langCode) {
  const auto known = kLanguages.find(langCode);
  return known == kLanguages.end() ? std::to_string(langCode) : known->second.name;
}

std::string LanguageManager::GetCodeName(int langCode) {
  const auto known = kLanguages.find(langCode);
  return known == kLanguages.end() ? std::to_string(langCode) : known->second.codeName;
}

std::string LanguageManager::PathOfTexts(int langCode) { return "texts/" + GetCodeName(langCode); }

std::string LanguageManager::GetRemainingTimeString(int totalSeconds) {
  const std::string days = TwoDigits(totalSeconds / 86400), hours = TwoDigits(totalSeconds / 3600 % 24),
                    minutes = TwoDigits(totalSeconds / 60 % 60), seconds = TwoDigits(totalSeconds % 60);
  if (totalSeconds >= 86400) return engine::FillIn(GetString("ui_timeFormat"), days, hours, minutes, seconds);
  if (totalSeconds >= 3600) return engine::FillIn(GetString("ui_timeFormat_h_m_s"), hours, minutes, seconds);
  return engine::FillIn(GetString("ui_timeFormat_m_s"), minutes, seconds);
}

std::string LanguageManager::GetShortRemainingTimeString(int totalSeconds) {
  const std::string days = TwoDigits(totalSeconds / 86400), hours = TwoDigits(totalSeconds / 3600 % 24),
                    minutes = TwoDigits(totalSeconds / 60 % 60), seconds = TwoDigits(totalSeconds % 60);
  if (totalSeconds >= 86400) return engine::FillIn(GetString("ui_timeFormat_d_h"), days, hours);
  if (totalSeconds >= 3600) return engine::FillIn(GetString("ui_timeFormat_h_m"), hours, minutes);
  return engine::FillIn(GetString("ui_timeFormat_m_s"), minutes, seconds);
}
