#include "menu/shop/ShopCheck.h"
#include "player/PlayerTest.h"

namespace {

// Of the first pack of a stage, which is worth 315 percent of its price.
TEST_F(PlayerTest, ABadgeOfTheShopMayNotPromiseMore) {
  std::optional<std::string>& config = orvell::OrvellFramework::Settings().stageOfferConfig;
  const std::string shipped = *config;
  const size_t place = shipped.find("315");
  ASSERT_NE(place, std::string::npos);
  for (const auto& [told, faults] : {std::pair{"315", 0u}, {"320", 1u}, {"290", 0u}, {"200", 1u}}) {
    config = std::string(shipped).replace(place, 3, told);
    EXPECT_EQ(CheckShop().size(), faults) << told;
  }
}

TEST_F(PlayerTest, APackOfGemsNeedsAPictureThatThereIs) {
  ChangeAsset("services/store.json", R"("iconIndex": "3")", R"("iconIndex": "33")");
  EXPECT_EQ(CheckShop(), std::vector<std::string>{
                             "services/store: gems_1300: there is no picture 33: iconIndex counts from 0 to 5"});
}

}  // namespace
