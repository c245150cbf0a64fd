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

// Its buyer would get everything but the key.
TEST_F(ProductCheckTest, TellsWhatAPackNamesWrongly) {
  ChangeAsset("services/store.json", "heroMegaKey", "heroMgaKey");
  EXPECT_EQ(CheckProducts(),
            std::vector<std::string>{"services/store: pack_stage_11: Items: there is no 'heroMgaKey'"});
}

}  // namespace
