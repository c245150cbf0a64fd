#include "menu/inbox/PlayerCommService.h"

#include <algorithm>
#include <tuple>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Services.h"
#include "menu/inbox/MessagePopup.h"
#include "menu/inbox/PlayerCommPopup.h"
#include "partners/BrennetPlayerCommService.h"
#include "ui/Popups.h"

using engine::Task;
using orvell::BrennetPlayerCommService;

COMPONENT(PlayerCommService);

namespace {

constexpr float kLimit = 5;  // seconds

BrennetPlayerCommService* Publisher() { return engine::Services::Find<BrennetPlayerCommService>(); }
bool IsReady() { return Publisher() && Publisher()->IsReady(); }

}  // namespace

void PlayerCommService::Start() {
  OnAnyMessageStatusUpdated.Add(this, &PlayerCommService::ShowDot);
  UpdateMessages();
  CheckMessages();
}

Task<> PlayerCommService::CheckMessages() {
  co_await engine::WaitUntil(
      [end = engine::Time::UnscaledNow() + kLimit] { return IsReady() || engine::Time::UnscaledNow() >= end; });
  if (!IsReady()) co_return engine::Log::Info("PlayerComm is not ready yet! Aborting...");
  co_await Publisher()->FetchFeeds();
  co_await Publisher()->Sync();
  UpdateMessages();
}

void PlayerCommService::UpdateMessages() {
  Messages.clear();
  if (IsReady()) {
    std::vector<std::string> feeds = Publisher()->GetFeedNames();
    feeds.emplace_back();  // those to this player come last
    for (const std::string& feed : feeds) {
      for (const Message::Data& each : Publisher()->GetFeedMessages(feed)) Messages.emplace_back(each);
    }
  }
  OnAnyMessageStatusUpdated.RaiseSafely("PlayerCommService");
}

std::vector<Message> PlayerCommService::GetMessages() const {
  std::vector<Message> sorted;
  std::ranges::copy_if(Messages, std::back_inserter(sorted), [](const Message& each) { return !each.IsDeleted(); });
  std::ranges::stable_sort(sorted, {}, [](const Message& each) {
    return std::tuple(each.IsRead(), !each.IsWaiting(), -each.GetDeliveryTime().ticks);
  });
  return sorted;
}

bool PlayerCommService::HasNewMessage() const {
  return (IsReady() && Publisher()->HasNewMessage()) || std::ranges::any_of(GetMessages(), &Message::IsWaiting);
}

void PlayerCommService::ShowDot() { dot->SetActive(HasNewMessage()); }

engine::AssetRef PlayerCommService::IconOf(const Message& message) const {
  if (message.IsRead()) return messageOpenIcon;
  const engine::AssetRef* icon = icons.Find(message.GetIconId());
  return icon ? *icon : icons.Get("default");
}

void PlayerCommService::ShowPopup() { Popups::Get<PlayerCommPopup>("popups/inbox")->Appear(this); }

void PlayerCommService::ShowMessagePopup(const Message& message) {
  MarkMessageAsRead(message.MessageData);
  if (IsReady()) Publisher()->ReportViewEvent(message.MessageData);
  Popups::Get<MessagePopup>("popups/mail")->Appear(this, message);
}

Task<bool> PlayerCommService::MarkMessageAsRead(Message::Data message) {
  const bool isMarked = IsReady() && co_await Publisher()->MarkMessageAsRead(message);
  OnAnyMessageStatusUpdated.RaiseSafely("PlayerCommService");
  co_return isMarked;
}

void PlayerCommService::DeleteMessage(const Message& message) {
  message.Delete();
  OnAnyMessageStatusUpdated.RaiseSafely("PlayerCommService");
}
