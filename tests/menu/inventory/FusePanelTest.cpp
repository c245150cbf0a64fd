#include <array>
#include <cmath>
#include <set>
#include <tuple>

#include "Finger.h"
#include "base/settings/FrameworkServices.h"
#include "engine/core/Random.h"
#include "engine/core/Services.h"
#include "engine/ui/Text.h"
#include "menu/inventory/FusePanel.h"
#include "menu/inventory/FusePopup.h"
#include "menu/inventory/MergeAllPopup.h"
#include "menu/shell/MenuWallet.h"
#include "menu/shell/NavMenuController.h"
#include "player/economy/CurrencyData.h"
#include "player/items/MakeGear.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/TutorialData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"

using namespace engine;

namespace {

class FusePanelTest : public RunGame {
 protected:
  FusePanelTest() {
    auto& lessons = Saved<TutorialData>();
    lessons.gearEquipTutorialDone = lessons.gearUpgradeTutorialDone = lessons.gearFuseTutorialDone = true;
    Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;
  }
  void Open() {
    Go(SceneEnum::UI);
    StepSeconds(0.5);
    (*NavMenuController::instance)->ChangePanel(1);
    StepSeconds(1);
    Finger::Tap("mergeButton");
    StepSeconds(0.6);
  }
  static FusePanel& Panel() { return **FusePanel::instance; }
  void Pick(const GearPtr& gear) {
    Finger::Tap(*gear->fuseUiItem->GetInChildren<Button>());
    StepSeconds(0.5);
  }
  void Press(const char* name, double seconds = 0.5) {
    Finger::Tap(*Panel().Object().FindDescendant(name)->Get<Button>());
    StepSeconds(seconds);
  }
};

TEST_F(FusePanelTest, WhatFitsComesFirst) {
  const GearPtr other = OwnGear(ItemSlot::Weapon, ItemRarity::Common, 5, 1);
  for (int i = 0; i < 3; i++) OwnGear(ItemSlot::Weapon, ItemRarity::Common);
  const GearPtr top = OwnGear(ItemSlot::Ring, ItemRarity::Artifact, 1, 0, 1);
  Open();
  EXPECT_TRUE(Panel().mergeAllAvailable);
  EXPECT_EQ(Panel().inventoryList.IndexOf(top), 3);
  EXPECT_EQ(Panel().inventoryList.IndexOf(other), 4);
  const auto marks = [](const GearPtr& gear) {
    const UIItem& tile = *gear->fuseUiItem->Get<UIItem>();
    return std::array{tile.fits->IsActive(), tile.lock->IsActive(), tile.checkmark->IsActive()};
  };
  EXPECT_EQ(marks(Panel().inventoryList[0]), (std::array{true, false, false}));
  EXPECT_EQ(marks(top), (std::array{false, true, false}));
  EXPECT_EQ(marks(other), (std::array{false, false, false}));
  Pick(top);
  EXPECT_FALSE(Panel().mainGear);
  Pick(other);
  EXPECT_EQ(Panel().mainGear, other);
  EXPECT_EQ(marks(other), (std::array{false, false, true}));
  EXPECT_EQ(marks(top), (std::array{false, true, false}));
  Pick(top);
  EXPECT_TRUE(Panel().mergingGear.IsEmpty()) << "it doesn't fit";
  Press("filter");
  Press("ring");
  EXPECT_FALSE(Panel().mainGear);
  EXPECT_EQ(Panel().inventoryList.Count(), 1);
}

// Who has but epic pieces chooses them himself.
TEST_F(FusePanelTest, AllAtOnceIsOfferedForWhatItFuses) {
  for (const ItemRarity rarity : {ItemRarity::Epic, ItemRarity::Common}) {
    for (int i = 0; i < 3; i++) OwnGear(ItemSlot::Boot, rarity);
    Open();
    EXPECT_EQ(Panel().mergeAllButton->IsDisabled(), rarity == ItemRarity::Epic);
  }
}

TEST_F(FusePanelTest, WhatIsGoneLeavesTheForge) {
  GearPtr pieces[5];
  for (GearPtr& each : pieces) each = OwnGear(ItemSlot::Weapon, ItemRarity::Common);
  Open();
  Pick(pieces[0]);
  Pick(pieces[1]);
  Saved<GearsData>().RemoveGear(pieces[4]);
  Step(2);
  EXPECT_EQ(Panel().mainGear, pieces[0]) << "another one is";
  EXPECT_EQ(Panel().mergingGear.Count(), 1);
  Saved<GearsData>().RemoveGear(pieces[1]);
  Step(2);
  EXPECT_FALSE(Panel().mainGear);
  EXPECT_TRUE(Panel().mergingGear.IsEmpty());
}

// Jokers are laid out anew whenever his records change.
TEST_F(FusePanelTest, AJokerStaysInTheForge) {
  const GearPtr main = OwnGear(ItemSlot::Boot, ItemRarity::Epic, 1, 0, 1);
  Saved<GearsData>().GainJoker(ItemSlot::Boot, ItemRarity::Epic, 3);
  Open();
  Pick(main);
  Pick(Panel().inventoryList[1]);
  Pick(Panel().inventoryList[2]);
  Saved<CurrencyData>().GainGold(ContextCategory::Null, 1);
  Step(2);
  EXPECT_EQ(Panel().mainGear, main);
  EXPECT_EQ(Panel().mergingGear.Count(), 2);
  EXPECT_EQ(Panel().inventoryList.Count(), 4);
  Saved<GearsData>().SpendJoker(ItemSlot::Boot, ItemRarity::Epic, 2);
  Step(2);
  EXPECT_FALSE(Panel().mainGear) << "only one is left";
}

// A damaged save may hold any number of jokers.
TEST_F(FusePanelTest, ManyJokersFillNoMemory) {
  OwnGear(ItemSlot::Boot, ItemRarity::Epic);
  Saved<GearsData>().GainJoker(ItemSlot::Boot, ItemRarity::Epic, 20'000);
  Open();
  EXPECT_LE(Panel().inventoryList.Count(), 1001);
  EXPECT_GE(Panel().inventoryList.Count(), 3);
}

// A worn piece with levels, and a partner that counts for any kind.
TEST_F(FusePanelTest, ANewPieceIsStruck) {
  const GearPtr worn = OwnGear(ItemSlot::Boot, ItemRarity::Epic, 14, 1, 1),
                plain = OwnGear(ItemSlot::Boot, ItemRarity::Epic);
  worn->Equip();
  Saved<GearsData>().GainJoker(ItemSlot::Boot, ItemRarity::Epic, 1);
  Open();
  Pick(worn);
  EXPECT_EQ(Panel().PartnersNeeded(), 2);
  EXPECT_EQ(Panel().missingText->Shown(), "2 more");
  Pick(plain);
  Press("mergeButton");
  EXPECT_FALSE(Popups::Opened("popups/fused"));
  Pick(Panel().inventoryList[2]);
  Press("mergeButton", 1);
  auto& presentation = *Popups::Opened("popups/fused")->Get<FusePopup>();
  EXPECT_FALSE(presentation.IsDone());
  EXPECT_FALSE(presentation.Object().FindDescendant("newMark")->IsActive());  // the new piece is epic like the old one
  Tap({540, 900});                                                            // hurries the presentation
  StepSeconds(2);
  EXPECT_TRUE(presentation.isOpen);
  Tap({540, 900});
  StepSeconds(1);
  EXPECT_FALSE(presentation.isOpen);
  const GearPtr result = Saved<GearsData>().equippedGears[static_cast<size_t>(ItemSlot::Boot)];
  EXPECT_EQ(result->subRarity, 2);
  EXPECT_EQ(result->level, 14);
  EXPECT_FALSE(Panel().mainGear);
  EXPECT_EQ(Panel().inventoryList.Count(), 1);
}

TEST_F(FusePanelTest, EachNewPieceStandsUpright) {
  for (int i = 0; i < 6; i++) OwnGear(ItemSlot::Boot, ItemRarity::Common);
  Open();
  for (int i = 0; i < 2; i++) {
    for (int piece = 0; piece < 3; piece++) Pick(Panel().inventoryList[piece]);
    Press("mergeButton", 10);
    auto& presentation = *Popups::Opened("popups/fused")->Get<FusePopup>();
    ASSERT_TRUE(presentation.IsDone());
    EXPECT_TRUE(presentation.Object().FindDescendant("newMark")->IsActive());
    EXPECT_NEAR(presentation.Object().FindDescendant("piece")->LocalEuler().z, 0, 0.01f) << i;
    Tap({540, 900});
    StepSeconds(1);
  }
}

// Two fusions in a row: the first needs more partners than the second.
TEST_F(FusePanelTest, ItIsSeenWhatIsFusedAndHowGreatItIs) {
  Open();
  for (const auto& [rarity, count] : {std::pair(ItemRarity::Common, 3), {ItemRarity::Epic, 2}}) {
    for (int i = 0; i < count; i++) OwnGear(ItemSlot::Boot, rarity);
    StepSeconds(0.5);
    for (int i = 0; i < count; i++) Pick(Panel().inventoryList[i]);
    Press("mergeButton", 0.1);
    auto& presentation = *Popups::Opened("popups/fused")->Get<FusePopup>();
    int pieces = 0;
    for (const FuseItemHandler* each : presentation.fuseItemHandlers) {
      if (!each->Object().IsActive()) continue;
      pieces++;
      const float angle = glm::radians(each->drops->look.direction);
      const Vec2 way = glm::normalize(Vec2(presentation.meeting->Position() - each->Object().Position()));
      EXPECT_NEAR(glm::dot(way, Vec2(std::cos(angle), std::sin(angle))), -1, 0.01) << "drops stay behind";
    }
    EXPECT_EQ(pieces, count);
    EXPECT_EQ(presentation.endProductHandler->wholeScreen->Object().IsActive(), rarity == ItemRarity::Epic);
    presentation.Close();
    StepSeconds(1);
  }
}

// Whoever fuses before his lesson keeps the button, though nothing is left to fuse. One piece that he has chosen
// himself is a good moment to ask for a rating, all at once is none.
TEST_F(FusePanelTest, WhoHasFusedNeedsNoLesson) {
  struct Rating final : IRatingService {
    int moments = 0;
    void ForceShow() override {}
    bool OnReadyToShowRating(bool) override { return ++moments < 0; }
  };
  Open();
  const auto rating = std::make_shared<Rating>();
  Services::Set<IRatingService>(rating);
  auto& lessons = Saved<TutorialData>();
  for (const bool isAll : {false, true}) {
    for (int i = 0; i < 3; i++) OwnGear(isAll ? ItemSlot::Ring : ItemSlot::Boot, ItemRarity::Common);
    StepSeconds(0.5);
    for (int i = 0; i < 3 && !isAll; i++) Pick(Panel().inventoryList[i]);
    lessons.gearFuseTutorialDone = false;
    Press(isAll ? "mergeAllButton" : "mergeButton");
    lessons.CheckAllTutorials();
    EXPECT_TRUE(lessons.gearFuseTutorialDone) << isAll;
    Popups::Opened(isAll ? "popups/merge-all" : "popups/fused")->Close();
    StepSeconds(1);
    EXPECT_EQ(rating->moments, 1) << isAll;
  }
}

TEST_F(FusePanelTest, EverythingMergesAtOnce) {
  for (int i = 0; i < 300; i++) OwnGear(static_cast<ItemSlot>(i % 6), ItemRarity::Common, i % 5 + 1, i / 6 % 4);
  Open();
  const auto gold = [] { return SceneObject::Find("wallet")->Get<MenuWallet>()->gold->Shown(); };
  const std::string before = gold();
  Press("mergeAllButton", 0.1);
  EXPECT_EQ(gold(), before);  // the gold arrives only in the end
  StepSeconds(2.34);
  auto& presentation = *Popups::Opened("popups/merge-all")->Get<MergeAllPopup>();
  EXPECT_FALSE(presentation.results->takesDrags);
  Tap({540, 900});                // skips to the end
  Tap({540, 900});                // too early: nothing happens
  for (int i = 0; i < 10; i++) {  // all results are back at their usual size
    EXPECT_LT(presentation.results->ViewOf(i)->Get<UIItem>()->scaler->Object().LocalScale().x, 0.85f) << i;
  }
  StepSeconds(1);
  EXPECT_TRUE(presentation.isOpen);
  EXPECT_TRUE(presentation.results->takesDrags);
  Tap({540, 900});
  Step(5);
  EXPECT_GT(OrvellFlowHandler::AmountInAir(ItemType::Gold), 0);  // gold that the pieces' levels have cost
  StepSeconds(1);
  EXPECT_FALSE(presentation.isOpen);
  EXPECT_FALSE(Panel().mergeAllAvailable);
  EXPECT_EQ(Panel().inventoryList.Count(), Saved<GearsData>().GetAllGear().Count());
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Material), 0);
  Press("back", 0.1);
  EXPECT_GT(OrvellFlowHandler::AmountInAir(ItemType::Material), 0);  // their counters are in sight by now
}

// However many pieces he has fused. They fly once their counters can be seen.
TEST_F(FusePanelTest, AllBlueprintsThatComeBackFlyInTheEnd) {
  Open();
  for (const int level : {5, 3}) {
    for (int i = 0; i < 3; i++) OwnGear(ItemSlot::Ring, ItemRarity::Common, level);
    StepSeconds(0.5);
    Press("mergeAllButton");
    Popups::Opened("popups/merge-all")->Close();
    StepSeconds(1);
  }
  const int given = Saved<GearsData>().blueprints[static_cast<size_t>(ItemSlot::Ring)]->amount;
  EXPECT_GT(given, 0);
  Press("back", 0.05);
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Material), given);
}

// Pieces tremble in their places, with the levels that he has paid for.
TEST_F(FusePanelTest, WhatMergesTearsLooseFromItsPlace) {
  for (int i = 0; i < 60; i++) OwnGear(static_cast<ItemSlot>(i % 6), ItemRarity::Common, i % 5 + 1);
  Open();
  std::set<std::tuple<int, int, std::string>> before;
  const auto place = [](const UIItem& tile) {
    const Vec3 at = tile.Object().Position();
    return std::tuple(static_cast<int>(std::round(at.x)), static_cast<int>(std::round(at.y)), tile.tile->text->Shown());
  };
  for (int i = 0; i < Panel().fuseGrid->LastVisible(); i++) {
    before.insert(place(*Panel().fuseGrid->ViewOf(i)->Get<UIItem>()));
  }
  Press("mergeAllButton", 0);
  Step(2);
  const auto& presentation = *Popups::Opened("popups/merge-all")->Get<MergeAllPopup>();
  const auto flying = presentation.initialItemsParent->GetAllInChildren<UIItem>();
  EXPECT_GE(flying.size(), 15);
  for (const UIItem* each : flying) EXPECT_TRUE(before.contains(place(*each)));
}

TEST_F(FusePanelTest, ResultsBeginWithTheFirstEachTime) {
  for (int time = 0; time < 2; time++) {
    for (int i = 0; i < 600; i++) OwnGear(static_cast<ItemSlot>(i % 6), ItemRarity::Rare, 1, i / 6 % 5);
    if (time == 0) Open();
    StepSeconds(0.5);
    Press("mergeAllButton", 2.5);
    Tap({540, 900});  // skips to the end
    StepSeconds(1);
    auto& presentation = *Popups::Opened("popups/merge-all")->Get<MergeAllPopup>();
    EXPECT_EQ(presentation.results->Position(), 0) << time;
    presentation.results->SetPosition(300);
    EXPECT_GT(presentation.results->Position(), 0);
    presentation.Close();
    StepSeconds(1);
  }
}

TEST_F(FusePanelTest, ASinglePieceStandsInTheMiddleAndIsAsLargeAsOthers) {
  for (int i = 0; i < 3; i++) OwnGear(ItemSlot::Weapon, ItemRarity::Common);
  Open();
  Press("mergeAllButton", 3);
  const auto& presentation = *Popups::Opened("popups/merge-all")->Get<MergeAllPopup>();
  const Rect& tile = *presentation.results->ViewOf(0)->Get<Rect>();
  EXPECT_LT(tile.Size().x, tile.Size().y);
  const Rect::Box box = tile.BoxIn(*presentation.Get<Rect>());
  EXPECT_NEAR(box.low.x + box.high.x, 0, 1);
}

// After any taps, once nothing flies, the panel shows the records' values.
TEST_F(FusePanelTest, AtRestItShowsTheRecords) {
  auto& gears = Saved<GearsData>();
  for (int i = 0; i < 150; i++) gears.AddGear(Gear::GetRandomGear(), false);
  for (int i = 0; i < 5; i++) gears.GainJoker(static_cast<ItemSlot>(i), ItemRarity::Epic, 2);
  Open();
  for (int i = 0; i < 400; i++) {
    std::vector<Button*> seen = Finger::FindAll();
    std::erase_if(seen, [](const Button* each) { return each->Object().Name() == "back"; });
    if (seen.empty() || Random::Range(0, 5) == 0) {
      Tap({Random::Range(200.0f, 1080.0f), Random::Range(0.0f, 1900.0f)});  // anywhere, but not on the way back
    } else {
      Finger::Tap(*seen[static_cast<size_t>(Random::Range(0, static_cast<int>(seen.size())))], Random::Range(0, 2));
    }
    StepSeconds(Random::Range(0.02f, 0.6f));
    if (i % 40 > 0) continue;
    for (int taps = 0; taps < 20 && *CustomPopup::count > 1; taps++) {
      Tap({540, 900});
      StepSeconds(1);
    }
    ASSERT_EQ(*CustomPopup::count, 1);
    StepSeconds(0.5);
    EXPECT_FALSE(Panel().inputBlocked);
    int count = 0;
    for (const GearPtr& gear : gears.GetAllGear(1000)) {
      count += Panel().activeFilterIndex < 0 || static_cast<int>(gear->slot) == Panel().activeFilterIndex;
    }
    EXPECT_EQ(Panel().inventoryList.Count(), count);
    for (int index = 0; index < count; index++) {
      const SceneObject* view = Panel().fuseGrid->ViewOf(index);
      if (view) EXPECT_EQ(view->Get<UIItem>()->GetItem(), Panel().inventoryList[index]);
    }
  }
}

}  // namespace
