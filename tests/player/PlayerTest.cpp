/*
 * Gives player tests numbers and texts that they can rely on. UseSteadyNumbers builds on
 * UseSteadyEconomy and adds settings for chests, spells and free claims. UseLongTexts makes a
 * longer copy of the English texts, stores it as the German ones and switches to them.
 */
#include "player/PlayerTest.h"

#include <cctype>
#include <cmath>

#include "base/texts/LanguageManager.h"
#include "engine/data/Files.h"
#include "player/progress/TalentsData.h"

namespace {

constexpr int kGerman = 5;

// Each word grows by itself, so that lines still break. Tags and places for values stay.
std::string Lengthen(const std::string& text) {
  // "Play now" becomes "Playn nown". Four letters make 1.6, so one n is added and 0.6 is kept;
  // three more make 1.8, which adds another n.
  std::string longer;
  float missing = 0;
  char closing = 0;
  const auto endWord = [&] {
    longer.append(static_cast<size_t>(missing), 'n');
    missing -= std::floor(missing);
  };
  for (const char letter : text) {
    if (!closing && (letter == '<' || letter == '{')) closing = letter == '<' ? '>' : '}';
    // Worked out before closing is reset below, so the closing sign itself still belongs to the
    // tag and adds no length.
    const bool isLetter = !closing && !std::isspace(static_cast<unsigned char>(letter));
    isLetter ? void(missing += 0.4f) : endWord();
    if (letter == closing) closing = 0;
    longer += letter;
  }
  endWord();
  return longer;
}

constexpr const char* kHeroShop = R"({ "smallChestPrice": 80, "smallChest10Price": 720, "smallChestWeight": [1, 0, 0],
  "megaChestPrice": 300, "megaChest10Price": 2700, "megaChestWeight": [0, 1, 0], "inXOpens": 5,
  "shardCostsForStarUp": [10, 20, 30, 40, 50] })";
constexpr const char* kEnchantedChest = R"({ "active": true, "singleChestGemCost": 300, "multipleChestGemCost": 500,
  "multipleChestAmount": 2, "epicDropOpenCount": 5, "enchantedDropOpenCount": 15, "archetype": 5,
  "rarityWeights": [0, 0, 1, 0, 0] })";

}  // namespace

void PlayerTest::UseSteadyEconomy() {
  Configure(engine::Json::Parse(engine::Files::Read(GAME_FOLDER "/tests/golden/economy.json").value(), true));
  Saved<TalentsData>().OnEveryLoad();  // works out anew what talents give and cost
}

void PlayerTest::UseSteadyNumbers() {
  UseSteadyEconomy();
  orvell::OrvellFrameworkSettings& settings = orvell::OrvellFramework::Settings();
  settings.heroShopConfig = kHeroShop;
  settings.enchantedChestConfig = kEnchantedChest;
  settings.spellConfig = R"({ "spells": { "1": ["FROSTBOLT"], "2": ["METEOR", "TORNADO"] } })";
  settings.smallChestRewardedMaxAttempt = settings.smallHeroChestRewardedMaxAttempt = settings.goldFreeMaxAttempt = 1;
  settings.megaChestRewardedMaxAttempt = 0;
  settings.goldFreeCooldown = settings.megaChestRewardedCooldown = 3600;
}

void PlayerTest::UseLongTexts() {
  engine::Json file = engine::Json::Parse(engine::Assets::ReadText("texts/enUS"), true);
  for (auto& [key, text] : file.Find("texts")->AsObject()) text = Lengthen(text.AsText());
  // The order matters: the file has to be written before ChangeLanguage asks for the texts.
  CopyAssets();
  WriteAsset("texts/deDE.json", file.ToText());
  LanguageManager::ChangeLanguage(kGerman);
}
