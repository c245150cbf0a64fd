#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/Date.h"
#include "partners/brennet/PlayerComm.h"
#include "player/rewards/RemoteRewardData.h"
#include "player/rewards/RewardData.h"

// A message as the inbox shows it. What the player has done with it is asked each time: it may have changed meanwhile.
class Message {
 public:
  using Data = std::shared_ptr<const brennet::PlayerComm::Message>;
  explicit Message(Data data) : MessageData(std::move(data)) {}
  Data MessageData;

  std::string GetTitle() const { return GetWords("title"); }
  std::string GetContent() const { return GetWords("content"); }
  std::string GetIconId() const { return GetProperty("icon", "default"); }
  engine::DateTime GetDeliveryTime() const { return MessageData->CreationTime; }
  std::optional<engine::DateTime> GetExpirationTime() const;  // in UTC

  bool IsRead() const { return MessageData->IsMessageRead; }
  bool HasReward() const { return !MessageData->Rewards.empty(); }
  bool IsRewardClaimed() const;
  bool IsWaiting() const { return HasReward() && !IsRewardClaimed(); }   // whether its reward can still be claimed
  bool NeedsAdvert() const;                                              // an advert comes before the reward
  bool AutoDelete() const { return GetProperty("auto_delete") == "1"; }  // goes once there is nothing to do with it
  bool HasOpenSurvey() const;                                            // true: the survey comes before the reward
  bool IsOver() const { return MessageData->IsOver(); }                  // its reward can't be had any more
  std::string GetRewardsText() const { return GetText("rewards"); }      // a RemoteRewardData
  RewardData GetRewardItems() const;  // the same ones at each call; none when the text can't be read

  engine::Task<bool> ClaimReward() const;  // until the player has it; false: the publisher refuses
  // Gives rewards of claims whose answer came after the game had ended.
  static void GiveGranted(const std::vector<Message>& messages);

  // Deletes it on this device only.
  bool IsDeleted() const;
  void Delete() const;

 private:
  std::string GetText(const std::string& name) const;
  std::string GetWords(const std::string& name) const;  // cut to a length that can be laid out
  std::string GetProperty(const std::string& name, const std::string& fallback = "") const;
  std::string DeletedKey() const { return "v1Message_" + MessageData->Id + "_deleted"; }
};
