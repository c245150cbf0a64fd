#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Group.h"

// On what would lead the player on at home: a hand that points, or the blackbird. He sees one of them at a time, and a
// hand perhaps only for a few seconds of his visit.
class HomeCall final : public engine::Component {
 public:
  using Needs = engine::Group;

  int turn = 0;       // of several the first in this order is seen
  float seconds = 0;  // then it rests until he comes home again; 0: it stays

  void OnEnable() override;
  void LateUpdate() override;
  void OnDisable() override;
  RECORD(HomeCall, turn, seconds)

 private:
  bool IsOver() const { return seconds > 0 && seen >= seconds; }
  float seen = 0;  // seconds
};
