#pragma once
#include "menu/races/EventPopup.h"
#include "ui/UITimer.h"

// Invites the player to a race or a shared goal. Whoever accepts sees the others come to the start.
class EventJoinPopup final : public EventPopup {
 public:
  engine::Ref<UITimer> timer;  // until nobody joins any more
  engine::Ref<engine::SceneObject> closeButton;
  engine::Ref<engine::SceneObject> gift;  // tells that there is one for joining
  engine::AssetRef playerSearch;          // a popup

  void Open() override;
  void Confirm();
  RECORD_OF(EventJoinPopup, EventPopup, timer, closeButton, gift, playerSearch)
  ACTIONS_OF(EventJoinPopup, EventPopup, Confirm)
};
