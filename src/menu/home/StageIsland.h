#pragma once
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/data/Record.h"

// The island that stands for a stage, below this object. `assets/screens/islands` has them.
class StageIsland final : public engine::Component {
 public:
  engine::Map<std::string, engine::AssetRef> ofGrounds;  // for stages that have none of their own

  void Show(int stage);
  RECORD(StageIsland, ofGrounds)

 private:
  engine::Task<> Load(int stage);
  engine::Task<> loading;  // of the last one that was asked for
  int shown = -1;
};
