/*
 * Shows items on the game's tiles and checks what a player sees and what a tap does: marks, sizes,
 * frames, pictures, popups and flights. The tests make a piece or another item, show it on a tile,
 * let time pass where something moves or loads, and look at the tile's parts. One tile is often
 * given several items in a row, because nothing of the last one may stay on it. The final test
 * writes down what many items look like on the different tiles and compares that text with a
 * golden file.
 */
#include <set>

#include "Golden.h"
#include "base/content/StandInContent.h"
#include "base/save/SaveLoadManager.h"
#include "engine/core/Services.h"
#include "engine/text/TextLayout.h"
#include "player/economy/CurrencyData.h"
#include "player/items/MakeGear.h"
#include "ui/Look.h"
#include "ui/OnCanvas.h"
#include "ui/items/ItemDetails.h"
#include "ui/items/RewardTile.h"
#include "ui/items/UIItem.h"

using namespace engine;

class UIItemTest : public OnCanvas {
 protected:
  static GearPtr Piece(ItemRarity rarity, int subRarity = 0, int level = 1, int archetype = 0) {
    return MakeGear(ItemSlot::Ring, rarity, level, archetype, subRarity);
  }
};

TEST_F(UIItemTest, MarksTellWhatToDoWithAPiece) {
  auto& gears = Saved<GearsData>();
  const GearPtr worn = Piece(ItemRarity::Rare), better = Piece(ItemRarity::Epic, 2),
                used = Piece(ItemRarity::Common, 0, 5);
  // The pieces must belong to the player before one is worn and they are compared: the marks
  // depend on what else he has.
  for (const GearPtr& gear : {worn, better, used}) gears.AddGear(gear, false);
  worn->Equip();
  auto* tile = Make<UIItem>("kit/gear");
  struct Case {
    GearPtr gear;
    bool isWorn, isBest, isToSalvage, hasGrade;
  };
  // The order matters, as all three go to the same tile: the second must clear the mark of the
  // worn one, the third that of the best.
  for (const Case& each :
       {Case{worn, true, false, false, false}, {better, false, true, false, true}, {used, false, false, true, false}}) {
    tile->InitializeItem(each.gear, true, true);
    EXPECT_EQ(tile->tile->worn->IsActive(), each.isWorn);
    EXPECT_EQ(tile->equipableNotif->IsActive(), each.isBest);
    EXPECT_EQ(tile->salvageNotif->IsActive(), each.isToSalvage);
    EXPECT_EQ(tile->gradeRarityImage->Object().IsActive(), each.hasGrade);
    // Only the worn piece has its full size, the others 11/13 of it, about 0.85.
    EXPECT_FLOAT_EQ(tile->scaler->Object().LocalScale().x, each.isWorn ? 1 : 11 / 13.0f);
  }
  tile->InitializeItem(worn, false, true);
  tile->UpdateVisuals(true, false);  // in the forge all pieces have one size
  EXPECT_FLOAT_EQ(tile->scaler->Object().LocalScale().x, 11 / 13.0f);
  EXPECT_TRUE(tile->tile->worn->IsActive());
}

TEST_F(UIItemTest, TheFrameOfTheSetCanBeLeftOut) {
  auto* tile = Make<UIItem>("kit/gear");
  const SceneObject& frame = tile->sGradeImage->Object();
  for (const bool ignores : {false, true}) {
    tile->InitializeItem(Piece(ItemRarity::Epic, 0, 1, Gear::kEnchantedArchetype), true, true, ignores);
    EXPECT_EQ(frame.IsActive(), !ignores);
    // Turning the effect on must not bring back a frame that was left out when the piece was set.
    tile->ToggleEnchantedEffect(true);
    EXPECT_EQ(frame.IsActive(), !ignores);
    tile->ToggleEnchantedEffect(false);
    EXPECT_FALSE(frame.IsActive());
    EXPECT_TRUE(tile->enchanted->IsActive()) << "whoever fuses must know what he gives away";
  }
  // The same tile again, now with a piece of no set: the mark of the last one has to go.
  tile->InitializeItem(Piece(ItemRarity::Epic), true, true);
  EXPECT_FALSE(tile->enchanted->IsActive());
}

// A style that doesn't exist leaves the text as it is and logs nothing.
TEST_F(UIItemTest, TheSetIsWrittenInALookOfItsOwn) {
  const std::string rarity = Piece(ItemRarity::Epic, 0, 1, Gear::kEnchantedArchetype)->GetRarityString();
  // The name of the style stands between the first two quotation marks: from ="Name" this takes
  // Name.
  const size_t start = rarity.find('"') + 1;
  const TextLook& look = TextLook::Named(rarity.substr(start, rarity.find('"', start) - start));
  // Differs from a look with default values only if the name led to a look that sets its own lower
  // colour.
  EXPECT_NE(look.bottom, TextLook().bottom);
}

TEST_F(UIItemTest, TenCoinsAreAHeap) {
  auto* tile = Make<RewardTile>("kit/reward-item");
  // The two amounts on either side of the limit; the heap takes the place of the icon, so just one
  // of them is active.
  for (const int amount : {9, 10}) {
    const ItemPtr coins = Item::CreateItemFromType(ItemType::Gold, false);
    coins->SetAmount(amount);
    tile->Show(coins, false);
    EXPECT_EQ(tile->heap->Object().IsActive(), amount == 10);
    EXPECT_EQ(tile->icon->Object().IsActive(), amount == 9);
  }
}

TEST_F(UIItemTest, ATileKeepsASecret) {
  auto* tile = Make<RewardTile>("kit/reward-item");
  const GearPtr riddle = Piece(ItemRarity::Rare);
  riddle->questionMark = true;
  riddle->hideType = HideType::HIDESLOT;
  tile->Show(riddle, false);
  std::set<std::shared_ptr<const Sprite>> seen;
  // 12 looks 0.35 seconds apart cover 4.2 seconds, enough for the changing icon to go through its
  // six pictures. The set counts a picture that comes again only once.
  for (int i = 0; i < 12; i++) {
    StepSeconds(0.35);
    seen.insert(tile->icon->sprite);
  }
  EXPECT_EQ(seen.size(), 6u);
  EXPECT_NE(tile->icon->color, Color());
  tile->Show(Piece(ItemRarity::Rare), false);
  Step();
  // Taken after a step with the known piece, so a change in the next second could only come from a
  // riddle that still goes on.
  const auto shown = tile->icon->sprite;
  StepSeconds(1);
  EXPECT_EQ(tile->icon->sprite, shown);
  EXPECT_EQ(tile->icon->color, Color());
  tile->Show(Item::CreateItemFromType(ItemType::Material, true), false);
  EXPECT_FALSE(tile->icon->Object().IsActive());
}

// Content that always arrives a little late.
struct LateContent final : StandInContent {
  // The key and the loader are taken by value because they are used after the wait, when the
  // caller's own may be gone. The delay is read when the load begins, so changing it later affects
  // only later loads.
  Task<std::shared_ptr<void>> Load(std::string key, AssetLoader loader) override {
    co_await WaitSeconds(seconds);
    co_return co_await loader.load(key);
  }
  float seconds = 0.1f;
};

TEST_F(UIItemTest, ALateGuessIsSeenOnNoOtherReward) {
  const auto content = std::make_shared<LateContent>();
  // Has to be in place before the tile asks for its first picture.
  Services::Set<IAddressableService>(content);
  auto* tile = Make<RewardTile>("kit/reward-item");
  const GearPtr sword = MakeGear(ItemSlot::Weapon, ItemRarity::Common), riddle = Piece(ItemRarity::Epic);
  riddle->questionMark = true;
  riddle->hideType = HideType::HIDESLOT;
  tile->Show(sword, false);
  StepSeconds(0.5);
  const auto picture = tile->icon->sprite;
  // Without a picture here the comparison at the end could pass with two empty ones.
  EXPECT_TRUE(picture);
  // The riddle's picture is due after 0.3 seconds, but the sword is shown again at once and needs
  // 0.1 at most. The late picture thus arrives on a tile that shows something else, and must be
  // dropped.
  content->seconds = 0.3f;
  tile->Show(riddle, false);
  content->seconds = 0.1f;
  tile->Show(sword, false);
  StepSeconds(1);
  EXPECT_EQ(tile->icon->sprite, picture);
}

// Flights start from a piece's tile, but not if that shows another piece by now.
TEST_F(UIItemTest, APieceKnowsItsTileOnlyWhileThatShowsIt) {
  auto* tile = Make<UIItem>("kit/gear");
  const GearPtr first = Piece(ItemRarity::Rare), second = Piece(ItemRarity::Rare);
  tile->InitializeItem(first, true, true);
  EXPECT_EQ(first->uiItem, &tile->Object());
  tile->InitializeItem(second, true, true);
  // The tile takes back its mark from the piece it showed before, or a flight would start from
  // another piece's place.
  EXPECT_FALSE(first->uiItem);
  EXPECT_EQ(second->uiItem, &tile->Object());
  // No item is allowed: it frees the last piece and hides the tile.
  tile->InitializeItem(nullptr, true, true);
  EXPECT_FALSE(second->uiItem);
  EXPECT_FALSE(tile->Object().IsActive());
  // A tile of the forge is remembered in a field of its own, so a piece can have one there and one
  // among the player's things at once.
  tile->isFuse = true;
  tile->InitializeItem(first, true, true);
  EXPECT_EQ(first->fuseUiItem, &tile->Object());
  tile->InitializeItem(second, true, true);
  EXPECT_FALSE(first->fuseUiItem);
}

TEST_F(UIItemTest, TapsReachWhoeverAnswersThem) {
  std::string told;
  UIItem::OnTapped->Add({}, [&told](const GearPtr&) { told += "gear "; });
  UIItem::OnFuseTapped->Add({}, [&told](const GearPtr&) { told += "fuse "; });
  auto* tile = Make<UIItem>("kit/gear");
  const auto joker = std::make_shared<Joker>();
  joker->rarity = ItemRarity::Epic;
  // Each item is tapped once on a usual tile, through its button, and once on one of the forge.
  // The ring answers "gear " and "fuse ", the joker only "fuse ", the rune neither, which makes
  // "gear fuse fuse ".
  for (const ItemPtr& item :
       {ItemPtr(Piece(ItemRarity::Rare)), ItemPtr(joker), Item::CreateItemFromType(ItemType::Rune, false)}) {
    tile->isFuse = false;
    tile->InitializeItem(item, true, true);
    tile->tile->Need<CustomButton>()->Click();
    tile->isFuse = true;
    tile->OnClick();
  }
  EXPECT_EQ(told, "gear fuse fuse ");
  joker->amount = 0;
  tile->InitializeItem(joker, true, true);
  EXPECT_FALSE(tile->Object().IsActive()) << "he has spent it";
}

TEST_F(UIItemTest, APieceFliesAndItsCallAlwaysComes) {
  int landed = 0;
  const GearPtr worn = Piece(ItemRarity::Rare);
  // Set by hand so that the piece counts as worn: the flying tile must leave out that mark all the
  // same.
  worn->equipped = true;
  UIItem::CreateUIItemFromGear(worn, Vec3(0), Vec3(500, 300, 0), canvas, {{}, [&landed] { landed++; }}, false);
  Step(2);
  // Ends the test here on a failure, since the next lines use the child.
  ASSERT_EQ(canvas->ChildCount(), 1);
  EXPECT_GT(canvas->Child(0)->Position().x, 0);
  const auto* flying = canvas->Child(0)->Get<UIItem>();
  EXPECT_TRUE(flying->GetItem());
  EXPECT_FALSE(flying->tile->worn->IsActive());
  // The flight is over by then: its call came exactly once and the tile has removed itself from
  // the canvas.
  StepSeconds(0.4f);
  EXPECT_EQ(landed, 1);
  EXPECT_EQ(canvas->ChildCount(), 0);
}

TEST_F(UIItemTest, ARewardOpensItsPopupWhereThereIsOne) {
  auto* reward = Make<RewardTile>("kit/reward-item");
  // No panel is set for gear yet, so the tap falls back to the tooltip.
  reward->Show(Piece(ItemRarity::Rare), false);
  reward->Need<CustomButton>()->Click();
  EXPECT_TRUE(reward->tip->GetIsOpen());
  reward->tip->Close();
  ItemPtr opened;
  SceneObject* panel = SceneObject::Make("panel");
  ItemDetails::Set(ItemType::Gear, panel, [&opened](const ItemPtr& item) { opened = item; });
  reward->Need<CustomButton>()->Click();
  EXPECT_EQ(opened, reward->Shown());
  EXPECT_FALSE(reward->tip->GetIsOpen());
  const auto riddle = Piece(ItemRarity::Rare);
  // The panel would tell what the question mark hides, so such a piece gets the tooltip although
  // there is a panel for its type.
  riddle->questionMark = true;  // a piece that tells no more than its slot
  reward->Show(riddle, false);
  reward->Need<CustomButton>()->Click();
  EXPECT_NE(opened, riddle);
  EXPECT_TRUE(reward->tip->GetIsOpen());
  EXPECT_FALSE(ItemDetails::Open(std::make_shared<Joker>()));  // a joker has no details of its own
  // A panel counts only while it exists: after it is destroyed, opening the details fails and the
  // caller can fall back to the tooltip.
  panel->Destroy();
  Step();
  EXPECT_FALSE(ItemDetails::Open(opened));
}

TEST_F(UIItemTest, APieceSlamsDownToItsSize) {
  auto* tile = Make<UIItem>("kit/gear");
  tile->InitializeItem(Piece(ItemRarity::Rare), true, true);
  SceneObject& scaler = tile->scaler->Object();
  // Taken before the animation starts, since the scale at rest is what it must come back to.
  const Vec3 resting = scaler.LocalScale();
  scaler.SetActive(false);  // hidden until it appears
  tile->Appear(1, true);
  Step(2);
  EXPECT_TRUE(scaler.IsActive() && tile->outerGlow->Object().IsActive() && tile->cg->ignoresParents);
  // The piece starts larger than 1.2 times its size and shrinks, with the glow at its strongest;
  // after 1.1 seconds of an animation of one, both are at rest.
  EXPECT_GT(scaler.LocalScale().x, resting.x * 1.2f);
  EXPECT_EQ(tile->outerGlow->color.a, 1);
  StepSeconds(1.1);
  EXPECT_NEAR(scaler.LocalScale().x, resting.x, 0.001f);
  EXPECT_NEAR(tile->outerGlow->color.a, 0, 0.001f);
  tile->ResetValues();
  EXPECT_FALSE(tile->cg->ignoresParents) << "it would be seen where all others fade";
}

// Items of all kinds on all tiles, with all marks: golden/tiles.txt has their texts and pictures.
TEST_F(UIItemTest, EachItemIsSeenAsBefore) {
  std::vector<std::pair<std::string, ItemPtr>> items;
  for (const auto& [name, number] : EnumInfoOf(ItemType()).Values()) {
    const auto type = static_cast<ItemType>(number);
    // Gear needs a slot, a rarity and a level, so its examples are made by hand below.
    if (type == ItemType::Gear) continue;
    for (const int amount : {1, 12400}) {
      const ItemPtr item = Item::CreateItemFromType(type, false);
      // Some types may have no item to make.
      if (!item) continue;
      item->SetAmount(amount);
      items.emplace_back(fmt::format("{} {}", amount, name), item);
    }
  }
  const auto gear = [&](const char* name, const GearPtr& made) { items.emplace_back(name, made); };
  gear("a ring", Piece(ItemRarity::Common));
  gear("a better one", Piece(ItemRarity::Epic, 2, 7));
  gear("an enchanted one", Piece(ItemRarity::Legendary, 0, 1, Gear::kEnchantedArchetype));
  gear("one that he lacks", Piece(ItemRarity::Rare, 0, 0));
  const GearPtr riddle = Piece(ItemRarity::Rare), half = Piece(ItemRarity::Rare), worn = Piece(ItemRarity::Epic);
  riddle->questionMark = half->questionMark = true;
  riddle->hideType = HideType::HIDESLOT, half->hideType = HideType::HIDEARCHETYPE;
  gear("a riddle", riddle), gear("half a riddle", half), gear("a worn one", worn);
  // Put on before any tile is made, so that the worn piece looks the same on all of them.
  Saved<GearsData>().AddGear(worn, false);
  worn->Equip();
  Saved<CurrencyData>().gold = 1e6f;  // enough for the next level
  Saved<GearsData>().blueprints[static_cast<size_t>(ItemSlot::Ring)]->amount = 100;
  const auto joker = std::make_shared<Joker>();
  joker->rarity = ItemRarity::Epic, joker->amount = 2;
  gear("a joker", joker);

  std::string told;
  // Destroys the object once its look is written down and lets a step pass, so that the next tile
  // is alone on the canvas.
  const auto look = [&](const char* tile, SceneObject& object) {
    Step(3);
    told += std::string("  ") + tile + ":";
    for (const std::string& each : Look::Now().Shown()) told += " " + each;
    told += "\n";
    object.Destroy();
    Step();
  };
  for (const auto& [name, item] : items) {
    told += name + "\n";
    const bool isGear = item->type == ItemType::Gear;
    for (const bool isMarked : {false, true}) {
      if (isMarked && !isGear) continue;
      auto* tile = Make<ItemTile>("kit/item");
      tile->Show(item, {.isWorn = isMarked, .canImprove = isMarked, .isNews = isMarked});
      look(isMarked ? "marked" : "tile", tile->Object());
      auto* reward = Make<RewardTile>("kit/reward-item");
      reward->Show(item, isMarked);
      // The explanation is checked on a tile of its own, which is removed again: an open tooltip
      // would otherwise be part of the look that is written down.
      reward->Explain();
      EXPECT_NE(reward->details->Shown().find(item->GetName()), std::string::npos) << name;
      reward->Object().Destroy();
      Step();
      reward = Make<RewardTile>("kit/reward-item");
      reward->Show(item, isMarked);
      look(isMarked ? "taken" : "reward", reward->Object());
    }
    if (!isGear) continue;
    // A piece's tile in three places: fusing sets both the tile's own flag and the first argument
    // of UpdateVisuals, popUp only the second.
    for (const auto& [way, fusing, popUp] :
         {std::tuple{"own", false, false}, {"forge", true, false}, {"popup", false, true}}) {
      auto* piece = Make<UIItem>("kit/gear");
      piece->isFuse = fusing;
      piece->InitializeItem(item, false, true);
      piece->UpdateVisuals(fusing, popUp);
      told += fmt::format("  {:.0f}% when held,", piece->tile->Need<CustomButton>()->pressedScale * 100);
      look(way, piece->Object());
    }
  }
  // The text follows the order of the item types and of the pieces above, so a new type or another
  // order changes it even if no tile looks different.
  ExpectGolden("tiles", told);
}
