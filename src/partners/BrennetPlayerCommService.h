#pragma once
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "partners/brennet/PlayerComm.h"

namespace orvell {

// The publisher's messages to the player. What goes wrong is told in the log only.
class BrennetPlayerCommService : public std::enable_shared_from_this<BrennetPlayerCommService> {
 public:
  using Message = std::shared_ptr<const brennet::PlayerComm::Message>;

  engine::Task<> Init();  // ends when the player is logged in
  void Dispose();
  bool IsReady() const { return playerComm != nullptr; }

  engine::Task<> FetchFeeds();  // loads the list of feeds
  engine::Task<> Sync();        // their messages and those to this player
  std::vector<std::string> GetFeedNames() const;
  std::optional<brennet::Feed> GetFeed(const std::string& feedName) const;  // nothing when the feed doesn't exist
  std::vector<Message> GetFeedMessages(const std::string& feedName) const;
  std::vector<Message> GetDirectMessages() const { return GetFeedMessages(""); }
  bool HasNewMessage() const;  // whether there is an unread message

  // True when the publisher has noted it.
  engine::Task<bool> MarkMessageAsRead(Message message);
  engine::Task<bool> ClaimMessageReward(Message message);
  bool HasRefusedReward(const Message& message) const { return refused.contains(message->Id); }  // refused for good
  engine::Task<bool> ReportViewEvent(Message message);

  static bool HasContainsSurvey(const Message& message) { return !message->Surveys.empty(); }
  engine::Task<bool> ShowSurvey(Message message);  // until it is closed; true when its reward can be claimed then

 private:
  using Operation = engine::Task<brennet::PlayerComm::Failure> (brennet::PlayerComm::*)(Message);
  engine::Task<bool> Tell(Operation operation, Message message, std::string success, std::string failure);

  std::shared_ptr<brennet::PlayerComm> playerComm;
  std::set<std::string> refused;  // ids of messages whose reward could not be had at the last claim
};

}  // namespace orvell
