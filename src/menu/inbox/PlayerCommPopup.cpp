#include "menu/inbox/PlayerCommPopup.h"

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
  Open();
  list->SetSource(this);
  RefreshUI();
}

void PlayerCommPopup::RefreshUI() {
  if (!service) return;  // the mailbox was never opened: it shows nothing
  messages = service->GetMessages();
  noMessage->SetActive(messages.empty());
  list->Object().SetActive(!messages.empty());
  list->Reload(true);
}

// The order waits until a letter is closed: no row changes its place below a finger.
void PlayerCommPopup::ShowArrivals() {
  if (service->GetMessages().size() != messages.size()) RefreshUI();
}

engine::SceneObject* PlayerCommPopup::GetCellView(engine::RecyclingList& from, int dataIndex, int) {
  engine::SceneObject* row = from.TakeCell("popups/inbox-row");
  row->Need<MessageViewHandler>()->Init(messages[static_cast<size_t>(dataIndex)], service);
  return row;
}
