#pragma once
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Text.h"
#include "ui/CustomPopup.h"

// A popup of the pass. It looks like the season that runs, with its king in his landscape and its colours, and leaves
// when that is over.
class SeasonPopup : public CustomPopup {
 public:
  engine::Ref<engine::SceneObject> look;  // gives its place, and the timeline with which it starts, to the season's own
  engine::List<engine::Ref<engine::Graphic>> freeParts, magicParts, lightParts;  // what has a colour of the season

  void Open() override;
  void Update() override;
  static std::string TimeLeft();                             // until the season's end, in the player's language
  static void ShowWaiting(engine::Text& text, int rewards);  // "7 rewards are waiting for you"
  RECORD_OF(SeasonPopup, CustomPopup, (look, Optional()), (freeParts, Optional()), (magicParts, Optional()),
            (lightParts, Optional()))

 protected:
  virtual bool EndsWithSeason() const { return true; }  // false: something still moves on it

 private:
  bool IsOnTop() const;  // of all open popups
  void LookLikeSeason();

  engine::AssetRef shown;
};
