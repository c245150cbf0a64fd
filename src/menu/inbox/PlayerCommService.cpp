#include "menu/inbox/PlayerCommService.h"

#include <algorithm>
#include <tuple>

#include "base/settings/OrvellFramework.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "menu/inbox/MessagePopup.h"
#include "menu/inbox/PlayerCommPopup.h"
#include "menu/shell/TopMenu.h"
#include "ui/Popups.h"

using engine::Task;
using orvell::OrvellFramework;

COMPONENT(PlayerCommService);

namespace {

constexpr float kLimit = 5;  // seconds

}  // namespace

void PlayerCommService::Start() {
  OnAnyMessageStatusUpdated.Add(this, &PlayerCommService::ShowDots);
  UpdateMessages();
  CheckMessages();
}

Task<> PlayerCommService::CheckMessages() {
  co_await engine::WaitUntil([end = engine::Time::UnscaledNow() + kLimit] {
    return OrvellFramework::IsPlayerCommReady() || engine::Time::UnscaledNow() >= end;
  });
  if (!OrvellFramework::IsPlayerCommReady()) co_return engine::Log::Info("PlayerComm is not ready yet! Aborting...");
  co_await OrvellFramework::FetchFeeds();
  co_await OrvellFramework::SyncFeeds();
  UpdateMessages();
  Message::GiveGranted(Messages);
}

// A letter that ends while the player is at home goes, and its dot with it.
void PlayerCommService::Update() {
  if (!second.HasPassed()) return;
  if (std::erase_if(Messages, &Message::IsOver) > 0) OnAnyMessageStatusUpdated.RaiseSafely("PlayerCommService");
  ShowDots();  // the mailbox may have opened
}

void PlayerCommService::UpdateMessages() {
  Messages.clear();
  for (const std::string& feed : OrvellFramework::GetFeedNames()) {
    for (const Message::Data& each : OrvellFramework::GetFeedMessages(feed)) Messages.emplace_back(each);
  }
  for (const Message::Data& each : OrvellFramework::GetDirectMessages()) Messages.emplace_back(each);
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
  return OrvellFramework::HasNewMessage() || std::ranges::any_of(GetMessages(), &Message::IsWaiting);
}

void PlayerCommService::ShowDots() {
  const bool isLit = LaterEntry::AreOpen() && HasNewMessage();
  for (const auto& dot : dots) dot->SetActive(isLit);
}

engine::AssetRef PlayerCommService::IconOf(const Message& message) const {
  if (message.IsRead()) return messageOpenIcon;
  const engine::AssetRef* icon = icons.Find(message.GetIconId());
  return icon ? *icon : icons.Get("default");
}

void PlayerCommService::ShowPopup() { Popups::Get<PlayerCommPopup>("popups/inbox")->Appear(this); }

void PlayerCommService::ShowMessagePopup(const Message& message) {
  MarkMessageAsRead(message.MessageData);
  OrvellFramework::ReportMessageViewEvent(message.MessageData);
  Popups::Get<MessagePopup>("popups/mail")->Appear(this, message);
}

Task<bool> PlayerCommService::MarkMessageAsRead(Message::Data message) {
  const bool isMarked = co_await OrvellFramework::MarkMessageAsRead(message);
  OnAnyMessageStatusUpdated.RaiseSafely("PlayerCommService");
  co_return isMarked;
}

void PlayerCommService::DeleteMessage(const Message& message) {
  message.Delete();
  OnAnyMessageStatusUpdated.RaiseSafely("PlayerCommService");
}
