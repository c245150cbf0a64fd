#pragma once
#include <string_view>
#include <vector>

#include "audio/game/AudioEvents.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Button.h"

// Beside a button: what its clicks sound like. A CustomButton then makes no other sound; one that may look disabled
// names a sound of its own instead.
class ButtonAudio final : public engine::Component {
 public:
  MEMBER_ENUM(ButtonSound, Select = 0, Back = 1, ClaimReward = 2, Purchase = 3, ButtonInfo = 4, Powerup = 6,
              LevelStart = 8, Workshop = 9, InventoryOpen = 10, InventoryClose = 11, LevelSelect = 12, RoomStart = 13)

  ButtonSound buttonSound = ButtonSound::Select;
  AudioEvents::Snapshots setSnapshotOnClick = AudioEvents::Snapshots::None;
  engine::Ref<engine::Button> selectable;  // on the same object

  static std::vector<std::string_view> EventsOf(ButtonSound sound);  // in the order in which they are posted
  void TaskOnClick(ButtonSound sound);
  void Start() override;
  RECORD(ButtonAudio, buttonSound, setSnapshotOnClick)
};
