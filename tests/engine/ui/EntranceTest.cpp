#include "Golden.h"
#include "KitGame.h"
#include "engine/ui/Entrance.h"
#include "engine/ui/Timelines.h"

namespace engine {
namespace {

class EntranceTest : public KitGame {};

TEST_F(EntranceTest, OneComesAfterTheOtherWheneverShown) {
  WriteAsset("rows.json", R"json({ "size": [300, 300], "stagger": 0.1, "Column": {}, "children": [
    { "size": [9, 9] }, { "size": [9, 9] }, { "size": [9, 9] } ] })json");
  Entrance* entrance = Make<Entrance>("rows");
  for (int round = 0; round < 2; round++) {
    Step();
    EXPECT_EQ(entrance->PoseOf(2).alpha, 0);
    StepSeconds(0.2);
    EXPECT_EQ(entrance->PoseOf(0).alpha, 1);
    EXPECT_GT(entrance->PoseOf(0).scale, entrance->PoseOf(1).scale);
    EXPECT_LT(entrance->PoseOf(2).alpha, 0.5f);
    StepSeconds(0.6);
    EXPECT_FALSE(entrance->IsRunning());
    entrance->Object().SetActive(false);
    entrance->Object().SetActive(true);
  }
}

TEST_F(EntranceTest, AShorterPauseIsNoSecondEntrance) {
  WriteAsset("rows.json", R"json({ "size": [300, 300], "Entrance": { "stagger": 0.5, "seconds": 0.25 } })json");
  WriteAsset("fast.json", R"json({ "use": "rows", "stagger": 0.125 })json");
  const auto* entrance = Make<Entrance>("fast");
  EXPECT_EQ(entrance->Object().GetAll<Entrance>().size(), 1u);
  EXPECT_EQ(entrance->stagger, 0.125f);
  EXPECT_EQ(entrance->seconds, 0.25f);
}

TEST_F(EntranceTest, EachIsGreetedAsItLands) {
  const std::string prize =
      R"json({ "size": [9, 9], "Timelines": { "timelines": [ { "name": "land", "steps": [] } ] } })json";
  WriteAsset(
      "prizes.json",
      R"json({ "size": [300, 300], "Entrance": { "stagger": 0.2, "seconds": 0.2, "landing": "land" }, "children": [ )json" +
          prize + R"json(, { "size": [9, 9] }, )json" + prize + " ] }");
  Entrance* entrance = Make<Entrance>("prizes");
  const auto landed = [entrance](int place) { return entrance->Object().Child(place)->Get<Timelines>()->Playing(); };
  StepSeconds(0.15);
  EXPECT_EQ(landed(0), "land");
  EXPECT_EQ(landed(2), "");
  StepSeconds(0.4);
  EXPECT_EQ(landed(2), "land");
}

// In each frame, of each of them: how much of it is seen, how large it is, how much of its way is left, in percent; and
// whether it has landed.
TEST_F(EntranceTest, EachComesAsItDid) {
  const std::string row = R"({ "size": [9, 9], "Timelines": { "timelines": [ { "name": "land", "steps": [] } ] } })";
  std::string text;
  for (const char* way : {"\"stagger\": 0.1, \"seconds\": 0.2", "\"stagger\": 0.03, \"after\": 0.05, \"scale\": 0.2"}) {
    WriteAsset(
        "rows.json",
        fmt::format(R"({{ "size": [300, 300], "Entrance": {{ {}, "landing": "land" }}, "children": [ {}, {}, {} ] }})",
                    way, row, row, row));
    Assets::LetTemplatesGo();
    const auto* entrance = Make<Entrance>("rows");
    text += std::string(way) + "\n";
    for (int frame = 0; frame < 25 && entrance->IsRunning(); frame++) {
      Step();
      for (int i = 0; i < 3; i++) {
        const Entrance::Pose pose = entrance->PoseOf(i);
        const bool hasLanded = !entrance->Object().Child(i)->Get<Timelines>()->Playing().empty();
        text += fmt::format(" {:.0f} {:.0f} {:.0f}{} ;", pose.alpha * 100, pose.scale * 100, pose.way * 100,
                            hasLanded ? " landed" : "");
      }
      text += "\n";
    }
  }
  ExpectGolden("entrances", text, 1);
}

TEST_F(EntranceTest, WhatIsHiddenTakesNobodysTurn) {
  const std::string prize =
      R"json("size": [9, 9], "Timelines": { "timelines": [ { "name": "land", "steps": [] } ] } })json";
  WriteAsset(
      "prizes.json",
      R"json({ "size": [300, 300], "Entrance": { "stagger": 0.4, "seconds": 0.2, "landing": "land" }, "children": [
        { "active": false, )json" +
          prize + ", {" + prize + ", {" + prize + " ] }");
  Entrance* entrance = Make<Entrance>("prizes");
  const auto landed = [entrance](int place) { return entrance->Object().Child(place)->Get<Timelines>()->Playing(); };
  StepSeconds(0.2);
  EXPECT_EQ(landed(1), "land");
  EXPECT_EQ(landed(2), "");
  entrance->Finish();
  Step();
  EXPECT_EQ(landed(2), "land");
  EXPECT_EQ(landed(0), "");
  EXPECT_EQ(entrance->PoseOf(2).way, 0);
  EXPECT_FALSE(entrance->IsRunning());
}

TEST_F(EntranceTest, NobodyWaitsLongForTheLastOfMany) {
  SceneObject* shop = SceneObject::Make("shop", canvas);
  shop->Add<Rect>();
  const auto* entrance = shop->Add<Entrance>();
  for (int i = 0; i < 100; i++) SceneObject::Make("offer", shop)->Add<Rect>();
  StepSeconds(1.5);  // by now somebody has scrolled down
  EXPECT_EQ(entrance->PoseOf(99).alpha, 1);
}

}  // namespace
}  // namespace engine
