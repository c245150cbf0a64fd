#pragma once
#include <string>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "menu/inbox/Message.h"

class PlayerCommService;

// A message in the list.
class MessageViewHandler final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> newTagSprite, checkGO;  // unread; its reward was taken
  engine::Ref<engine::Text> dateTmp, expirationTmp;
  engine::Ref<engine::Group> fadeCg;

  void Init(const Message& message, PlayerCommService* service);
  void OnButtonPressed();
  static std::string Shorten(const std::string& text);  // to what has room in a line
  RECORD(MessageViewHandler, newTagSprite, checkGO, dateTmp, expirationTmp, fadeCg)
  ACTIONS(MessageViewHandler, OnButtonPressed)

 private:
  std::optional<Message> shown;
  engine::Ref<PlayerCommService> service;
};
