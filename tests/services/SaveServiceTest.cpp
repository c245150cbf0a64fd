#include "services/SaveService.h"

#include "TestGame.h"
#include "data/rewards/RemoteRewardData.h"
#include "engine/data/Preferences.h"

namespace {

class SaveServiceTest : public TestGame {};

TEST_F(SaveServiceTest, KeepsValuesOfAllKinds) {
  EXPECT_EQ(SaveService::Get("count", 7), 7);
  EXPECT_EQ(SaveService::Get("count", 9), 7);  // the first default stays
  SaveService::Set("joined", true);
  SaveService::Set("time", int64_t{1} << 40);
  RemoteRewardData prizes;
  prizes.gold = 50;
  prizes.gearRarityWeights = CommaList<int>{1, 2};
  SaveService::Set("prizes", prizes);
  engine::Preferences::Save();
  Restart();
  EXPECT_TRUE(SaveService::Get("joined", false));
  EXPECT_EQ(SaveService::Get("time", int64_t{0}), int64_t{1} << 40);
  EXPECT_EQ(SaveService::Get("prizes", RemoteRewardData()).gold, 50);
  EXPECT_EQ(SaveService::Get("prizes", RemoteRewardData()).gearRarityWeights.Count(), 2);
  SaveService::Delete("joined");
  EXPECT_FALSE(SaveService::Has("joined"));
  SaveService::DeleteSave();
  EXPECT_FALSE(SaveService::Has("time"));
}

TEST_F(SaveServiceTest, FaultyTextsAndKeysDoNoHarm) {
  engine::Preferences::SetText("broken", "{");
  EXPECT_EQ(SaveService::Get("broken", 3), 3);
  EXPECT_EQ(engine::Preferences::GetText("broken"), "{");
  SaveService::Set("", 1);
  EXPECT_EQ(SaveService::Get("", 5), 5);
  EXPECT_FALSE(SaveService::Has(""));
}

}  // namespace
