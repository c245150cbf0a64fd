#include "menu/quests/QuestWeeks.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Time.h"
#include "menu/quests/NewbieQuestData.h"
#include "menu/quests/WeeklyQuestsData.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/Arrivals.h"
#include "player/rewards/Chests.h"
#include "ui/Popups.h"

COMPONENT(QuestWeeks);

namespace {

// What the player has left in his first week. Its points have opened their chests, and are worth nothing any more.
engine::Task<> GiveWhatIsLeft() {
  auto* popup = Popups::Get<RewardsPopup>("popups/rewards");
  ItemList left = Saved<NewbieQuestData>().ClaimAllRewards();
  left.RemoveWhere([](const ItemPtr& each) { return each->type == ItemType::EventProgressXp; });
  engine::Text& reason = *popup->Object().FindDescendant("reason")->Need<engine::Text>();
  reason.SetKey("ui_newbie_left");
  popup->Open(Chests::WhatToShow(left));
  co_await popup->Closed();
  reason.SetKey("");
}
ARRIVAL(FirstWeekEnds, [] { return Saved<NewbieQuestData>().IsToClose() && Arrivals::MayOpen(); }, &GiveWhatIsLeft);

}  // namespace

void QuestWeeks::Update() {
  if (!second.HasPassed()) return;
  Saved<WeeklyQuestsData>().TryInitialize();
  Saved<NewbieQuestData>().Initialize();
}
