/*
 * Checks that a row of rewards fits its tiles into the place it has, and that a tooltip with such
 * a row grows with its content. Both tests fill the row with gold and gems of a large amount, let
 * frames pass so that the layout is done, and then measure the tiles against the row or the
 * tooltip against the canvas.
 */
#include "engine/ui/Canvas.h"
#include "player/items/ItemKinds.h"
#include "ui/CustomTooltip.h"
#include "ui/OnCanvas.h"
#include "ui/items/RewardRow.h"

using namespace engine;

namespace {

class RewardRowTest : public OnCanvas {
 protected:
  static ItemList Prizes(int count) {
    ItemList all = ItemList::New();
    for (int i = 0; i < count; i++)
      all.Add(std::make_shared<Currency>(i % 2 ? ItemType::Gem : ItemType::Gold, 999'999));
    return all;
  }
};

TEST_F(RewardRowTest, AllHaveRoomHoweverManyThereAre) {
  auto* row = Make<RewardRow>("kit/reward-row");
  const Rect& place = *row->Get<Rect>();
  struct Case {
    Vec2 place;
    int count, inLine;
    float width;
  };
  // With gaps of 16, 5 tiles of 167.2 fill the 900 and so do 8 of 98.5; two lines in a height of
  // 180 would leave only (180 - 16) / 2 = 82 for each. A zero for the line or the width means that
  // it isn't checked.
  for (const Case& each : {Case{{900, 180}, 1, 1, 170},
                           {{900, 180}, 5, 5, 167.2f},
                           {{900, 180}, 8, 8, 98.5f},  // two lines of them would be smaller still
                           {{900, 376}, 8, 4, 170},
                           {{300, 600}, 3, 1, 170},
                           {{900, 180}, 40, 0, 0},
                           {{900, 180}, 0, 0, 0}}) {
    SCOPED_TRACE(each.count);
    row->Get<Rect>()->SetSize(each.place);
    Step();
    row->Show(Prizes(each.count));
    Step();
    EXPECT_EQ(row->Count(), each.count);
    int inLine = 0;
    for (int i = 0; i < each.count; i++) {
      const Rect& tile = *row->Tile(i).Get<Rect>();
      const Rect::Box box = tile.BoxIn(place);
      EXPECT_GE(box.low.x, place.Low().x - 1);
      EXPECT_GE(box.low.y, place.Low().y - 1);
      EXPECT_LE(box.high.x, place.High().x + 1);
      EXPECT_LE(box.high.y, place.High().y + 1);
      if (each.width > 0) EXPECT_NEAR(tile.Size().x, each.width, 1);
      if (box.low.y == row->Tile(0).Get<Rect>()->BoxIn(place).low.y) inLine++;
    }
    if (each.inLine > 0) EXPECT_EQ(inLine, each.inLine);
  }
}

TEST_F(RewardRowTest, ATooltipIsAsLargeAsWhatAChestHolds) {
  auto* tip = Make<CustomTooltip>("kit/tooltip-tiles");
  auto* tiles = tip->Object().FindDescendant("tiles")->Need<RewardRow>();
  float before = 0;
  // One tooltip is opened again with more or as much in it, so its size must follow the new
  // content and not stay at that of the last opening.
  for (const int count : {1, 4, 8, 12}) {
    tiles->Show(Prizes(count));
    tip->Open();
    StepSeconds(0.5);
    const Rect::Box box = tip->contentRt->BoxIn(*canvas->Get<Rect>());
    EXPECT_GE(box.low.x, canvas->Get<Rect>()->Low().x) << count;
    EXPECT_LE(box.high.x, canvas->Get<Rect>()->High().x) << count;
    EXPECT_GE(tip->contentRt->Size().x * tip->contentRt->Size().y, before) << count;
    before = tip->contentRt->Size().x * tip->contentRt->Size().y;
    tip->Close();
    StepSeconds(0.5);
  }
}

}  // namespace
