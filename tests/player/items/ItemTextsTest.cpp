#include "Golden.h"
#include "base/texts/LanguageManager.h"
#include "player/PlayerTest.h"
#include "player/items/Gear.h"
#include "player/items/ItemKinds.h"

using engine::Json;

namespace {

// The texts of items with their values; each word is replaced by its key.
class ItemTextsTest : public PlayerTest {
 protected:
  ItemTextsTest() {
    Json file = Json::Parse(engine::Assets::ReadText("texts/enUS"), true);
    for (auto& [key, text] : file.Find("texts")->AsObject()) {
      std::string words = key;
      for (const char* value : {"{0}", "{1}", "{2}"}) {
        if (text.AsText().find(value) != std::string::npos) words += std::string(" ") + value;
      }
      text = words;
    }
    CopyAssets();
    WriteAsset("texts/enUS.json", file.ToText());
    LanguageManager::ChangeLanguage(0);
    UseSteadyNumbers();
    SaveLoadManager::Initialize();
    auto settings = std::make_shared<GameSettings>(SaveLoadManager::Refs());
    settings->itemSettings.rarityPower = {{ItemRarity::Rare, 2}, {ItemRarity::Legendary, 4}, {ItemRarity::Artifact, 5}};
    settings->itemSettings.enchantedRarityPower = {{ItemRarity::Rare, 20}, {ItemRarity::Legendary, 40}};
    SaveLoadManager::SetRefs(settings);
  }
  void Tell(const Item& item) {
    lines += fmt::format("{} | {} | {}\n", item.GetName(), item.GetTypeName(), item.GetDescription());
  }
  template <class T, class Kind, class Base>
  void TellEach(Kind Base::* kind, int count) {
    for (int i = 0; i < count; i++) {
      T item;
      item.*kind = static_cast<Kind>(i);
      Tell(item);
    }
  }
  std::string lines;
};

TEST_F(ItemTextsTest, EachKindHasItsOwn) {
  for (const ItemType type : {ItemType::Gold, ItemType::Gem, ItemType::Energy, ItemType::Xp, ItemType::BossRushEnergy,
                              ItemType::Rune, ItemType::Token}) {
    Tell(Currency(type, 1));
  }
  TellEach<ItemKey>(&ItemKey::subType, kKeyKinds);
  TellEach<Token>(&Token::subType, static_cast<int>(TokenType::count));
  TellEach<EventProgressXp>(&EventProgressXp::xpType, static_cast<int>(ProgressXpType::count));
  TellEach<Blueprint>(&Blueprint::slot, static_cast<int>(ItemSlot::count));
  TellEach<HeroShard>(&HeroShard::heroType, static_cast<int>(HeroType::count));
  TellEach<ItemUlti>(&ItemUlti::ultiType, static_cast<int>(UltiType::none));
  Tell(ItemSkill(SkillType::METEOR, false));
  for (const bool isEnchanted : {false, true}) {
    for (int slot = 0; slot < static_cast<int>(ItemSlot::count); slot++) {
      Gear gear;
      gear.slot = static_cast<ItemSlot>(slot);
      gear.rarity = static_cast<ItemRarity>(slot);
      gear.archetypeIndex = isEnchanted ? Gear::kEnchantedArchetype : slot % 4;
      Tell(gear);
      lines += "  " + gear.GetRarityString() + " " + gear.GetSetInfo(2) + " " + gear.GetEventString() + "\n ";
      for (int rarity = 1; rarity <= 5; rarity++) lines += " " + gear.GetAttributeString(rarity) + ",";
      lines += "\n";
    }
  }
  lines += "not revealed yet\n";
  HeroShard shard(HeroType::Zoz, HeroRarity::Master, 1);
  Blueprint blueprint;
  Gear glove, boots;
  glove.slot = ItemSlot::Glove, glove.rarity = ItemRarity::Epic, glove.hideType = HideType::HIDEARCHETYPE;
  boots.slot = ItemSlot::Boot, boots.rarity = ItemRarity::Rare, boots.hideType = HideType::HIDESLOT;
  for (Item* item : std::initializer_list<Item*>{&shard, &blueprint, &glove, &boots}) {
    item->questionMark = true;
    Tell(*item);
  }
  ExpectGolden("item-texts", lines);
}

}  // namespace
