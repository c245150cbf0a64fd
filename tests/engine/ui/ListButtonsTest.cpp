/*
 * Checks that a button in a recycled row acts for the row it shows now, and that a button filled
 * again answers a tap once. Gifts is the source of a list with 40 rows: whenever it hands out a
 * cell, it gives the claim button a handler that notes the index. The tests move or change the
 * list, touch one fixed point of the screen and compare the noted indices.
 */
#include <filesystem>
#include <functional>

#include "KitGame.h"
#include "engine/ui/Button.h"
#include "engine/ui/Filling.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/Text.h"

namespace engine {
namespace {

class Gifts final : public Component, public ListSource {
 public:
  Ref<RecyclingList> list;
  std::vector<int> claimed;

  void Start() override {
    list->SetSource(this);
    list->Reload();
  }
  int GetNumberOfCells(RecyclingList&) override { return 40; }
  float GetCellViewSize(RecyclingList&, int) override { return 150; }
  SceneObject* GetCellView(RecyclingList& from, int index, int) override {
    SceneObject* row = from.TakeCell("gift");
    Event<>& clicked = row->FindDescendant("claim")->Get<Button>()->clicked;
    // A taken cell may still hold the handler of the row it showed before, and a tap would then
    // note both indices.
    clicked.Clear();
    clicked.Add(this, [this, index] { claimed.push_back(index); });
    return row;
  }
  RECORD(Gifts, list)
};
COMPONENT(Gifts);

class GiftsTest : public KitGame {
 protected:
  GiftsTest() {
    // The folder has to exist before the copy. Without options, copy takes the files directly in
    // kit but no subfolders.
    std::filesystem::create_directories(Folder() + "/assets");
    std::filesystem::copy(GAME_FOLDER "/assets/kit", Folder() + "/assets/kit");
    WriteAsset("gift.json", R"json({ "use": "kit/row", "children": [
      { "use": "kit/button", "name": "claim", "size": [210, 104] } ] })json");
    WriteAsset("gifts.json",
               R"json({ "Gifts": {}, "size": [900, 900], "children": [ { "use": "kit/list", "name": "list" } ] })json");
    gifts = Make<Gifts>("gifts");
    Step(2);
  }
  Gifts* gifts;
  // The claim button in the second visible row: x is the list's right edge 990 less 22 and half of
  // 210, so 863; y is its upper edge 1410 less 164 for a row with its gap and half a row, so 1171.
  Vec2 inSecondRow{540 + 450 - 22 - 105, 960 + 450 - 164 - 75};
};

TEST_F(GiftsTest, AButtonInAListKnowsItsRow) {
  // Lets cells serve several rows before the tap, so that a handler left over would show.
  for (const int row : {3, 20, 39, 0}) gifts->list->JumpTo(row), Step(2);
  gifts->list->JumpTo(20);
  Step(2);
  Tap(inSecondRow);
  EXPECT_EQ(gifts->claimed, std::vector{21});
  EXPECT_LE(gifts->list->content->Object().ChildCount(), 8);  // cells are reused
}

TEST_F(GiftsTest, AFingerThatRestsClaimsNoOtherRow) {
  // Changes the list between press and release; the tap counts only if the same row is still under
  // the finger.
  const auto claimAround = [this](const std::function<void()>& change) {
    gifts->claimed.clear();
    gifts->list->JumpTo(0);
    Step();
    Press(inSecondRow);
    change();
    Step();
    Release(inSecondRow);
    return gifts->claimed;
  };
  EXPECT_EQ(claimAround([this] { gifts->list->Refresh(); }), std::vector{1});  // keeps the rows that there are
  EXPECT_EQ(claimAround([this] { gifts->list->Reload(true); }), std::vector<int>());
  EXPECT_EQ(claimAround([this] { gifts->list->JumpTo(20); }), std::vector<int>());
}

class FillingTest : public KitGame {};

TEST_F(FillingTest, AButtonAnswersOnceAlsoAfterAFillingThatFailed) {
  auto* const button = Make<Button>("kit/button");
  int answers = 0;
  const auto fill = [&] { FillAnew(button->Object(), [&] { button->clicked.Add({}, [&answers] { answers++; }); }); };
  fill();
  // The failed filling comes between two good ones, so nothing of the first may survive it and
  // answer a second time.
  EXPECT_THROW(FillAnew(button->Object(), [] { throw Error("there is no such gift"); }), Error);
  fill();
  Step();
  Tap({540, 960});
  EXPECT_EQ(answers, 1);
}

}  // namespace
}  // namespace engine
