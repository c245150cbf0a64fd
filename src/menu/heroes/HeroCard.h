#pragma once
#include "engine/content/Action.h"
#include "menu/heroes/HeroStars.h"
#include "menu/heroes/ShardBar.h"

// A hero as a card: how far he is, and what he waits for. A tap on one of the roster shows him in the hall.
class HeroCard final : public engine::Component {
 public:
  engine::Ref<engine::Image> background, portrait;
  engine::Ref<engine::Text> level;
  engine::Ref<HeroStars> stars;
  engine::Ref<engine::SceneObject> foot;  // lies behind his stars
  engine::Ref<ShardBar> shards;
  engine::Ref<engine::SceneObject> lock;
  engine::Ref<engine::SceneObject> selected, inUse;  // marks: he is shown in the hall; he is the one who plays
  engine::Ref<engine::SceneObject> ready;            // a mark: he can reach a level or a star

  void Initialize(HeroType ofType) { type = ofType; }
  HeroType GetHeroType() const { return type; }
  void UpdateVisuals(bool inPopup = false);  // in a popup: his picture alone
  bool IsSelected() const;
  bool IsInUse() const;
  void OnClick();
  RECORD(HeroCard, background, portrait, level, stars, foot, shards, lock, selected, inUse, ready)
  ACTIONS(HeroCard, OnClick)

 private:
  HeroType type = HeroType::Dived;
};
