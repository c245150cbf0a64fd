#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

// Events for the handler of music and mixer, GlobalAudioHandler.
class AudioEvents {
 public:
  // What the player is doing just now. The mixer has a state for each; Snapshot is the usual one.
  MEMBER_ENUM(Snapshots, None, Snapshot, Transition, LevelEnd, Popup, CorePopup, Pause)
  MEMBER_ENUM(Biomes, Farmland, Cave, DeepForest)

  static inline engine::Static<engine::Event<Snapshots>> SetSnapshot;
  static inline engine::Static<engine::Event<Biomes, bool>> SetTheme;      // the bool: whether it rains
  static inline engine::Static<engine::Event<>> OnMetaStart, OnCoreStart;  // raised when the menu, or a run, is ready
};
