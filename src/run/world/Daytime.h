#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/core/Math.h"
#include "engine/data/Record.h"

// A run begins at noon and ends at dusk: who has come far sees it. A ground may have a `day` of its own.
class Daytime final : public engine::Component {
 public:
  engine::List<engine::Color> lights;  // from the first wave to the last

  void Update() override;
  void OnDisable() override;
  RECORD(Daytime, lights)

 private:
  static engine::Color At(float part, const engine::List<engine::Color>& lights);
};
