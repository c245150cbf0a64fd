#include "TestGame.h"
#include "engine/content/Assets.h"
#include "run/state/EnemyDataSO.h"

namespace {

class EnemyDataSOTest : public TestGame {};

TEST_F(EnemyDataSOTest, ARunHasOneRecordOfEachKind) {
  WriteAsset("body.json", "{}");
  WriteAsset("slime.json", R"({ "kind": "EnemyDataSO", "nameStr": "Slime", "assetReference": "body", "baseHealth": 20,
    "type": "ONDEATH3", "skills": ["LASER", "BOMBS"], "stagePaletteOverrides": { "3": 2 }, "minionSo": "drop" })");
  WriteAsset("drop.json", R"({ "kind": "EnemyDataSO", "nameStr": "Drop", "assetReference": "body" })");
  const auto slime = engine::Assets::Load<EnemyDataSO>("slime");
  const std::shared_ptr<EnemyData> data = slime->GetData();
  EXPECT_EQ(data, slime->GetData());
  EXPECT_EQ(data->nameStr, "Slime");
  EXPECT_EQ(data->baseHealth, 20);
  EXPECT_EQ(data->GetAssetReference(), "body");
  EXPECT_EQ(data->skills.Count(), 2);
  EXPECT_FALSE(data->skills.IsSame(slime->skills));
  EXPECT_EQ(data->minionData->nameStr, "Drop");
  EXPECT_TRUE(data->ShowMinion());
  EXPECT_FALSE(data->ShowCooldown());
  EXPECT_EQ(slime->GetPaletteId(2), 1);
  EXPECT_EQ(slime->GetPaletteId(0), 0);
}

}  // namespace
