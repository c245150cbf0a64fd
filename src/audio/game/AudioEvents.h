#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"

// Calls to whoever looks after music and mixer: GlobalAudioHandler, when there is one.
class AudioEvents {
 public:
  // What the player is in. The mixer has a state for each; Snapshot is the usual one.
  MEMBER_ENUM(Snapshots, None, Snapshot, Transition, LevelEnd, Popup, CorePopup, Pause)
  MEMBER_ENUM(Biomes, Farmland, Cave, DeepForest)

  static inline engine::Static<engine::Event<Snapshots>> SetSnapshot;
  static inline engine::Static<engine::Event<Biomes, bool>> SetTheme;      // and whether it rains
  static inline engine::Static<engine::Event<>> OnMetaStart, OnCoreStart;  // the menu, a run is ready
};
