#include "player/PlayerTest.h"

#include <cctype>
#include <cmath>

#include "base/texts/LanguageManager.h"

namespace {

constexpr int kGerman = 5;

// Each word grows by itself, so that lines still break. Tags and places for values stay.
std::string Lengthen(const std::string& text) {
  std::string longer;
  float missing = 0;
  char closing = 0;
  const auto endWord = [&] {
    longer.append(static_cast<size_t>(missing), 'n');
    missing -= std::floor(missing);
  };
  for (const char letter : text) {
    if (!closing && (letter == '<' || letter == '{')) closing = letter == '<' ? '>' : '}';
    const bool isLetter = !closing && !std::isspace(static_cast<unsigned char>(letter));
    isLetter ? void(missing += 0.4f) : endWord();
    if (letter == closing) closing = 0;
    longer += letter;
  }
  endWord();
  return longer;
}

}  // namespace

void PlayerTest::UseLongTexts() {
  engine::Json file = engine::Json::Parse(engine::Assets::ReadText("texts/enUS"), true);
  for (auto& [key, text] : file.Find("texts")->AsObject()) text = Lengthen(text.AsText());
  CopyAssets();
  WriteAsset("texts/deDE.json", file.ToText());
  LanguageManager::ChangeLanguage(kGerman);
}
