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

// Each field was forgotten once.
TEST_F(PlayerTest, WhatCanNeverBeHadInTheShopIsAFault) {
  auto& settings = orvell::OrvellFramework::Settings();
  settings.dailyOfferConfig =
      R"({ "offerGroups": { "0": [{ "value": 9, "weight": 1 }, { "key": "gem", "value": 9 }] } })";
  settings.rouletteConfig = R"({ "freeProducts": [{ "weight": 1, "reward": { "gem": 2 } }],
                                 "iapProducts": [{ "reward": { "gem": 2 } }] })";
  EXPECT_EQ(CheckShop(),
            (std::vector<std::string>{
                "settings/framework: dailyOfferConfig: group 0: gem 9: without a weight it is never offered",
                R"(settings/framework: dailyOfferConfig: group 0: {"value":9,"weight":1} has no 'key')",
                "settings/framework: rouletteConfig: iapProducts: without a weight nobody wins the prize 1"}));
}

}  // namespace
