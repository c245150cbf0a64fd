#pragma once
#include <initializer_list>
#include <vector>

#include "player/progress/CustomEventTracker.h"
#include "ui/NavMenu.h"

class CustomPopup;

// Where quests of these kinds are done.
struct QuestPlace {
  std::vector<CustomEventType> kinds;
  int panel = NavMenu::kHomePanel;
  void (*open)() = nullptr;     // what else has to open there
  bool (*isThere)() = nullptr;  // the feature is open; none: as soon as its panel is
};

// Leads the player from a quest to where he can do it.
class GoNow {
 public:
  // Closes the popups in which he was told of it, then goes there. Without such a place, or while it isn't there, it is
  // home: what is done in battles begins there.
  static void To(CustomEventType kind, std::initializer_list<CustomPopup*> popupsToClose = {});
  static bool Add(QuestPlace place);  // see QUEST_PLACE
};

// In the .cpp of the feature: QUEST_PLACE(Talents, .kinds = {ReachPermanentUpgradeX, SpendXGold}, .panel = 4);
#define QUEST_PLACE(Name, ...)                               \
  [[maybe_unused]] static const bool questPlace##Name = [] { \
    using enum CustomEventType;                              \
    return GoNow::Add({__VA_ARGS__});                        \
  }()
