#pragma once
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Figure.h"
#include "engine/ui/Timelines.h"

// The hero on home's island: the one who is chosen, with the weapon that he wears. His ways are the timelines of his
// template, his gestures the movements of its animator.
class HomeHero final : public engine::Component {
 public:
  engine::Ref<engine::Figure> figure;
  engine::Ref<engine::SceneObject> dizzy;  // stars round his head
  engine::List<std::string> weapons;       // without one, then by their archetype: what is shown in his hands

  engine::Task<> ComeHome();  // up the steps, as his last run went
  void Depart();              // down the steps, into a run
  void Go();                  // somebody needs his place
  void Return(bool isElsewhere);
  void Refresh();  // who he is, and what he wears
  RECORD(HomeHero, figure, dizzy, weapons)
};
