#pragma once
#include <string>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/ui/Text.h"
#include "menu/inbox/Message.h"
#include "ui/KitPart.h"

class PlayerCommService;

// A row in the list of messages.
class MessageViewHandler final : public engine::Component {
 public:
  engine::Ref<KitPart> row;
  engine::Ref<engine::Image> light;                                // behind the picture of an unread one
  engine::Ref<engine::SceneObject> newTagSprite, giftGO, checkGO;  // unread; read, its reward waits; it was taken
  engine::Ref<engine::Text> dateTmp, expirationTmp;
  engine::Color readColor;

  void Init(const Message& message, PlayerCommService* service);
  void OnButtonPressed();
  static std::string Shorten(const std::string& text);  // to what has room in a line
  RECORD(MessageViewHandler, row, light, newTagSprite, giftGO, checkGO, dateTmp, expirationTmp, readColor)
  ACTIONS(MessageViewHandler, OnButtonPressed)

 private:
  std::optional<Message> shown;
  engine::Ref<PlayerCommService> service;
};
