#pragma once
#include <string>
#include <vector>

#include "engine/content/AssetRef.h"
#include "player/config/RemoteFeatures.h"
#include "player/events/ForceRule.h"

// Who may open by himself at home. Of several that sell, the first in this order gets the turn. Offers come after them.
enum class UnaskedPlace { BlackMarket, StepOffer, SecondStepOffer, Pass, PiggyBank };

// One of them.
struct Unasked {
  UnaskedPlace place;
  const char* popup;    // a template
  FeatureType feature;  // says when its turn is among all that opens at home: `featurePriorityConfig`
  // Whether it may open. It is asked once for each of these moments, and counts them: see ForceRule.
  bool (*canForce)(OfferTriggerType type);
  bool sells = true;   // false: it pays or gives, and takes nobody's turn
  bool gives = false;  // there is something in it for nothing, too: it also comes where nobody can pay
};

// The moments at which something may open by itself, and whose turn it is then. A phone keeps the game open for days:
// the first homecoming of each counts as a start.
class OfferTriggers {
 public:
  // A popup that opens now, unless the player is quicker.
  struct Turn {
    engine::AssetRef popup;
    int priority = 0;
    bool sells = true, gives = false;
    std::string offer = {};  // its group, if it is one
  };

  static bool Add(const Unasked& row);  // see UNASKED

  // Asks all of them, so that each counts the moment. Who may open waits until the player is at home.
  static void Raise(OfferTriggerType type);
  static void RunEnded(bool success);  // home raises that, with its own moments
  // The player is at home, and what time it is is known. Returns who opens now: all that only give, and one that sells.
  // The others are due again at their next moment.
  static std::vector<Turn> ComeHome();
};

// In the .cpp of its record or its popup: UNASKED(BlackMarket, .popup = "popups/market", …);
#define UNASKED(Place, ...) \
  [[maybe_unused]] static const bool unasked##Place = OfferTriggers::Add({.place = UnaskedPlace::Place, __VA_ARGS__})
