#pragma once
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/data/Record.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "menu/races/RaceConfig.h"

// What a race or a shared goal looks like: assets/races/looks, by its `addressableKey`.
struct EventAssetReferences {
  engine::AssetRef sceneIcon;                                   // its button at home
  engine::AssetRef joinPopup, leaderboardPopup, completePopup;  // templates with an EventPopup
  engine::AssetRef scene;                                       // its landscape
  engine::AssetRef badge;                                       // the plate below what is collected
  engine::Color cloth;                                          // of its banner
  RECORD(EventAssetReferences, sceneIcon, joinPopup, leaderboardPopup, completePopup, scene, badge, cloth)
};

// Lets a popup look like the event that it belongs to. Its template shows one of them, with parts named like these
// fields; which of them there are is up to the popup.
class EventLook final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> look;  // gives its place, and the timeline with which it starts, to the landscape
  engine::Ref<engine::Text> title;
  engine::List<engine::Ref<engine::Graphic>> cloths;
  engine::List<engine::Ref<engine::Image>> badges, collectables;

  void Wear(const CollectableEventConfig& event);
  void LetPlayerRide(int place);  // from 0, in a race: on the podium his hero is seen in it, behind it not at all
  static std::string PathOf(const CollectableEventConfig& event);  // of its EventAssetReferences
  RECORD(EventLook, (look, Optional()), (title, Optional()), (cloths, Optional()), (badges, Optional()),
         (collectables, Optional()))

 private:
  engine::AssetRef shown;
};
