#pragma once
#include <optional>

#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Text.h"

// A day of the first week. popups/first-week-day.
class NewbieDayButton final : public engine::Component {
 public:
  engine::Ref<engine::Text> dayText;
  engine::Ref<engine::SceneObject> notificationGo;

  void Show(int day, bool isLocked, bool hasNews);  // day: from 0
  void ToggleActive(bool isChosen);
  RECORD(NewbieDayButton, dayText, notificationGo)

 private:
  std::optional<bool> wasLocked;
  bool isActive = false;
};
