#include "base/texts/TextCheck.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/texts/LanguageManager.h"
#include "engine/content/Assets.h"
#include "engine/data/Json.h"
#include "engine/text/Font.h"

namespace {

constexpr const char* kNotice = "notice_";  // the device shows these, with fonts of its own

using Texts = std::vector<std::pair<std::string, std::string>>;

Texts Read(int language) {
  Texts texts;
  const engine::Json file = engine::Json::Parse(engine::Assets::ReadText(LanguageManager::PathOfTexts(language)), true);
  for (const auto& [key, text] : file.Find("texts")->AsObject()) texts.emplace_back(key, text.AsText());
  std::ranges::sort(texts);
  return texts;
}

const std::string* Find(const Texts& texts, const std::string& key) {
  const auto found = std::ranges::lower_bound(texts, key, {}, &Texts::value_type::first);
  return found != texts.end() && found->first == key ? &found->second : nullptr;
}

// The placeholders of a text, "{0}" and "<sprite name=…>".
std::vector<std::string> PlacesIn(const std::string& text) {
  std::vector<std::string> places;
  for (size_t from = text.find_first_of("{<"); from != std::string::npos; from = text.find_first_of("{<", from + 1)) {
    const size_t end = text.find(text[from] == '{' ? '}' : '>', from);
    if (end != std::string::npos) places.push_back(text.substr(from, end - from + 1));
  }
  std::ranges::sort(places);
  return places;
}

// Calls the function for each language except the first, English.
template <class Function>
std::vector<std::string> TellOfEach(Function tell) {
  std::vector<std::string> lines;
  const std::vector<int> languages = LanguageManager::SupportedLanguages();
  const Texts english = Read(languages.front());
  for (size_t i = 1; i < languages.size(); i++) {
    tell(english, Read(languages[i]), LanguageManager::PathOfTexts(languages[i]), lines);
  }
  return lines;
}

}  // namespace

std::vector<std::string> CheckTexts() {
  return TellOfEach([](const Texts& english, const Texts& own, const std::string& file,
                       std::vector<std::string>& faults) {
    for (const auto& [key, text] : own) {
      const std::string* original = Find(english, key);
      if (original && PlacesIn(text) != PlacesIn(*original)) {
        faults.push_back(fmt::format("{}: {}: has other places for values or tags than '{}'", file, key, *original));
      }
      const std::string lacking = key.starts_with(kNotice) ? "" : engine::Font::Lacking(text);
      if (!lacking.empty()) faults.push_back(fmt::format("{}: {}: no font has '{}'", file, key, lacking));
    }
  });
}

std::vector<std::string> TellMissingTexts() {
  return TellOfEach(
      [](const Texts& english, const Texts& own, const std::string& file, std::vector<std::string>& lines) {
        const auto tell = [&lines, &file](const char* what, const Texts& whole, const Texts& part) {
          std::string keys;
          for (const auto& [key, text] : whole) {
            if (!Find(part, key)) keys += " " + key;
          }
          if (!keys.empty()) lines.push_back(file + what + keys);
        };
        tell(" lacks", english, own);
        tell(" can do without", own, english);
      });
}
