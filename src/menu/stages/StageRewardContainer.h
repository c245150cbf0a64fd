#pragma once
#include "engine/core/Task.h"
#include "engine/ui/Figure.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"

// A stop on the road of rewards: the boss who has to fall for it.
class StageRewardContainer final : public engine::Component {
 public:
  engine::Ref<engine::Group> cg;
  engine::Ref<engine::Figure> boss;
  engine::Ref<engine::Text> text;
  engine::Ref<engine::SceneObject> check;

  void UpdateVisuals(int rewardId);  // shows nothing where the road has no reward
  void ActivateCheck() { check->SetActive(true); }
  RECORD(StageRewardContainer, cg, boss, text, check)

 private:
  engine::Task<> ShowBoss(int rewardId);
  engine::Task<> loading;
};
