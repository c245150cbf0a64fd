#pragma once
#include <string>

#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

ENUM(PopUpType, CustomPopUp, Energy, Hero, RouletteInfo, LevelEnd, LevelUp, Pause, Slot)

struct OpenPopUpData {
  std::string GameObjectName;
  ::PopUpType PopUpType = ::PopUpType::CustomPopUp;
};

// Raised by all that opens over the game: popups, and the screens of a run that are none. Music steps back for them.
// CustomPopup is one: it derives from this.
class PopupNotices {
 public:
  static inline engine::Static<engine::Event<OpenPopUpData>> OnPopupOpen, OnPopupClose;
};
