#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Math.h"
#include "engine/data/Record.h"

// How a season looks: a file of assets/BattlePass. All seasons share their screens unless a file names others.
struct BattlePassSetting {
  engine::AssetRef scene;            // the season's king in his landscape
  engine::AssetRef button;           // his picture at home
  engine::Color free, magic, light;  // of the track for everybody, that of the Magic Pass, and the title

  engine::AssetRef mainPopup = "popups/pass", activatePopup = "popups/pass-activate",
                   skipTierPopup = "popups/pass-skip", startPopup = "popups/pass-start", endPopup = "popups/pass-end",
                   tutorialPopup = "popups/pass-tutorial", battlePassStep = "popups/pass-tier",
                   battlePassButton = "screens/pass-button";
  RECORD(BattlePassSetting, scene, button, free, magic, light, mainPopup, activatePopup, skipTierPopup, startPopup,
         endPopup, tutorialPopup, battlePassStep, battlePassButton)
};
