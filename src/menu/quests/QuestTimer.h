#pragma once
#include "engine/core/Component.h"
#include "engine/data/Date.h"
#include "engine/data/Record.h"
#include "ui/UITimer.h"

// Counts down to when other quests come. While the server's time isn't known none do: then it tells that.
class QuestTimer final : public engine::Component {
 public:
  using Needs = UITimer;
  void Show(engine::DateTime next);  // in UTC

  void OnEnable() override;
  void Update() override;
  RECORD(QuestTimer)

 private:
  void Tell();

  engine::DateTime next;
  bool isKnown = true;
  double lastKnown = 0;
};
