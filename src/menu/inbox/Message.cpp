#include "menu/inbox/Message.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/data/Preferences.h"
#include "engine/data/Text.h"
#include "engine/data/ToJson.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"

using engine::Preferences;

namespace {

bool Save() {
  Saved<ConvertedPlayerData>().SetDirty();
  return engine::Guarded("a message's reward", &SaveLoadManager::SaveAllDirty);
}

// Once for each time that it was asked for, and written together with the note of that.
void Give(const std::string& id, const RewardData& rewards) {
  if (!Saved<ConvertedPlayerData>().askedRewards.Remove(id)) return;
  ConvertedPlayerData::CollectRewards(ContextCategory::Mail, rewards.GetItemsToGain(), true);
  Save();
}

// Once the publisher has noted it, it can't be had again: so it is given whatever becomes of the screens, and by
// GiveIfClaimed when the program has ended before the answer.
engine::Task<bool> Claim(Message message) {
  const std::string id = message.MessageData->Id;
  const RewardData rewards = message.GetRewardItems();
  auto& asked = Saved<ConvertedPlayerData>().askedRewards;
  if (!asked.Contains(id)) asked.Add(id);
  if (!Save()) co_return false;  // on a full disk it stays with the publisher, where it is safe
  if (!co_await orvell::OrvellFramework::ClaimMessageReward(message.MessageData)) co_return false;
  Give(id, rewards);
  co_return true;
}

}  // namespace

std::string Message::GetText(const std::string& name) const {
  const auto& texts = MessageData->Texts;
  const auto found =
      std::ranges::find_if(texts, [&name](const auto& each) { return engine::ToLower(each.Name) == name; });
  return found == texts.end() ? "" : found->Value;
}

std::string Message::GetProperty(const std::string& name, const std::string& fallback) const {
  const std::string* value = MessageData->Properties ? MessageData->Properties.Find(name) : nullptr;
  return value ? *value : fallback;
}

std::optional<engine::DateTime> Message::GetExpirationTime() const {
  return MessageData->Schedule ? std::optional(MessageData->Schedule->EndTime) : std::nullopt;
}

bool Message::IsRewardClaimed() const {
  return std::ranges::any_of(MessageData->Rewards, [](const auto& each) { return each.IsClaimed; });
}

RemoteRewardData Message::GetCustomRewardData() const {
  try {
    return engine::FromJsonText<RemoteRewardData>(GetText("rewards"));
  } catch (const engine::Error& e) {
    engine::Log::Error("PlayerCommService custom reward exception: {}", e.what());
    return {};
  }
}

RewardData Message::GetRewardItems() const {
  return GetCustomRewardData().GetRewardData(Saved<StageProgressData>().GetLastUnlockedStageIndex(), false);
}

engine::Task<bool> Message::ClaimReward() const { return Claim(*this); }
void Message::GiveIfClaimed() const {
  if (IsRewardClaimed()) Give(MessageData->Id, GetRewardItems());
}

bool Message::IsDeleted() const { return Preferences::Has(DeletedKey()); }
void Message::Delete() const { Preferences::SetInt(DeletedKey(), 1); }
void Message::Restore() const { Preferences::Delete(DeletedKey()); }
