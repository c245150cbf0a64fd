#include "partners/BrennetPlayerCommService.h"

#include <algorithm>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellLog.h"
#include "engine/core/Services.h"
#include "partners/BrennetSessionService.h"
#include "partners/brennet/Browser.h"

using namespace engine;
using brennet::PlayerComm;

namespace orvell {

namespace {

constexpr const char* kTag = "BrennetPlayerComm";

void Log(const std::string& message) { OrvellLog::Log(kTag, message); }

}  // namespace

Task<> BrennetPlayerCommService::Init() {
  const auto session = co_await Services::Find<BrennetSessionService>()->WhenReady();
  if (!IsReady()) playerComm = std::make_shared<PlayerComm>(session);
}

void BrennetPlayerCommService::Dispose() {
  if (playerComm) playerComm->Dispose();
  playerComm = nullptr;
}

// Without an answer the names stay as they were.
Task<> BrennetPlayerCommService::FetchFeeds() {
  if (!IsReady()) co_return;
  Log("Message feed list fetch from Brennet started");
  try {
    playerComm->FeedNames = co_await playerComm->FetchAvailableFeeds();
    Log("Message feed list fetch is successful");
  } catch (const std::exception&) {
    OrvellLog::LogW(kTag, "Could not retrieve feed list");
  }
  Log("Message feed list fetch from Brennet ended");
}

Task<> BrennetPlayerCommService::Sync() {
  if (!IsReady()) co_return;
  Log("Message sync from Brennet started");
  if (const auto failure = co_await playerComm->Sync()) {
    OrvellLog::LogW(kTag, "Message issue " + EnumName(*failure));
  }
  Log("Message sync from Brennet ended");
}

std::vector<std::string> BrennetPlayerCommService::GetFeedNames() const {
  return IsReady() ? playerComm->FeedNames : std::vector<std::string>();
}

std::optional<brennet::Feed> BrennetPlayerCommService::GetFeed(const std::string& feedName) const {
  const std::vector<std::string> names = GetFeedNames();
  if (std::find(names.begin(), names.end(), feedName) == names.end()) return {};
  return brennet::Feed{feedName, GetFeedMessages(feedName)};
}

std::vector<BrennetPlayerCommService::Message> BrennetPlayerCommService::GetFeedMessages(
    const std::string& feedName) const {
  return IsReady() ? playerComm->GetMessages(feedName) : std::vector<Message>();
}

bool BrennetPlayerCommService::HasNewMessage() const {
  const auto hasNew = [this](const std::string& feedName) {
    const std::vector<Message> messages = GetFeedMessages(feedName);
    return std::any_of(messages.begin(), messages.end(), [](const Message& each) { return !each->IsMessageRead; });
  };
  const std::vector<std::string> names = GetFeedNames();
  return hasNew("") || std::any_of(names.begin(), names.end(), hasNew);
}

Task<bool> BrennetPlayerCommService::Tell(Operation operation, Message message, std::string success,
                                          std::string failure) {
  if (!IsReady()) co_return false;
  const bool hasFailed = (co_await ((*playerComm).*operation)(message)).has_value();
  hasFailed ? OrvellLog::LogW(kTag, failure) : Log(success);
  co_return !hasFailed;
}

Task<bool> BrennetPlayerCommService::MarkMessageAsRead(Message message) {
  return Tell(&PlayerComm::MarkMessageAsRead, message, "Message marked as read successfully",
              "Message read status marking failed");
}
Task<bool> BrennetPlayerCommService::ClaimMessageReward(Message message) {
  if (!IsReady()) co_return false;
  const PlayerComm::Failure failure = co_await playerComm->ClaimMessageReward(message);
  refused.erase(message->Id);
  if (failure == PlayerComm::ErrorCode::ErrorInvalidParameters) refused.insert(message->Id);
  failure ? OrvellLog::LogW(kTag, "Message reward claim failed") : Log("Message reward claimed successfully");
  co_return !failure;
}
Task<bool> BrennetPlayerCommService::ReportViewEvent(Message message) {
  return Tell(&PlayerComm::ReportViewEvent, message, "Message view reported successfully",
              "Message view report failed");
}

Task<bool> BrennetPlayerCommService::ShowSurvey(Message message) {
  if (!IsReady() || !HasContainsSurvey(message)) {
    Log("This message doesn't contains any survey!");
    co_return false;
  }
  const Task<> page = brennet::Browser::Open(message->Surveys[0].Url);
  if (page.HasFailed()) {
    OrvellLog::LogW(kTag, "Trying to open survey with a faulty URL");
    co_return false;
  }
  Tell(&PlayerComm::ReportSurveyOpenedEvent, message, "Report survey success", "Report survey failure");
  co_await page;
  Log("Browser.Open: closed survey for message " + message->Name + ", sync to see if it was completed");
  co_await Sync();
  co_return !message->Rewards.empty() && message->Rewards[0].IsClaimable;
}

}  // namespace orvell

// ---- What game code asks

using orvell::BrennetPlayerCommService;
using orvell::OrvellFramework;

namespace {

BrennetPlayerCommService* Publisher() { return Services::Find<BrennetPlayerCommService>(); }

}  // namespace

bool OrvellFramework::IsPlayerCommReady() { return Publisher() && Publisher()->IsReady(); }
Task<> OrvellFramework::FetchFeeds() {
  if (Publisher()) co_await Publisher()->FetchFeeds();
}
Task<> OrvellFramework::SyncPlayerComm() {
  if (Publisher()) co_await Publisher()->Sync();
}
Task<> OrvellFramework::SyncFeeds() { return SyncPlayerComm(); }
std::vector<std::string> OrvellFramework::GetFeedNames() {
  return Publisher() ? Publisher()->GetFeedNames() : std::vector<std::string>();
}
std::optional<brennet::Feed> OrvellFramework::GetFeed(const std::string& feedName) {
  return Publisher() ? Publisher()->GetFeed(feedName) : std::nullopt;
}
std::vector<OrvellFramework::Message> OrvellFramework::GetFeedMessages(const std::string& feedName) {
  return Publisher() ? Publisher()->GetFeedMessages(feedName) : std::vector<Message>();
}
std::vector<OrvellFramework::Message> OrvellFramework::GetDirectMessages() {
  return Publisher() ? Publisher()->GetDirectMessages() : std::vector<Message>();
}
bool OrvellFramework::HasNewMessage() { return Publisher() && Publisher()->HasNewMessage(); }
Task<bool> OrvellFramework::MarkMessageAsRead(Message message) {
  co_return Publisher() && co_await Publisher()->MarkMessageAsRead(message);
}
Task<bool> OrvellFramework::ClaimMessageReward(Message message) {
  co_return Publisher() && co_await Publisher()->ClaimMessageReward(message);
}
Task<bool> OrvellFramework::ReportMessageViewEvent(Message message) {
  co_return Publisher() && co_await Publisher()->ReportViewEvent(message);
}
bool OrvellFramework::HasContainsSurvey(const Message& message) {
  return BrennetPlayerCommService::HasContainsSurvey(message);
}
Task<bool> OrvellFramework::ShowSurvey(Message message) {
  co_return Publisher() && co_await Publisher()->ShowSurvey(message);
}
