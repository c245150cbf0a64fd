#include "run/world/FaintSpells.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/world/Renderer.h"

COMPONENT(FaintSpells);

namespace {

constexpr int kSpells = 3099, kAboveThem = 3129;  // draw queues: first of the hero's spells, first above them
constexpr int kMarks = 1980, kAboveMarks = 2000;  // those of what they leave on the ground

void Fade(float opacity) {
  engine::Renderer::Fade(kSpells, kAboveThem, opacity);
  // What burns or freezes the ground lasts, and covers more of it from cast to cast, just where enemies aim.
  engine::Renderer::Fade(kMarks, kAboveMarks, opacity * opacity);
}

}  // namespace

void FaintSpells::OnEnable() { opacity = 1; }
void FaintSpells::OnDisable() { Fade(1); }

float FaintSpells::Wanted() const {
  const int count = sent.Count() + (bosses.Count() > 0 ? boss : 0);
  const float part = static_cast<float>(count - few) / static_cast<float>(many - few);
  return 1 - (1 - faintest) * std::clamp(part, 0.0f, 1.0f);
}

void FaintSpells::Update() {
  const float step = engine::Time::Delta() / seconds;
  opacity += std::clamp(Wanted() - opacity, -step, step);
  Fade(opacity);
}
