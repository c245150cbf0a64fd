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

  engine::Task<> ComeHome();  // up the steps, as his last run went
  void Depart();              // down the steps, into a run
  void Go();                  // somebody needs his place
  void Return(bool isElsewhere);
  void Refresh();  // who he is, and what he wears
  RECORD(HomeHero, figure, who, dizzy)
};
