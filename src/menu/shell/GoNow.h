#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "player/config/RemoteFeatures.h"
#include "player/progress/CustomEventTracker.h"
#include "ui/NavMenu.h"

class CustomPopup;

// Where quests of these kinds are done.
struct QuestPlace {
  std::vector<CustomEventType> kinds;
  int panel = NavMenu::kHomePanel;
  void (*open)() = nullptr;                 // what else has to open there
  bool (*isThere)() = nullptr;              // the feature is open; none: as soon as its panel is
  std::optional<FeatureType> feature = {};  // what it is a part of: who comes too early hears when that opens
};

// Leads the player from a quest to where he can do it.
class GoNow {
 public:
  static inline engine::Static<engine::Event<>> OnBattle;  // he was led home, to begin a run

  // Closes the popups in which he was told of it, then goes there. Without such a place it is home: what is done in
  // battles begins there. Of a place that isn't open yet a toast tells when it will be.
  static void To(CustomEventType kind, std::initializer_list<CustomPopup*> popupsToClose = {});
  static std::optional<FeatureType> FeatureOf(CustomEventType kind);  // that has to open for it; none: nothing has to
  // What is missing until that place opens, in two words; empty: nothing.
  static std::string WhatOpens(CustomEventType kind);
  // False: it is done at a place that this game doesn't have, such as a community without an address.
  static bool Knows(CustomEventType kind);
  static bool Add(QuestPlace place);  // see QUEST_PLACE
};

// In the .cpp of the feature: QUEST_PLACE(Talents, .kinds = {ReachPermanentUpgradeX, SpendXGold}, .panel = 4);
#define QUEST_PLACE(Name, ...)                               \
  [[maybe_unused]] static const bool questPlace##Name = [] { \
    using enum CustomEventType;                              \
    return GoNow::Add({__VA_ARGS__});                        \
  }()
