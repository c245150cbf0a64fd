#include "menu/pass/BattlePassReward.h"

#include "engine/ui/Timelines.h"

COMPONENT(BattlePassReward);

void BattlePassReward::Initialize(const ItemPtr& item, const char* state) {
  reward->Show(item, false);
  moving.Complete();  // the row may have shown another tier
  Need<engine::Timelines>()->Play(state).Complete();
}

void BattlePassReward::PlayAnimation(const char* movement) { moving = Need<engine::Timelines>()->Play(movement); }
