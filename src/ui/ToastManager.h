#pragma once
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"
#include "engine/data/Record.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"

ENUM(ToastType, Warning)

// A short message that rises and goes by itself, above everything else. A new one replaces the last.
class ToastManager final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<ToastManager>> instance;  // made by the first toast of a scene

  engine::Ref<engine::Timelines> toast;
  engine::Ref<engine::Text> text;

  // A key of the texts, with values for its places: ToastManager::Show("ui_refreshIn", time).
  template <class... Values>
  static void Show(const std::string& key, const Values&... values) {
    Get().text->Show(key, values...);
    Get().Rise();
  }
  static void ShowToast(const std::string& strKey, ToastType type = ToastType::Warning, bool isKey = true);

  RECORD(ToastManager, toast, text)

 private:
  static ToastManager& Get();
  void Rise();
};
