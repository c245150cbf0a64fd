#pragma once
#include <memory>

#include "engine/core/List.h"
#include "engine/ui/Text.h"
#include "menu/talents/TalentButton.h"
#include "menu/talents/TalentWays.h"

// A floor of the talents' tower: what a level of the account opens. Floors are used again for others as the tower
// scrolls.
class TalentGroup final : public engine::Component {
 public:
  using Needs = engine::Rect;
  int id = 0;  // index of the floor in the record

  engine::List<engine::Ref<TalentButton>> talents;  // in the order of the record, the great one last
  engine::Ref<TalentWays> ways;
  engine::Ref<engine::Image> wall, ledge, plate;
  engine::Ref<engine::Text> levelText;
  engine::Ref<engine::SceneObject> lock, fires, news;  // of its level; the torches' flames; a flash as light enters
  engine::Ref<engine::Timelines> toGo;                 // below the great one: how many are still to be bought before it
  engine::Ref<engine::Text> toGoText;
  engine::Ref<engine::SceneObject> goal;  // above the island: what its last talent gives
  engine::Ref<engine::Text> goalText;
  // How a floor looks that the player's level has reached, and how the others do.
  struct Look {
    engine::Color wall, ledge;
    engine::AssetRef plate;
    RECORD(Look, wall, ledge, plate)
  };
  Look reached, closed;
  float height = 990, heightWithMajor = 1424;  // units
  float ledgeLow = 0, ledgeHigh = 0;           // lower and upper end of its ledge

  float HeightOf(const TalentGroupData& group) const { return group.HasMajorNode() ? heightWithMajor : height; }
  // A floor that the player's level has reached since his last visit stays dark until `Light`.
  void InitializeTalents(int newId, bool isLitNow);
  void UpdateTalents();
  bool IsLit() const { return isLit; }
  void Light();
  static void ShowEffect(engine::Text& text, const TalentData& great);  // in words
  // Light runs from a talent that was just bought to those that it opens, on the next floor too.
  void ShowPurchase(int talent, TalentGroup* next);

  engine::Event<int> OnTalentPressed;

  void Awake() override;
  RECORD(TalentGroup, talents, ways, wall, ledge, plate, levelText, lock, fires, news, toGo, toGoText, goal, goalText,
         reached, closed, height, heightWithMajor, ledgeLow, ledgeHigh)

 private:
  const Look& CurrentLook() const { return isLit ? reached : closed; }
  const TalentGroupData& Data() const;
  TalentState StateOf(int talent) const;
  void Refresh(int talent);
  bool IsLast(int talent) const;  // whether this talent leads to the next floor
  void ShowWays();
  void ShowToGo();
  void Enter();

  engine::Vec2 PlaceOf(int talent) const;
  TalentWays::Way WayIn(int talent) const;
  TalentWays::Way WayOut(int talent) const;
  TalentWays::Way WayUp(int talent) const;  // without the talents beside this one
  TalentWays::Way Between(int from, int to) const;
  bool isLit = false;
};
