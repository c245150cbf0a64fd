#include "audio/game/ButtonAudio.h"

#include "audio/engine/Core.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"

COMPONENT(ButtonAudio);

std::vector<std::string_view> ButtonAudio::EventsOf(ButtonSound sound) {
  using enum ButtonSound;
  switch (sound) {
    case Select:
      return {"ui_gen_button_select"};
    case Back:
      return {"ui_gen_button_back"};
    case ClaimReward:
      return {"ui_gen_button_select", "ui_gen_reward_claim"};
    case Purchase:
      return {"ui_gen_shop_buy"};
    case ButtonInfo:
      return {"ui_gen_button_info"};
    case Powerup:
      return {"ui_gen_button_powerup"};
    case LevelStart:
      return {"ui_meta_bldg_adventure_level_start", "ui_meta_transition_adventure_level"};
    case Workshop:
      return {"ui_gen_button_select", "ui_meta_bldg_workshop_select"};
    case InventoryOpen:
      return {"ui_gen_inventory_open"};
    case InventoryClose:
      return {"ui_gen_inventory_close"};
    case LevelSelect:
      return {"ui_meta_bldg_adventure_select"};
    case RoomStart:
      return {"ui_core_room_start"};
  }
  return {};
}

void ButtonAudio::Start() {
  selectable = Get<engine::Button>();
  if (!selectable) return engine::Log::Error("'{}' has a ButtonAudio, but no button to press", Object().Name());
  selectable->clicked.Add(this, [this] { TaskOnClick(buttonSound); });
}

void ButtonAudio::TaskOnClick(ButtonSound sound) {
  for (const std::string_view each : EventsOf(sound)) quellon::audio::Core::PostEvent(each);
  if (setSnapshotOnClick != AudioEvents::Snapshots::None) (*AudioEvents::SetSnapshot)(setSnapshotOnClick);
}
