#pragma once
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Timelines.h"
#include "menu/hall/HeroFigure.h"

// The hero on home's island: the one who is chosen, with the weapon that he wears. His ways are the timelines of his
// template, his gestures the movements of its animator.
class HomeHero final : public engine::Component {
 public:
  engine::Ref<engine::Figure> figure;
  engine::Ref<HeroFigure> who;
  engine::Ref<engine::SceneObject> dizzy;  // stars round his head

  engine::Task<> ComeHome();  // he comes up the steps, and cheers or is dizzy after a run
  void Depart();              // he walks down the steps to begin a run
  void Go();                  // he leaves, since somebody needs his place
  void Return(bool isElsewhere);
  void Refresh();  // shows who he is, and what he wears
  RECORD(HomeHero, figure, who, dizzy)
};
