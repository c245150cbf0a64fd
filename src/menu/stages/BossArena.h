#pragma once
#include <memory>
#include <vector>

#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "menu/hall/HeroFigure.h"

// The boss of today's boss rush on the ground of his stage, with the hero tiny before him. He falls from the sky
// whenever it is shown.
class BossArena final : public engine::Component {
 public:
  engine::Ref<engine::Rect> ground;        // parent of his island
  engine::Ref<engine::Image> light, dust;  // in the island's colours
  engine::Ref<engine::Figure> boss;
  engine::Ref<HeroFigure> hero;

  void OnEnable() override;
  void Update() override;
  RECORD(BossArena, ground, light, dust, boss, hero)

 private:
  engine::Task<> Load(int stage);

  int shown = -1;
  engine::Task<> loading;
  std::vector<std::shared_ptr<const void>> kept;
};
