#include "base/save/SaveLoadManager.h"
#include "engine/world/Picture.h"
#include "menu/hall/BonusRow.h"
#include "menu/hall/Hall.h"
#include "menu/hall/LevelUpMovement.h"
#include "menu/hall/RecordChanges.h"
#include "menu/hall/RunningValue.h"
#include "player/economy/CurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "ui/OnCanvas.h"

using namespace engine;

class HallTest : public OnCanvas {};

TEST_F(HallTest, WhoStandsThereHoldsTheRightWeapon) {
  auto* hall = Make<Hall>("screens/hall");
  const auto held = [hall] {
    std::string all;
    for (const std::string& each : hall->hero->weapons) {
      const SceneObject* holder = hall->Object().FindDescendant(each);
      if (holder && holder->IsActive()) all += each;
    }
    return all;
  };
  hall->ShowWorn(HeroType::Dived);
  EXPECT_EQ(held(), "");
  const GearPtr hammer = Gear::GetBaseSetItem(ItemSlot::Weapon, Gear::kEnchantedArchetype);
  Saved<GearsData>().AddGear(hammer, false);
  hammer->Equip();
  for (const HeroType type : {HeroType::Dived, HeroType::Zada, HeroType::Dived}) {  // twice in a frame, too
    hall->ShowWorn(type);
    EXPECT_EQ(held(), "RizedevideHolder");
  }
  Step();  // the figure shown before is destroyed by now
  EXPECT_EQ(held(), "RizedevideHolder");
  const GearPtr sword = Gear::GetBaseSetItem(ItemSlot::Weapon, 2);
  Saved<GearsData>().AddGear(sword, false);
  sword->Equip();
  const auto blade = [hall] {
    return hall->Object().FindDescendant("BlazingEdgeRightHolder")->Need<Picture>()->picture.Path();
  };
  for (const auto& [rarity, colour] : {std::pair(ItemRarity::Common, "bronze"), {ItemRarity::Rare, "silver"}}) {
    sword->rarity = rarity;
    hall->ShowWorn(HeroType::Vaverov);
    EXPECT_EQ(blade(), std::string("people/blade ") + colour);
  }
  hall->ShowOwn(HeroType::Vaverov);
  EXPECT_EQ(held(), "BlazingEdgeRightHolder");
  EXPECT_EQ(blade(), "people/blade gold");
  StepSeconds(0.5f);
  const Color locked = hall->wall->color;
  hall->ShowOwn(HeroType::Dived);
  StepSeconds(0.5f);
  EXPECT_NE(hall->wall->color, locked);
}

TEST_F(HallTest, AnyNumberOfChangesIsOneRefresh) {
  auto* changes = canvas->Add<RecordChanges>();
  int count = 0;
  changes->OnRefresh.Add(changes, [&count] { count++; });
  Step();
  EXPECT_EQ(count, 1);  // the first refresh comes by itself
  Step(3);
  EXPECT_EQ(count, 1);
  for (int i = 0; i < 50; i++) Saved<GearsData>().AddGear(Gear::GetRandomGear(), false);
  Saved<CurrencyData>().GainRune(ContextCategory::Mail, 5);
  Step();
  EXPECT_EQ(count, 2);
  changes->SetEnabled(false);
  Saved<GearsData>().GainBluePrint(ItemSlot::Ring, 1);
  Step(2);
  EXPECT_EQ(count, 2);
  changes->SetEnabled(true);
  Step();
  EXPECT_EQ(count, 3);
}

TEST_F(HallTest, AValueRunsAndTellsTheDifference) {
  auto* value = Make<RunningValue>("kit/running-value");
  value->Show(40);
  EXPECT_EQ(value->number->Need<Text>()->Shown(), "40");
  value->Show(52);
  EXPECT_EQ(value->difference->Shown(), "<color=good>+12</color>");
  StepSeconds(0.6f);
  EXPECT_EQ(value->number->Need<Text>()->Shown(), "52");
  value->Show(50);
  EXPECT_EQ(value->difference->Shown(), "<color=bad>-2</color>");
}

TEST_F(HallTest, ALockSpringsAndEndsAsAnOpenRow) {
  auto* row = Make<BonusRow>("kit/bonus-row");
  row->Show("+8% health", BonusRow::State::Next);
  EXPECT_TRUE(row->lock->IsActive());
  row->Spring();
  Step(2);
  row->Show("+8% health", BonusRow::State::Open);  // as if records had changed while the lock springs
  EXPECT_TRUE(row->lock->IsActive());
  StepSeconds(1.2f);
  EXPECT_FALSE(row->lock->IsActive());
  EXPECT_TRUE(row->check->IsActive());
  EXPECT_FLOAT_EQ(row->cg->alpha, 1);
}

TEST_F(HallTest, ALevelChangesTheNumbersAfterTheJump) {
  auto* movement = Make<LevelUpMovement>("kit/level-up");
  SceneObject* card = SceneObject::Make("card");
  int changes = 0;
  const auto play = [&] { movement->Play(*card, {}, {card, [&changes] { changes++; }}); };
  play();
  StepSeconds(0.2f);
  EXPECT_EQ(changes, 0);
  play();  // playing it again skips no change
  EXPECT_EQ(changes, 1);
  StepSeconds(1);
  EXPECT_EQ(changes, 2);
  EXPECT_FLOAT_EQ(card->LocalScale().x, 1);
}
