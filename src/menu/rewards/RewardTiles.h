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
  int columns = 5, rows = 4;          // the most that are in sight
  engine::Vec2 room{1030, 850};       // units that all tiles in sight may take

  void Init(const ItemList& items);  // all tiles are hidden at first
  int InTurn() const;                // how many tiles land one by one; the others wait below
  void Land(int index);
  void Present();  // shows the first tile, a great one, large in the middle
  void Settle();   // the great one goes to its place
  void Finish();   // all are there, at their places, and can be touched
  // Lets the rewards fly to their counters, except for types in `staying`. Gear only flies if it is in view.
  void Flow(const std::vector<ItemType>& staying = {});

  static ItemRarity RarityOf(const Item& item);  // only gear and heroes have one; all else is common

  void Update() override;  // moves pushed tiles on to their new places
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
