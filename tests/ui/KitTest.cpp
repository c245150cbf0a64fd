#include "engine/ui/RecyclingList.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Timelines.h"
#include "engine/world/Screen.h"
#include "player/items/ItemKinds.h"
#include "player/items/MakeGear.h"
#include "ui/KitBar.h"
#include "ui/OnCanvas.h"
#include "ui/PriceButton.h"
#include "ui/TabBar.h"
#include "ui/items/RarityHead.h"

using namespace engine;

namespace {

class KitTest : public OnCanvas {};

TEST_F(KitTest, TabsShareTheWidthAndTheOpenOneHasMoreOfIt) {
  auto* bar = Make<TabBar>("kit/tabs");
  const auto width = [bar](int tab) { return bar->tabs[tab]->Get<Rect>()->Size().x; };
  const auto middle = [](const Rect& rect) { return rect.Object().Position().x; };
  for (const auto& [window, units] : {std::pair{1080, 1080.0f}, {1920, 1440}}) {
    Screen::SetWindowSize(window, 1920);
    for (const int open : {0, 4, 2}) {
      bar->Show(open);
      StepSeconds(1);
      float all = 0;
      for (int i = 0; i < 5; i++) all += width(i);
      EXPECT_NEAR(all, units, 0.1f);
      EXPECT_NEAR(width(open) - width((open + 1) % 5), 100, 0.1f);
      EXPECT_NEAR(middle(*bar->light), middle(*bar->tabs[open]->Get<Rect>()), 1);
      EXPECT_GT(bar->tabs[open]->Object().FindDescendant("text")->Get<Text>()->color.a, 0.99f);
    }
  }
  const float light = bar->light->Size().x;
  bar->Show(3);
  Step(6);
  EXPECT_NEAR(bar->light->Size().x, light, 0.1f);  // the two tabs are about equally wide by now
  bar->Show(2, true);
  bar->MoveLight(0.5f);
  Step(2);
  const float between = middle(*bar->tabs[2]->Get<Rect>()) + middle(*bar->tabs[3]->Get<Rect>());
  EXPECT_NEAR(middle(*bar->light), between / 2, 1);
  bar->Show(0);
  StepSeconds(0.5);
  bar->MoveLight(0.5f);  // the finger takes over the moving light
  Step(2);
  const float beside = middle(*bar->tabs[0]->Get<Rect>()) + middle(*bar->tabs[1]->Get<Rect>());
  EXPECT_NEAR(middle(*bar->light), beside / 2, 1);
}

TEST_F(KitTest, ALockedTabCantBeChosen) {
  auto* bar = Make<TabBar>("kit/tabs");
  std::vector<int> chosen;
  bar->OnChosen.Add(bar, [&chosen](int tab) { chosen.push_back(tab); });
  bar->Lock(3, true);
  for (const int tab : {0, 3, 1}) bar->tabs[tab]->Click();
  bar->Lock(3, false);
  bar->tabs[3]->Click();
  EXPECT_EQ(chosen, (std::vector{0, 1, 3}));
  EXPECT_EQ(bar->Current(), 2);  // changes only when the pages do
}

TEST_F(KitTest, ABarSaysHowFarItIs) {
  auto* bar = Make<KitBar>("kit/bar");
  struct Case {
    double done, all;
    float part;
    const char* text;
  };
  for (const Case& each :
       {Case{34, 80, 0.425f, "34/80"}, {20, 20, 1, "20/20"}, {30, 20, 1, "30/20"}, {0, 0, 0, "0/0"}}) {
    bar->Show(each.done, each.all);
    EXPECT_FLOAT_EQ(bar->fillImage->FillAmount(), each.part);
    EXPECT_EQ(bar->text->Shown(), each.text);
    EXPECT_EQ(bar->fillImage->color == bar->fullColor, each.part == 1);
  }
  bar->Show(10, 10, 1);
  bar->Show(5, 10);  // shows it at once, though the bar was still moving
  StepSeconds(1);
  EXPECT_FLOAT_EQ(bar->fillImage->FillAmount(), 0.5f);
}

TEST_F(KitTest, AButtonTellsWhatIsMissingForItsPrice) {
  auto* button = Make<PriceButton>("kit/button-price");
  button->Show({{"emoji/coin", 12400, 500}, {"emoji/star", 3, 6}});
  EXPECT_EQ(button->prices->Shown(),
            "<sprite name=emoji/coin> 500   <sprite name=emoji/star> <color=short>3/6</color>");
  EXPECT_TRUE(button->Get<CustomButton>()->IsDisabled());
  button->tellsOwned = false;
  button->Show({{"emoji/coin", 500, 500}});
  EXPECT_EQ(button->prices->Shown(), "<sprite name=emoji/coin> 500");
  EXPECT_FALSE(button->Get<CustomButton>()->IsDisabled());
}

// A price beside the same price would only ask what the difference is.
TEST_F(KitTest, AllLevelsHaveAPriceWhereTheyAreSeveral) {
  auto* button = Make<PriceButton>("kit/button-price");
  for (const int upTo : {3, 4, 5}) {
    button->ShowAll(3, {upTo, 700}, "+12%");
    EXPECT_EQ(button->prices->Object().IsActiveInTree(), upTo == 5) << upTo;
    EXPECT_EQ(button->Get<CustomButton>()->IsDisabled(), upTo < 5) << upTo;
  }
}

// The price of one level is shown even if it can't be paid; of more levels only as many as possible.
TEST_F(KitTest, AllLevelsAreThoseThatCanBePaid) {
  struct Case {
    double gold, sheets;
    int upTo;
  };
  const auto price = [](int level) { return 10 * level; };  // levels 1 to 5 cost 10, 20, 30, 40
  for (const auto& [gold, sheets, upTo] :
       {Case{0, 0, 2}, {29, 9, 2}, {30, 9, 3}, {99, 2, 3}, {99, 9, 4}, {1e6, 9, 5}}) {
    const LevelsToBuy all = AllLevels(1, 5, {gold, price}, {sheets, [](int) { return 1; }});
    EXPECT_EQ(all.upTo, upTo) << gold << " " << sheets;
    double sum = 0;
    for (int level = 1; level < upTo; level++) sum += price(level);
    EXPECT_EQ(all.gold, sum) << gold << " " << sheets;
  }
}

TEST_F(KitTest, ATileShowsWhatThePlayerHas) {
  auto* tile = Make<ItemTile>("kit/item");
  tile->Show(MakeGear(ItemSlot::Ring, ItemRarity::Epic, 8), {.isWorn = true, .isNews = true});
  Step();
  EXPECT_TRUE(tile->background->sprite && tile->icon->sprite);
  EXPECT_EQ(tile->text->Shown(), "Lv 8");
  EXPECT_TRUE(tile->worn->IsActive() && tile->notifGo->IsActive());
  EXPECT_FALSE(tile->arrow->IsActive());
  const auto coins = Item::CreateItemFromType(ItemType::Gold, false);
  coins->SetAmount(12400);
  tile->Show(coins);
  EXPECT_EQ(tile->text->Shown(), "x12.4K");
  EXPECT_FALSE(tile->worn->IsActive() || tile->notifGo->IsActive());
}

TEST_F(KitTest, ALatePictureDoesntReplaceThatOfTheNextItem) {
  struct Slow final : Item {
    mutable SpriteAction arrive;
    void GetSprite(const SpriteAction& action) const override { arrive = action; }
  };
  const auto first = std::make_shared<Slow>(), second = std::make_shared<Slow>();
  auto* tile = Make<ItemTile>("kit/item");
  tile->Show(first);
  tile->Show(second);
  const auto picture = std::make_shared<const Sprite>(), late = std::make_shared<const Sprite>();
  second->arrive(picture);
  first->arrive(late);
  EXPECT_EQ(tile->icon->sprite, picture);
  tile->Object().Destroy();
  Step();
  EXPECT_NO_THROW(second->arrive(late));
}

TEST_F(KitTest, AHeadHasTheColourOfItsRarity) {
  auto* head = Make<RarityHead>("kit/head");
  head->Show(MakeGear(ItemSlot::Glove, ItemRarity::Epic, 8), "+640");
  EXPECT_EQ(head->rarity->Shown(), "Epic");
  EXPECT_EQ(head->title->Shown(), head->tile->GetItem()->GetName());
  EXPECT_EQ(head->value->Shown(), "+640");
  const Color epic = head->face->color;
  head->Show(ItemRarity::Legendary, "Dovu", "Master", "");
  EXPECT_NE(head->face->color, epic);
  EXPECT_EQ(head->title->Shown(), "Dovu");
}

class TilesTest : public KitTest {
 protected:
  void Fill(RecyclingList* list, int count) {
    list->Fill<ItemTile>("kit/item", count, [this](ItemTile& tile, int index) {
      tile.Show(MakeGear(ItemSlot::Boot, ItemRarity::Rare, index + 1));
      tile.Get<CustomButton>()->clicked.Add(this->canvas, [this, index] { tapped.push_back(index); });
    });
    Step(2);
  }
  static Vec3 PlaceOf(const RecyclingList& list, int index) { return list.ViewOf(index)->Position(); }
  std::vector<int> tapped;
};

TEST_F(TilesTest, OnlyRowsInViewExist) {
  auto* list = Make<RecyclingList>("kit/items");
  Fill(list, 1003);
  EXPECT_LE(list->content->Object().ChildCount(), 30);
  EXPECT_NEAR(PlaceOf(*list, 2).x, 540, 0.1f);  // five to a row, in the middle
  EXPECT_NEAR(PlaceOf(*list, 4).x - PlaceOf(*list, 3).x, 184 + 22, 0.1f);
  EXPECT_NEAR(PlaceOf(*list, 4).y - PlaceOf(*list, 5).y, 194 + 22, 0.1f);
  list->JumpTo(1002);
  Step();
  EXPECT_EQ(list->LastVisible(), 1002);
  EXPECT_NEAR(PlaceOf(*list, 1000).x, PlaceOf(*list, 995).x, 0.1f);
  const float place = list->Position();
  for (int i = 0; i < 3; i++) Fill(list, 1003);  // fills it again, as after each change
  EXPECT_EQ(list->Position(), place);
  list->ViewOf(1001)->Get<CustomButton>()->Click();
  EXPECT_EQ(tapped, std::vector{1001});  // clicked once
  Fill(list, 3);
  EXPECT_EQ(list->LastVisible(), 2);
  EXPECT_EQ(list->Position(), 0);
}

TEST_F(TilesTest, AListScrollsWithWhatStandsAboveIt) {
  CopyAssets();
  WriteAsset("panel.json", R"json({ "size": [0, 0], "children": [
    { "name": "view", "size": [1080, 1000], "Mask": {}, "Image": {}, "ScrollView": {}, "children": [
      { "name": "content", "anchor": "stretch-top", "Column": { "across": "Middle" }, "FitToContent": {}, "children": [
        { "name": "hero", "size": [1080, 700] },
        { "use": "kit/items", "name": "list", "RecyclingList": { "window": "view" }, "FitToContent": {} } ] } ] } ] })json");
  const SceneObject& panel = Make<Rect>("panel")->Object();
  auto* list = panel.FindDescendant("list")->Get<RecyclingList>();
  const Rect& content = *panel.FindDescendant("content")->Get<Rect>();
  const auto seen = [list] { return std::pair(list->ViewOf(0) != nullptr, list->LastVisible()); };
  Fill(list, 1000);
  const float height = 200 * (194 + 22) - 22 + 32;
  EXPECT_EQ(content.Size().y, 700 + height);
  EXPECT_EQ(seen(), std::pair(true, 9));  // the list shows below the hero: two rows are in sight
  Press({540, 600});
  for (int i = 1; i <= 50; i++) Move({540, 600 + i * 20});  // a drag that begins on a tile
  EXPECT_FALSE(list->ViewOf(0));
  EXPECT_GT(list->LastVisible(), 20);
  Release({540, 1600});
  panel.FindDescendant("view")->Get<ScrollView>()->SetNormalizedPosition({0, 0});
  Step(2);
  EXPECT_EQ(list->LastVisible(), 999);
  EXPECT_LE(list->content->Object().ChildCount(), 35);
  Fill(list, 3);
  Step(2);
  EXPECT_EQ(content.Size().y, 1000 - 100 + 26);
  EXPECT_EQ(seen(), std::pair(true, 2));
}

}  // namespace
