#include "menu/settings/DiscordPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/save/SavePrefix.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Guard.h"
#include "engine/core/Tweens.h"
#include "engine/data/Preferences.h"
#include "menu/settings/Links.h"
#include "menu/shell/GoNow.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/TrackingEventData.h"
#include "player/rewards/RemoteRewardData.h"
#include "ui/Popups.h"

using engine::Preferences;

COMPONENT(DiscordPopup);

namespace {

constexpr float kRewardAfter = 1;  // second: the player comes back from the browser

// The count of rewards is stored together with the reward, the note only after it.
bool HasJoined() {
  return Preferences::GetInt(SavePrefix::discordJoined, 0) == 1 ||
         Saved<TrackingEventData>().categoryDict.Has(ContextCategory::Discord);
}

RewardData Reward() {
  return orvell::ReadConfig<RemoteRewardData>(orvell::OrvellFramework::Settings().discordRewardJson)
      .GetRewardData(0, false);
}

QUEST_PLACE(
    Community, .kinds = {JoinDiscord}, .open = [] { Popups::Open("popups/community"); },
    .isThere = [] { return Links::IsThere(Links::Community()); });

}  // namespace

void DiscordPopup::Open() {
  InitializeVisuals();
  CustomPopup::Open();
}

void DiscordPopup::InitializeVisuals() {
  const bool hasJoined = HasJoined();
  buttonImage->SetPicture(hasJoined ? greenButton : blueButton);
  label->SetKey(hasJoined ? "ui_community_open" : "ui_community_join");
  const ItemList shown = Reward().itemsQuestionMark;
  uiRewardItem->Object().SetActive(!shown.IsEmpty());
  if (!shown.IsEmpty()) uiRewardItem->Show(shown[0], hasJoined);
}

void DiscordPopup::OpenDiscord() {
  if (!Links::OpenCommunity()) return;
  CustomEventTracker::GainProgress(CustomEventType::JoinDiscord, 1, true);
  if (!HasJoined()) engine::Tweens::Delay(this, kRewardAfter, &DiscordPopup::GiveRewards).Unscaled();
}

// The reward is given before that is noted: whatever happens in between, nothing is lost.
void DiscordPopup::GiveRewards() {
  if (HasJoined()) return;
  ConvertedPlayerData::CollectRewards(ContextCategory::Discord, Reward().items, true);
  Saved<ConvertedPlayerData>().SetDirty();
  SaveLoadManager::SaveAllDirty();
  Preferences::SetInt(SavePrefix::discordJoined, 1);
  engine::Guarded("saving who joined", Preferences::Save);
  if (uiRewardItem->Object().IsActive()) uiRewardItem->Flow();
  InitializeVisuals();
}
