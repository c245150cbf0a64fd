#include "player/items/FuseRules.h"
#include "player/items/ItemTestGame.h"

class FuseRulesTest : public ItemTestGame {};

TEST_F(FuseRulesTest, PiecesThatFitShareAnId) {
  const GearPtr glove = Make(Glove, Epic, 1, 1, 1);
  EXPECT_EQ(FuseRules::GetId(*glove, true, true), "002001003001");
  EXPECT_EQ(FuseRules::GetId(*glove, true, false), "002001003***");
  EXPECT_EQ(FuseRules::GetId(*glove), "002***003***");

  // The main piece, the candidate, whether it may join.
  const auto joker = std::make_shared<Joker>();
  joker->slot = Ring;
  joker->rarity = Epic;
  const std::tuple<GearPtr, GearPtr, bool> cases[] = {
      {Make(Ring, Epic, 0, 1, 1), Make(Ring, Epic, 3), true},
      {Make(Ring, Epic, 0, 1, 1), Make(Ring, Epic, 3, 1, 2), false},
      {Make(Ring, Epic, 0, 1, 1), Make(Boot, Epic, 0), false},
      {Make(Ring, Epic, 0, 1, 1), joker, true},
      {Make(Ring, Epic, 0, 1, 2), joker, false},
      {Make(Ring, Epic, 0, 1, 2), Make(Ring, Epic, 0, 1, 2), true},
      {Make(Ring, Epic, 0, 1, 2), Make(Ring, Epic, 1, 1, 2), false},
      {Make(Ring, Legendary, 0, 1, 3), Make(Ring, Legendary, 0, 1, 1), true},
  };
  for (size_t i = 0; i < std::size(cases); i++) {
    const auto& [main, candidate, fits] = cases[i];
    EXPECT_EQ(candidate->CanBeMergedTo(*main), fits) << "case " << i;
  }
}

TEST_F(FuseRulesTest, AGroupCountsThePieceItself) {
  const GearList gears{Make(Weapon), Make(Weapon), Make(Weapon), Make(Weapon, Common, 1)};
  const FuseRules::Groups groups = FuseRules::GetFuseableItemDict(gears);
  EXPECT_TRUE(FuseRules::CheckMerge(*gears[0], groups, 3));
  EXPECT_FALSE(FuseRules::CheckMerge(*gears[3], groups, 3));
}

TEST_F(FuseRulesTest, BetterPiecesComeFirst) {
  const GearPtr worn = Make(Boot);
  worn->equipped = true;
  const GearPtr twin = Make(Ring, Rare), later = Make(Ring, Rare);
  const GearPtr enchanted = Make(Ring, Common, 4), high = Make(Weapon, Rare, 0, 5), weapon = Make(Weapon, Rare);
  const GearList sorted = FuseRules::SortGear({twin, weapon, later, high, enchanted, worn});
  const GearPtr expected[] = {worn, enchanted, high, weapon, later, twin};
  for (int i = 0; i < 6; i++) EXPECT_EQ(sorted[i], expected[i]) << i;
}

TEST_F(FuseRulesTest, APieceThatHasNoPlaceInAListComesLast) {
  const GearPtr first = Make(Ring), last = Make(Boot);
  for (const auto& [index, place] : {std::pair(0, 0), {1, 1}, {2, 2}, {-1, 2}, {9, 2}}) {
    GearList list{first, last};
    const GearPtr gear = Make(Weapon);
    FuseRules::ListInsertOrAdd(index, gear, list);
    EXPECT_EQ(list.IndexOf(gear), place) << index;
  }
}
