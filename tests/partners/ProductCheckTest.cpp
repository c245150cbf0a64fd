#include "partners/ProductCheck.h"

#include "TestGame.h"

namespace {

class ProductCheckTest : public TestGame {};

TEST_F(ProductCheckTest, TellsWhatIsNotSold) {
  EXPECT_TRUE(CheckProducts().empty());
  ChangeAsset("heroes/dovu.json", "hero_star_dovu", "hero_star_nobody");
  const std::vector<std::string> faults = CheckProducts();
  ASSERT_EQ(faults.size(), 1u);
  EXPECT_TRUE(faults[0].ends_with("productId: services/store has no 'hero_star_nobody'")) << faults[0];
}

}  // namespace
