#include "run/world/Warnings.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/SceneObject.h"
#include "run/world/PoolManager.h"

using engine::SceneObject;
using engine::Vec3;

void Warnings::Show(GameEntity& attacker, const engine::AssetRef& look, Vec3 place, float size) {
  const auto bind = [attacker = ecs::EntityRef<GameEntity>(&attacker), size](SceneObject* shape) {
    if (!attacker || attacker->gettingDestroyed()) return (*PoolManager::instance)->DestroyObject(shape, false);
    shape->SetLocalScale(Vec3(size));
    attacker->ReplaceSkillTargetObject(shape);
    Fill(*attacker, 0);
    shape->SetActive(true);
  };
  (*PoolManager::instance)->InstantiateAsync(look, place, nullptr, {1, 0, 0, 0}, false, bind);
}

void Warnings::Fill(const GameEntity& attacker, float part) {
  if (!attacker.hasSkillTargetObject()) return;
  PartOf(*attacker.skillTargetObject().value, "fill").SetLocalScale(Vec3(std::clamp(part, 0.0f, 1.0f)));
}

void Warnings::Hide(GameEntity& attacker) {
  if (!attacker.hasSkillTargetObject()) return;
  (*PoolManager::instance)->DestroyObject(attacker.skillTargetObject().value, false);
  attacker.RemoveSkillTargetObject();
}

SceneObject& Warnings::PartOf(const SceneObject& look, std::string_view name) {
  SceneObject* part = look.FindDescendant(name);
  if (!part) throw engine::Error(fmt::format("{} has no part called '{}'", look.Name(), name));
  return *part;
}
