#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "engine/data/Record.h"
#include "engine/ui/ScrollView.h"
#include "player/items/Item.h"

// A row in which things land one after the other: rewards, or the skills of a stage. Up to six become as small as the
// screen wants; of more than that half a tile is seen, and the row follows them as they land. `kit/prizes`.
class RewardPanelHandler final : public engine::Component {
 public:
  engine::Ref<engine::ScrollView> scrollRect;
  engine::AssetRef tile = "kit/prize";  // has a RewardTile

  void Init(const ItemList& items);  // hidden until it appears
  engine::Task<> AppearAsync();      // to the last landing; without items nothing is shown
  void Flow();                       // each reward flies to where it is kept
  RECORD(RewardPanelHandler, scrollRect, tile)

 private:
  void Fit();
  engine::SceneObject& Tiles() const { return scrollRect->content->Object(); }
  engine::Tween ScrollTo(float place, float seconds);

  int count = 0;
};
