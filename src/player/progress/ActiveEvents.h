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
  // In runs. What isn't droppable is the player's as soon as an enemy falls who carries it.
  bool isDroppable = false;
  bool isStackable = false;                     // the next run goes on waiting where the last one has ended
  int dropFrequency = 0, dropAmount = 0;        // so many each so many waves, for all enemies together
  int eliteDropAmount = 0, bossDropAmount = 0;  // for each of them
  engine::AssetRef prefabReference;             // what lies there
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
