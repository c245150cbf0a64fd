#include "player/PlayerTest.h"
#include "player/items/ItemSettings.h"

using namespace orvell;

namespace {

class ItemSettingsTest : public PlayerTest {
 protected:
  static bool HasPicture(const engine::AssetRef* ref) { return ref && ref->IsValid(); }
  static bool HasPictures(const ItemRefs* refs) {
    return refs && refs->mainSpriteRef.IsValid() && refs->bgSpriteRef.IsValid();
  }

  const ItemSettings& settings = SaveLoadManager::Refs().itemSettings;
};

TEST_F(ItemSettingsTest, EachSlotHasFourKindsOfGearAndTheEnchantedOne) {
  for (int i = 0; i < static_cast<int>(ItemSlot::count); i++) {
    const auto slot = static_cast<ItemSlot>(i);
    SCOPED_TRACE(engine::EnumName(slot));
    const engine::List<ItemArchetype>* archetypes = settings.itemArchetypes.Find(slot);
    ASSERT_TRUE(archetypes);
    ASSERT_EQ(archetypes->Count(), 5);
    const bool raisesAttack = slot == ItemSlot::Weapon || slot == ItemSlot::Ring || slot == ItemSlot::Amulet;
    for (int kind = 0; kind < 5; kind++) {
      const ItemArchetype& archetype = (*archetypes)[kind];
      EXPECT_EQ(archetype.stats[0] == ItemStat::AttackPower, raisesAttack) << archetype.id;
      EXPECT_EQ(archetype.mainSpriteRefs.Count(), kind < 4 ? 3 : 1) << archetype.id;
      for (const engine::AssetRef& picture : archetype.mainSpriteRefs) EXPECT_TRUE(picture.IsValid()) << archetype.id;
      EXPECT_EQ(archetype.heldSpriteRefs.Count(), slot == ItemSlot::Weapon ? archetype.mainSpriteRefs.Count() : 0);
    }
    EXPECT_TRUE(HasPicture(settings.blueprintRefs.Find(slot)));
    EXPECT_TRUE(HasPicture(settings.hiddenGearRefs.Find(slot)));
    for (int rarity = 0; rarity < static_cast<int>(ItemRarity::count); rarity++) {
      EXPECT_TRUE(HasPicture(settings.jokerRefs.Find(slot)->Find(static_cast<ItemRarity>(rarity)))) << rarity;
    }
  }
}

TEST_F(ItemSettingsTest, EverythingElseThatCanBeGainedHasItsPictures) {
  for (const ItemType type :
       {ItemType::Gold, ItemType::Gem, ItemType::Energy, ItemType::Xp, ItemType::BossRushEnergy, ItemType::Rune}) {
    EXPECT_TRUE(HasPictures(settings.currencyRefs.Find(type))) << engine::EnumName(type);
  }
  for (int i = 0; i < static_cast<int>(TokenType::count); i++) {
    EXPECT_TRUE(HasPictures(settings.tokenRefs.Find(static_cast<TokenType>(i)))) << i;
  }
  for (int i = 0; i < static_cast<int>(ProgressXpType::count); i++) {
    EXPECT_TRUE(HasPictures(settings.progressXpRefs.Find(static_cast<ProgressXpType>(i)))) << i;
  }
  EXPECT_EQ(settings.keyRefs.Count(), 5);
  for (const ItemRefs& key : settings.keyRefs) EXPECT_TRUE(HasPictures(&key));
  for (int i = 0; i < static_cast<int>(ItemRarity::count); i++) {
    EXPECT_TRUE(HasPicture(settings.rarityBgRefs.Find(static_cast<ItemRarity>(i)))) << i;
  }
  for (int i = 0; i <= static_cast<int>(HeroRarity::Locked); i++) {
    EXPECT_TRUE(HasPicture(settings.heroShardBgRefs.Find(static_cast<HeroRarity>(i)))) << i;
  }
  EXPECT_TRUE(settings.blueprintBgRef.IsValid());
  EXPECT_TRUE(settings.blueprintHiddenBgRef.IsValid());
}

}  // namespace
