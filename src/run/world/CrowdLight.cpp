#include "run/world/CrowdLight.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

COMPONENT(CrowdLight);

void CrowdLight::OnEnable() {
  isDense = false;
  Get<engine::Picture>()->color.a = 0;
}

float CrowdLight::Wanted() {
  const int count = inSight.Count();
  isDense = count >= (isDense ? thin : dense);
  const float part = static_cast<float>(count - dense) / static_cast<float>(densest - dense);
  return isDense ? dim + (dark - dim) * std::clamp(part, 0.0f, 1.0f) : 0;
}

void CrowdLight::Update() {
  float& alpha = Get<engine::Picture>()->color.a;
  const float step = dark * engine::Time::Delta() / seconds;
  alpha += std::clamp(Wanted() - alpha, -step, step);
}
