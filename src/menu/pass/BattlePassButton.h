#pragma once
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// The way into the pass at home: the season's king in a ring that fills up to the next tier. What the last battles have
// brought is seen to come.
class BattlePassButton final : public engine::Component {
 public:
  engine::Ref<engine::Image> disc, king, progressFill;
  engine::Ref<engine::SceneObject> reached;  // the medal of a tier that is open; until then it looks as in the pass
  engine::Ref<engine::Text> tierText, progressText;

  void UpdateState();
  void Start() override;
  RECORD(BattlePassButton, disc, king, progressFill, reached, tierText, progressText)

 private:
  struct Progress {  // towards `tier`
    int season = -1, tier = 0, done = 0, target = 0;
    bool isFinished = false;
    bool operator==(const Progress&) const = default;
    float Fill() const { return target > 0 ? static_cast<float>(done) / static_cast<float>(target) : 0; }
  };
  static engine::Static<Progress> seen;  // as the player saw the button last

  static Progress Now();
  void Draw(const Progress& progress) const;
  engine::Task<> ShowGain(Progress before);

  engine::Task<> gain;
};
