#include "menu/quests/QuestList.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "menu/shell/GoNow.h"
#include "player/progress/AdData.h"
#include "player/progress/QuestData.h"
#include "ui/CustomPopup.h"

COMPONENT(QuestList);

namespace {

constexpr float kStamp = 0.62f;  // seconds until a row is claimed to the eye

QuestState StateOf(const QuestData& quest, bool isLocked) {
  if (quest.IsRewardCollected()) return QuestState::Claimed;
  if (quest.IsCompleted()) return QuestState::Ready;
  return isLocked ? QuestState::Locked : QuestState::Progress;
}

}  // namespace

void QuestList::Show(std::vector<ListedQuest> shown) {
  const std::vector<ListedQuest> before = std::exchange(quests, std::move(shown));  // kept: a row knows its quest by it
  Refresh();
  Get<engine::RecyclingList>()->SetPosition(0);
}

void QuestList::Show(const engine::List<std::shared_ptr<QuestData>>& shown, ContextCategory context) {
  std::vector<ListedQuest> all;
  for (const auto& quest : shown) {
    if (quest->IsCompleted() || GoNow::Knows(quest->GetCustomEventType())) all.push_back(InSteps(quest, context));
  }
  Show(std::move(all));
}

ListedQuest QuestList::InSteps(const std::shared_ptr<QuestData>& quest, ContextCategory context) {
  const CustomEventType kind = quest->GetCustomEventType();
  const bool isAdvert = kind == CustomEventType::WatchXRewarded;
  const auto look = [quest, kind, isAdvert] {
    const std::string lock = GoNow::WhatOpens(kind);
    return QuestLook{.kind = kind,
                     .title = [quest] { return quest->GetTitle(); },
                     .progress = quest->GetProgress(),
                     .target = quest->GetCurrentTarget(),
                     .rewards = quest->GetRewardsToShow(),
                     .state = StateOf(*quest, !lock.empty()),
                     .isAdvert = isAdvert,
                     .lock = lock};
  };
  const auto go = [this, kind, isAdvert] {
    if (!isAdvert) return GoNow::To(kind, {Object().GetInParents<CustomPopup>()});
    Saved<AdData>().GetRewardedAdData(RewardedType::AdQuest).TryShowAd(this, [this] { Refresh(); });
  };
  return {look, [quest, context] { return quest->CollectReward(context); }, go};
}

void QuestList::Refresh() {
  rows.clear();
  for (const ListedQuest& each : quests) rows.push_back({&each, each.look()});
  std::ranges::stable_sort(rows, {}, [](const Row& row) { return row.look.state; });
  Get<engine::RecyclingList>()->Fill<QuestMenuItem>(
      "popups/quest-row", static_cast<int>(rows.size()), [this](QuestMenuItem& item, int row) { Fill(item, row); },
      [this](int row) { return rows[static_cast<size_t>(row)].quest; });
}

void QuestList::Fill(QuestMenuItem& item, int row) {
  item.Show(rows[static_cast<size_t>(row)].look, rows[static_cast<size_t>(row)].quest);
  item.claimButton->clicked.Add(this, [this, row] { Claim(row); });
  item.goToButton->clicked.Add(this, [this, row] { Go(row); });
  item.adButton->clicked.Add(this, [this, row] { Go(row); });
}

void QuestList::Claim(int row) {
  const ItemList given = rows[static_cast<size_t>(row)].quest->claim();
  if (!given) return;
  Get<engine::RecyclingList>()->ViewOf(row)->Need<QuestMenuItem>()->Claim(given);
  rows[static_cast<size_t>(row)].look = rows[static_cast<size_t>(row)].quest->look();  // it may be scrolled meanwhile
  if (!thumb) claimed.clear();
  claimed.insert(row);
  thumb = ThumbRests::AfterTaps();
  settling = Settle();
  onClaimed();
}

engine::Task<> QuestList::Settle() {
  co_await engine::WaitSecondsUnscaled(kStamp);
  Refresh();
}

void QuestList::Go(int row) {
  if (!thumb || !claimed.contains(row)) rows[static_cast<size_t>(row)].quest->go();
}

void QuestList::Update() {
  if (thumb && (*thumb)()) thumb.reset();
}
