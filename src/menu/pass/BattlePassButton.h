#pragma once
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// The way into the pass at home: the season's king in a ring that fills up to the next tier. What the last battles have
// brought is seen to come.
class BattlePassButton final : public engine::Component {
 public:
  engine::Ref<engine::Image> disc, king, progressFill;
  engine::Ref<engine::Text> tierText, progressText;

  void UpdateState();
  void Start() override;
  RECORD(BattlePassButton, disc, king, progressFill, tierText, progressText)

 private:
  engine::Task<> ShowGain(float from);

  engine::Task<> gain;
};
