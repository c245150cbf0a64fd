/*
 * Plays whole screens made from the kit's list, popup and button: JSON written by a test becomes
 * objects through Make, taps go to computed points, and the outcome is read from components and
 * scene. Letters and Gifts are sources that the list asks back for the number, size and view of
 * its rows; Purchase is what the buttons of a popup act on. The kit must be copied into the test's
 * assets before Make, since the JSON refers to it by "use". Points count from the bottom left of a
 * screen whose middle is (540, 960).
 */
#include <filesystem>
#include <functional>

#include "KitGame.h"
#include "engine/ui/Button.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "engine/world/Pointer.h"

// The screen with which the folder's README begins.
namespace engine {
namespace {

class Letters final : public Component, public ListSource {
 public:
  Ref<RecyclingList> list;
  Ref<Timelines> popup;
  std::vector<std::string> titles{"Welcome", "A gift", "News"};

  void Start() override {
    list->SetSource(this);
    list->Reload();
  }
  int GetNumberOfCells(RecyclingList&) override { return static_cast<int>(titles.size()); }
  float GetCellViewSize(RecyclingList&, int) override { return 150; }
  SceneObject* GetCellView(RecyclingList& from, int index, int) override {
    SceneObject* row = from.TakeCell("kit/row");
    // TakeCell() may hand back a row that showed another title, so the text is written each time.
    // The index must lie below titles.size().
    row->FindDescendant("text")->Get<Text>()->SetText(titles[static_cast<size_t>(index)]);
    return row;
  }
  // Buttons in the JSON name these methods as text, as in "Button.onClick": "Ask", which works
  // through ACTIONS; a renamed method must change in both.
  void Ask() { popup->Play("open"); }
  void Close() { popup->Play("close"); }
  // The titles go before Reload(), so that the list counts none and drops its rows.
  void DeleteAll() {
    titles.clear();
    list->Reload();
    Close();
  }
  RECORD(Letters, list, popup)
  ACTIONS(Letters, Ask, Close, DeleteAll)
};
COMPONENT(Letters);

class ScreenTest : public KitGame {};

TEST_F(ScreenTest, AListAPopupAndAButton) {
  std::filesystem::create_directories(Folder() + "/assets");
  std::filesystem::copy(GAME_FOLDER "/assets/kit", Folder() + "/assets/kit");
  WriteAsset("letters.json", R"json({ "anchor": "stretch", "Letters": {}, "children": [
    { "use": "kit/list", "name": "list" },
    { "use": "kit/button", "name": "ask", "anchor": "bottom", "at": [0, 160],
      "set": { "text.Text.text": "Delete all", "Button.onClick": "Ask" } },
    { "use": "kit/popup", "name": "popup", "active": false, "set": { "title.Text.text": "Delete all?" }, "children": [
      { "use": "kit/label", "name": "question", "Text": { "text": "Gifts are lost, too." } },
      { "use": "kit/button", "name": "yes", "anchor": "bottom", "at": [0, 80],
        "set": { "text.Text.text": "Delete", "Button.onClick": "DeleteAll" } } ] } ] })json");
  const auto* letters = Make<Letters>("letters");
  const SceneObject& content = letters->list->content->Object();
  const SceneObject* question = letters->Object().FindDescendant("question");
  // The popup is reckoned as 940 by 1100 around the middle: yes is 140 above its lower edge, 960 -
  // 550 + 140 = 550, and cross is 40 in from its upper right corner, at (970, 1470).
  const Vec2 ask(540, 200), yes(540, 1920 / 2 - 1100 / 2 + 140), cross(540 + 470 - 40, 1920 / 2 + 550 - 40);
  Step(2);
  EXPECT_EQ(content.ChildCount(), 3);
  EXPECT_FALSE(question->IsActiveInTree());

  Tap(ask);
  StepSeconds(0.5);
  EXPECT_TRUE(question->IsActiveInTree());
  EXPECT_EQ(Vec2(question->Position()), Vec2(540, 960));
  Tap(ask);  // behind the popup now
  Tap(cross);
  StepSeconds(0.5);
  EXPECT_FALSE(question->IsActiveInTree());

  Tap(ask);
  StepSeconds(0.5);
  Tap(yes);
  StepSeconds(0.5);
  EXPECT_FALSE(question->IsActiveInTree());
  // An emptied list has no last visible row and says so with -1.
  EXPECT_EQ(letters->list->LastVisible(), -1);
}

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
    // Cells are used again with their listeners, so without Clear() a tap on a reused row would
    // claim its former index as well.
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
  // The list's upper right corner is (990, 1410). Less 22 and half of the button's 210, x is 863;
  // 164 down to the second row and half of its 150 make y 1171.
  Vec2 inSecondRow{540 + 450 - 22 - 105, 960 + 450 - 164 - 75};
};

TEST_F(GiftsTest, AButtonInAListKnowsItsRow) {
  // The jumps let cells serve several rows before the tap, so a listener left behind would add a
  // second index to claimed. With row 20 on top, the second row is 21.
  for (const int row : {3, 20, 39, 0}) gifts->list->JumpTo(row), Step(2);
  gifts->list->JumpTo(20);
  Step(2);
  Tap(inSecondRow);
  EXPECT_EQ(gifts->claimed, std::vector{21});
  EXPECT_LE(gifts->list->content->Object().ChildCount(), 8);  // cells are used again
}

TEST_F(GiftsTest, AFingerThatRestsClaimsNoOtherRow) {
  // Presses on the second row, index 1 after JumpTo(0), changes the list under the finger and
  // lifts it at the same point. The claims are returned as a copy, so the next call may clear
  // them.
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
  EXPECT_EQ(claimAround([this] { gifts->list->Refresh(); }), std::vector{1});  // the same rows
  EXPECT_EQ(claimAround([this] { gifts->list->Reload(true); }), std::vector<int>());
  EXPECT_EQ(claimAround([this] { gifts->list->JumpTo(20); }), std::vector<int>());
}

// Buy() counts first and then closes the popup it belongs to, so a count above 1 tells of a touch
// that got through during the closing. It needs Timelines on the same object.
struct Purchase : Component {
  int bought = 0;
  void Buy() {
    bought++;
    Get<Timelines>()->Play("close");
  }
  RECORD(Purchase, bought)
  ACTIONS(Purchase, Buy)
};
COMPONENT(Purchase);

TEST_F(ScreenTest, APopupThatClosesSellsNothingMore) {
  std::filesystem::create_directories(Folder() + "/assets");
  std::filesystem::copy(GAME_FOLDER "/assets/kit", Folder() + "/assets/kit");
  WriteAsset("offer.json", R"json({ "use": "kit/popup", "Purchase": {}, "children": [
    { "use": "kit/button", "name": "buy", "set": { "Button.onClick": "Buy" } } ] })json");
  const auto* purchase = Make<Purchase>("offer");
  purchase->Get<Timelines>()->Play("open");
  StepSeconds(0.5);
  Tap({540, 960});
  Tap({540, 960});
  EXPECT_EQ(purchase->bought, 1);
}

TEST_F(ScreenTest, AFingerThatWasDownBuysNothingFromAClosingPopup) {
  std::filesystem::create_directories(Folder() + "/assets");
  std::filesystem::copy(GAME_FOLDER "/assets/kit", Folder() + "/assets/kit");
  WriteAsset("offers.json", R"json({ "use": "kit/popup", "Purchase": {}, "children": [
    { "use": "kit/button", "name": "buy", "at": [0, 150], "set": { "Button.onClick": "Buy" } },
    { "use": "kit/button", "name": "buyMore", "at": [0, -150], "set": { "Button.onClick": "Buy" } } ] })json");
  auto* purchase = Make<Purchase>("offers");
  const Vec2 buy(540, 1110), buyMore(540, 810);
  // Both buttons are pressed while the popup is open, and the first lift starts "close". The
  // second lift follows 0, 1, 3 or 20 frames later and must not count.
  for (const int framesBetween : {0, 1, 3, 20}) {
    purchase->bought = 0;
    purchase->Get<Timelines>()->Play("open");
    StepSeconds(0.5);
    Press(buy, 1);
    Press(buyMore, 2);
    // Fed straight to Pointer, so that Step(framesBetween) alone sets the distance: with 0, no
    // frame lies between the two lifts.
    Pointer::Feed({Pointer::Change::Release, 1, buy});
    Step(framesBetween);
    Pointer::Feed({Pointer::Change::Release, 2, buyMore});
    Step(2);
    EXPECT_EQ(purchase->bought, 1) << framesBetween;
    StepSeconds(0.5);
  }
}

}  // namespace
}  // namespace engine
