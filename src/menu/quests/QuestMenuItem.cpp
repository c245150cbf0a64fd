#include "menu/quests/QuestMenuItem.h"

#include <algorithm>

#include "base/sounds/SfxManager.h"
#include "player/progress/QuestData.h"

COMPONENT(QuestMenuItem);

namespace {

bool ArePoints(const ItemPtr& item) { return item->type == ItemType::EventProgressXp; }

const char* MovementTo(const QuestLook& look, bool wasInProgress) {
  switch (look.state) {
    case QuestState::Ready:
      return wasInProgress ? "finish" : "ready";
    case QuestState::Locked:
      return "locked";
    case QuestState::Claimed:
      return "claimed";
    default:
      return look.isAdvert ? "advert" : "progress";
  }
}

}  // namespace

void QuestMenuItem::Show(const QuestLook& look, const void* quest) {
  const bool wasInProgress = shown == quest && state == QuestState::Progress;
  shown = quest;
  state = look.state;
  descriptionText->Write(look.title);
  picture->SetPicture(PictureOf(look));
  lockText->SetText(look.lock);
  ShowRewards(look.rewards);
  ShowProgress(look);
  Need<engine::Timelines>()->Play(MovementTo(look, wasInProgress));
}

engine::AssetRef QuestMenuItem::PictureOf(const QuestLook& look) const {
  const auto* daily = std::get_if<QuestType>(&look.kind);
  return daily ? dailyPictures.Get(*daily, {}) : pictures.Get(std::get<CustomEventType>(look.kind), {});
}

void QuestMenuItem::ShowRewards(const ItemList& rewards) {
  const auto prize = std::ranges::find_if_not(rewards, &ArePoints), flag = std::ranges::find_if(rewards, &ArePoints);
  rewardItem->Object().SetActive(prize != rewards.end());
  if (prize != rewards.end()) rewardItem->Show(*prize, false);
  points->SetActive(flag != rewards.end());
  if (flag != rewards.end()) pointsText->SetText("+" + std::to_string((*flag)->GetAmount()));
}

// A rarity is no amount: "1/3" would say nothing about it. The talents' floors count from 0, and are called 1, 2, 3.
void QuestMenuItem::ShowProgress(const QuestLook& look) {
  const int done = std::min(look.progress, look.target);
  bar->Show(done, look.target);
  const auto is = [&look](CustomEventType kind) { return look.kind == decltype(look.kind)(kind); };
  if (is(CustomEventType::EarnXTierItem)) return bar->text->SetText("");
  const int first = is(CustomEventType::ReachPermanentUpgradeX), target = look.target + first;
  bar->text->Show("ui_x/y", QuestData::CountText(done + first, target), QuestData::CountText(target, target));
}

void QuestMenuItem::Claim(const ItemList& given) {
  state = QuestState::Claimed;
  SfxManager::Play2D(SoundEvent::ui_meta_quest_claim);
  for (const ItemPtr& each : given) each->Flow(ArePoints(each) ? points.Get() : &rewardItem->Object());
  Need<engine::Timelines>()->Play("claim");
}
