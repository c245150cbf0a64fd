#include "menu/inbox/PlayerCommPopup.h"

#include <algorithm>
#include <utility>

#include "base/texts/LanguageManager.h"
#include "menu/inbox/MessageViewHandler.h"
#include "menu/inbox/PlayerCommService.h"

COMPONENT(PlayerCommPopup);

void PlayerCommPopup::Awake() {
  LanguageManager::OnLanguageChange->Add(this, [this] {
    if (service) list->Reload(true);
  });
}

void PlayerCommPopup::Appear(PlayerCommService* owner) {
  if (service != owner) owner->OnAnyMessageStatusUpdated.Add(this, &PlayerCommPopup::ShowArrivals);
  service = owner;
  messages.clear();
  Open();
  list->SetSource(this);
  RefreshUI();
}

// Until the mailbox closes each letter keeps its place: who comes back from one finds the next where it was. What
// arrives meanwhile stands above them.
void PlayerCommPopup::RefreshUI() {
  if (!service) return;  // the mailbox was never opened: it shows nothing
  const auto placeOf = [shown = std::exchange(messages, service->GetMessages())](const Message& message) {
    const auto found = std::ranges::find(shown, message.MessageData, &Message::MessageData);
    return found == shown.end() ? -1 : found - shown.begin();
  };
  std::ranges::stable_sort(messages, {}, placeOf);
  noMessage->SetActive(messages.empty());
  list->Object().SetActive(!messages.empty());
  list->Reload(true);
}

// What a letter's row shows waits until the letter is closed: no row changes below a finger.
void PlayerCommPopup::ShowArrivals() {
  if (service->GetMessages().size() != messages.size()) RefreshUI();
}

engine::SceneObject* PlayerCommPopup::GetCellView(engine::RecyclingList& from, int dataIndex, int) {
  engine::SceneObject* row = from.TakeCell("popups/inbox-row");
  row->Need<MessageViewHandler>()->Init(messages[static_cast<size_t>(dataIndex)], service);
  return row;
}
