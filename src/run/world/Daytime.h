#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/core/Math.h"
#include "engine/data/Record.h"

// Changes the light during a run, from noon at its start to dusk at its end. A ground may have a `day` of its own.
class Daytime final : public engine::Component {
 public:
  engine::List<engine::Color> lights;  // colours of the light, from the first wave to the last

  void Update() override;
  void OnDisable() override;
  RECORD(Daytime, lights)

 private:
  static engine::Color At(float part, const engine::List<engine::Color>& lights);
};
