#include "run/world/Daytime.h"

#include <algorithm>

#include "ecs/Contexts.h"
#include "engine/core/Tweens.h"
#include "engine/world/Ground.h"
#include "engine/world/Picture.h"
#include "player/config/StageData.h"

using engine::Color;

COMPONENT(Daytime);

void Daytime::Update() {
  GameStateContext& state = Contexts::sharedInstance().gameState;
  if (!state.hasWave()) return;
  const engine::Ground* ground = engine::Ground::Now();
  const bool hasOwn = ground && !ground->day.IsEmpty();
  const float part = static_cast<float>(state.wave().value) / StageData::kWaves;
  engine::GetSceneLight().light = At(part, hasOwn ? ground->day : lights);
}

void Daytime::OnDisable() { engine::GetSceneLight().light = Color(); }

Color Daytime::At(float part, const engine::List<Color>& lights) {
  if (lights.IsEmpty()) return {};
  const int last = lights.Count() - 1;
  const float place = std::clamp(part, 0.0f, 1.0f) * static_cast<float>(last);
  const int before = std::min(static_cast<int>(place), std::max(last - 1, 0));
  return engine::tween::Between(lights[before], lights[std::min(before + 1, last)], place - static_cast<float>(before));
}
