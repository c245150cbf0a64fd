#include <set>

#include "base/content/CustomResourceManager.h"
#include "engine/content/Template.h"
#include "player/PlayerTest.h"
#include "player/heroes/HeroSettings.h"
#include "player/heroes/HeroesData.h"
#include "player/rewards/RemoteRewardData.h"

using namespace orvell;

namespace {

class HeroSettingsTest : public PlayerTest {
 protected:
  const HeroSettings& settings = SaveLoadManager::Refs().heroSettings;
};

TEST_F(HeroSettingsTest, EachHeroIsCompleteAndUnlikeTheOthers) {
  std::set<UltiType> ultimates{settings.placeholderHeroData.ulti};
  std::set<std::string> portraits, products, shards;
  Step(5);  // the heroes load
  for (int i = 0; i < static_cast<int>(HeroType::count); i++) {
    const auto type = static_cast<HeroType>(i);
    SCOPED_TRACE(engine::EnumName(type));
    const std::shared_ptr<HeroDataState>* state = Saved<HeroesData>().HeroDataStateDict().Find(type);
    ASSERT_TRUE(state && (*state)->IsLoaded() && (*state)->IsUltiLoaded());
    const HeroData& hero = (*state)->HeroData();
    const UltiData& ulti = (*state)->UltiData();
    EXPECT_EQ(hero.type, type);
    EXPECT_EQ(hero.rarity, (HeroShardData{type, 1}.GetRarity()));
    EXPECT_EQ(hero.starBonusStats.Count(), 5);
    EXPECT_EQ(hero.levelBonusStats.Count(), 5);
    EXPECT_EQ(hero.GetStarBonusStat(0).type, StatType::Ulti);
    EXPECT_TRUE(ultimates.insert(hero.ulti).second);
    EXPECT_TRUE(portraits.insert(hero.activePortraitRef.Path()).second);
    EXPECT_TRUE(shards.insert(hero.shardIconRef.Path()).second);
    EXPECT_TRUE(products.insert(hero.productId).second);
    EXPECT_TRUE(hero.deactivePortraitRef.IsValid() && hero.menuIconRef.IsValid());

    EXPECT_TRUE(ulti.iconRef.IsValid());
    EXPECT_GT(ulti.damage, 0);
    EXPECT_GT(ulti.cooldown, ulti.duration);
    for (const engine::AssetRef& ref : {hero.ingamePrefabRef, hero.uiPrefabRef}) {
      EXPECT_TRUE(engine::Assets::Load<engine::Template>(ref)->Copy()->FindDescendant("StaffHolder")) << ref.Path();
    }
  }
}

TEST_F(HeroSettingsTest, EachRarityHasItsColoursAndCards) {
  ASSERT_EQ(settings.rarityDatas.Count(), 4);
  for (int i = 0; i < 4; i++) {
    const RarityData& rarity = CustomResourceManager::LoadRarityData(static_cast<HeroRarity>(i));
    EXPECT_EQ(rarity.rarity, static_cast<HeroRarity>(i));
    EXPECT_TRUE(rarity.activeBgSpriteRef.IsValid() && rarity.deactiveBgSpriteRef.IsValid()) << i;
  }
  EXPECT_TRUE(settings.hiddenShardRef.IsValid());
}

}  // namespace
