#pragma once
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/ScrollView.h"
#include "player/items/Item.h"

// What was won, as tiles in a grid that scrolls where it is too long. They land one by one, in any order: one that
// comes in front of others pushes them on. `kit/won-tiles`.
class RewardTiles final : public engine::Component {
 public:
  engine::Ref<engine::ScrollView> scrollRect;
  engine::AssetRef tile = "kit/won";  // has a RewardTile, and the timelines "come" and "slam"
  float largest = 260, gap = 24;      // units: the width of a tile, and what lies between two
  int columns = 5, rows = 4;          // that are seen at most
  engine::Vec2 room{1030, 850};       // units that all tiles in sight may take

  void Init(const ItemList& items);  // none is seen yet
  int InTurn() const;                // so many land one by one; the others wait below what is seen
  void Land(int index);
  void Present();  // the first one, which is great: it stands large in the middle
  void Settle();   // then it goes to its place
  void Finish();   // all are there, at their places, and can be touched
  // Each flies to where it is kept, but those of `staying`. Of the gear only what is in view does.
  void Flow(const std::vector<ItemType>& staying = {});

  static ItemRarity RarityOf(const Item& item);  // what is no gear and no hero is common

  void Update() override;  // who was pushed glides on
  RECORD(RewardTiles, scrollRect, tile, largest, gap, columns, rows, room)

 private:
  engine::SceneObject& Tile(int index) const;
  int RowCount() const;
  engine::Vec2 PlaceOf(int index) const;
  void Glide(float part);
  void Appear(int index, const char* whenGreat);

  bool isPresenting = false;
  int count = 0, across = 1;
  engine::Vec2 cell{0};
};
