#pragma once
#include "engine/content/Action.h"
#include "engine/ui/Timelines.h"
#include "ui/KitBar.h"

// The chest of a boss: taken, waiting or still to be earned.
class BossChest final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> lid, open, taken, waiting, news, claim;
  engine::Ref<engine::Text> text;  // the wave, or how many are missing

  void Show(bool isTaken, bool isWaiting);  // only the next one that can be taken waits: the others follow it
  RECORD(BossChest, lid, open, taken, waiting, news, claim, text)
};

// How far the player got on a stage, with the chests of its three bosses. They are the door to the road of rewards:
// while one waits on another stage, that stage's chests are shown with its number.
class BossChests final : public engine::Component {
 public:
  engine::Ref<KitBar> waves;
  engine::List<engine::Ref<BossChest>> chests;

  void Show(int stage);
  void Open();
  RECORD(BossChests, waves, chests)
  ACTIONS(BossChests, Open)
};
