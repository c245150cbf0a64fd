#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Figure.h"
#include "engine/ui/Timelines.h"

// An island: `assets/screens/islands` has them. Its timelines "wake" and "sleep" let boss and flags come and go.
class StageObject final : public engine::Component {
 public:
  engine::Ref<engine::Figure> boss;        // the last boss of the stage
  engine::Ref<engine::Timelines> stand;    // where the boss stands: "front" or, behind the flags, "back"
  engine::Ref<engine::SceneObject> flags;  // a flag for each boss
  engine::Color lightColor{0, 0, 0, 0}, seaColor{0, 0, 0, 0};           // over sky and sea
  engine::Color ribbonColor{0.72f, 0.47f, 0.97f}, splashEffectColor{};  // of its name; of the water it falls into

  void Play(const std::string& movement, bool atOnce = false);
  void StandInFront(bool isInFront, bool atOnce = false);
  void ShowBoss(const engine::AssetRef& who) { ShowBoss(*boss, who); }
  static void ShowBoss(engine::Figure& figure, const engine::AssetRef& who);
  void ShowFlags(int beatenBosses);
  RECORD(StageObject, boss, stand, flags, lightColor, seaColor, ribbonColor, splashEffectColor)
};
