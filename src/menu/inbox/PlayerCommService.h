#pragma once
#include <vector>

#include "base/time/EverySecond.h"
#include "engine/content/Action.h"
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/Task.h"
#include "menu/inbox/Message.h"

// The player's mailbox: what the publisher has written to him, fetched whenever the menu begins.
class PlayerCommService final : public engine::Component {
 public:
  engine::Map<std::string, engine::AssetRef> icons = engine::Map<std::string, engine::AssetRef>::New();  // by id
  engine::AssetRef messageOpenIcon;                     // of messages that were read
  engine::List<engine::Ref<engine::SceneObject>> dots;  // badges on the way to the mailbox

  engine::Event<> OnAnyMessageStatusUpdated;
  std::vector<Message> GetMessages() const;  // without deleted ones: unread first, then those with a reward, new first
  bool HasNewMessage() const;                // an unread message, or one whose reward waits
  engine::AssetRef IconOf(const Message& message) const;

  void ShowPopup();
  void ShowMessagePopup(const Message& message);
  engine::Task<bool> MarkMessageAsRead(Message::Data message);
  void DeleteMessage(const Message& message);

  void Start() override;
  void Update() override;
  RECORD(PlayerCommService, icons, messageOpenIcon, dots)
  ACTIONS(PlayerCommService, ShowPopup)

 private:
  engine::Task<> CheckMessages();
  void UpdateMessages();
  void ShowDots();
  std::vector<Message> Messages;
  EverySecond second;
};
