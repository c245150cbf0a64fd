#include "TestGame.h"
#include "base/save/SaveService.h"
#include "engine/data/Preferences.h"
#include "player/rewards/RemoteRewardData.h"

namespace {

class SaveServiceTest : public TestGame {};

TEST_F(SaveServiceTest, KeepsValuesOfAllKinds) {
  EXPECT_EQ(orvell::SaveService::Get("count", 7), 7);
  EXPECT_EQ(orvell::SaveService::Get("count", 9), 7);  // the default of the first call stays
  orvell::SaveService::Set("joined", true);
  orvell::SaveService::Set("time", int64_t{1} << 40);
  RemoteRewardData prizes;
  prizes.gold = 50;
  prizes.gearRarityWeights = CommaList<int>{1, 2};
  orvell::SaveService::Set("prizes", prizes);
  engine::Preferences::Save();
  Restart();
  EXPECT_TRUE(orvell::SaveService::Get("joined", false));
  EXPECT_EQ(orvell::SaveService::Get("time", int64_t{0}), int64_t{1} << 40);
  EXPECT_EQ(orvell::SaveService::Get("prizes", RemoteRewardData()).gold, 50);
  EXPECT_EQ(orvell::SaveService::Get("prizes", RemoteRewardData()).gearRarityWeights.Count(), 2);
  orvell::SaveService::Delete("joined");
  EXPECT_FALSE(orvell::SaveService::Has("joined"));
  orvell::SaveService::DeleteSave();
  EXPECT_FALSE(orvell::SaveService::Has("time"));
  Restart();
  EXPECT_FALSE(orvell::SaveService::Has("time"));
}

TEST_F(SaveServiceTest, FaultyTextsAndKeysDoNoHarm) {
  engine::Preferences::SetText("broken", "{");
  EXPECT_EQ(orvell::SaveService::Get("broken", 3), 3);
  EXPECT_EQ(engine::Preferences::GetText("broken"), "{");
  orvell::SaveService::Set("", 1);
  EXPECT_EQ(orvell::SaveService::Get("", 5), 5);
  EXPECT_FALSE(orvell::SaveService::Has(""));
}

}  // namespace
