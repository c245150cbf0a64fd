#pragma once
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/core/List.h"
#include "engine/core/Static.h"

// What a live event lets players collect in runs.
struct EventCollectableInfo {
  std::string collectableSaveKey;
  int stageCompleteReward = 0;  // once for each stage that is won
  engine::AssetRef spriteReference, frameSpriteReference;
};

// What a live event lets players draw with.
struct EventTicketInfo {
  std::string saveKey;
  engine::AssetRef ticketReference;
};

// The live events that run now. They enter themselves here.
class ActiveEvents {
 public:
  static engine::List<EventCollectableInfo>& Collectables() {
    using Infos = engine::List<EventCollectableInfo>;
    static engine::Static<Infos> collectables{[] { return Infos::New(); }};
    return *collectables;
  }
  static engine::List<EventTicketInfo>& Tickets() {
    using Infos = engine::List<EventTicketInfo>;
    static engine::Static<Infos> tickets{[] { return Infos::New(); }};
    return *tickets;
  }
};
