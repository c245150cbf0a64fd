#include "TestGame.h"
#include "partners/ProductCheck.h"

namespace {

class ProductCheckTest : public TestGame {};

TEST_F(ProductCheckTest, TellsWhatIsNotSold) {
  EXPECT_TRUE(CheckProducts().empty());
  ChangeAsset("heroes/dovu.json", "hero_star_dovu", "hero_star_nobody");
  const std::vector<std::string> faults = CheckProducts();
  ASSERT_EQ(faults.size(), 1u);
  EXPECT_TRUE(faults[0].ends_with("productId: services/store has no 'hero_star_nobody'")) << faults[0];
}

TEST_F(ProductCheckTest, TellsOfAPiggyBankThatNeverFills) {
  ChangeAsset("settings/framework.json", "GemPerAttemptWin", "GemsPerWin");
  EXPECT_TRUE(CheckProducts().empty());
  ChangeAsset("settings/framework.json", "GemPerAttemptLose", "GemsPerLoss");
  EXPECT_EQ(CheckProducts(),
            std::vector<std::string>{"settings/framework: piggyBankConfig: no run would put anything into it"});
}

// Its buyer would get everything but the key.
TEST_F(ProductCheckTest, TellsWhatAPackNamesWrongly) {
  ChangeAsset("services/store.json", "heroMegaKey", "heroMgaKey");
  EXPECT_EQ(CheckProducts(),
            std::vector<std::string>{"services/store: pack_stage_11: Items: there is no 'heroMgaKey'"});
}

// Whoever taps the one would pay for the other.
TEST_F(ProductCheckTest, TellsOfTwoProductsWithOneName) {
  ChangeAsset("services/store.json", R"("gems_330")", R"("gems_100")");
  EXPECT_EQ(CheckProducts(), std::vector<std::string>{"services/store: gems_100: it stands there twice"});
}

// Whoever buys the star would get nothing.
TEST_F(ProductCheckTest, TellsWhatAPropertyNamesWrongly) {
  ChangeAsset("services/store.json", R"("heroStar": "Dived")", R"("heroStars": "Dived")");
  ChangeAsset("services/store.json", R"("heroStar": "Zada")", R"("heroStar": "Zda")");
  ChangeAsset("services/store.json", R"("mostPopular": "1")", R"("heroShardList": "[{ \"amount\": 5 }]")");
  ChangeAsset("services/store.json", R"("dealAmount": "5")", R"("dealAmount": "5%")");
  ChangeAsset("services/store.json", R"("ingameMinishop": "1")", R"("ingameMinishop": "0")");
  EXPECT_EQ(CheckProducts(), (std::vector<std::string>{
                                 "services/store: gems_100: Properties: there is no 'ingameMinishop' of '0'",
                                 "services/store: gems_330: Properties: there is no 'dealAmount' of '5%'",
                                 "services/store: hero_star_dived: Properties: there is no 'heroStars' of 'Dived'",
                                 "services/store: hero_star_zada: Properties: there is no 'heroStar' of 'Zda'",
                                 "heroes/HeroSettings: productId: 'hero_star_dived' is no star of Dived",
                                 "heroes/zada: productId: 'hero_star_zada' is no star of Zada",
                             }));
}

// Its buyer would get nothing, or another hero's star.
TEST_F(ProductCheckTest, TellsWhoseStarIsNotSold) {
  ChangeAsset("services/store.json", R"(, "Properties": { "heroStar": "Zoz" })", "");
  ChangeAsset("heroes/dovu.json", "hero_star_dovu", "hero_star_zada");
  EXPECT_EQ(CheckProducts(), (std::vector<std::string>{
                                 "heroes/dovu: productId: 'hero_star_zada' is no star of Dovu",
                                 "heroes/zoz: productId: 'hero_star_zoz' is no star of Zoz",
                             }));
}

}  // namespace
