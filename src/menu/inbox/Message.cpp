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

// Once the publisher has noted it, it can't be had again: so it is given and written whatever becomes of the screens.
engine::Task<bool> Claim(Message message) {
  const RewardData rewards = message.GetRewardItems();
  if (!co_await orvell::OrvellFramework::ClaimMessageReward(message.MessageData)) co_return false;
  ConvertedPlayerData::CollectRewards(ContextCategory::Mail, rewards.GetItemsToGain(), true);
  SaveLoadManager::playerData()->SetDirty();
  engine::Guarded("a message's reward", &SaveLoadManager::SaveAllDirty);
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

bool Message::IsDeleted() const { return Preferences::Has(DeletedKey()); }
void Message::Delete() const { Preferences::SetInt(DeletedKey(), 1); }
void Message::Restore() const { Preferences::Delete(DeletedKey()); }
