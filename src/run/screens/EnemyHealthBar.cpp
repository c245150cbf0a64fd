#include "run/screens/EnemyHealthBar.h"

#include "run/world/PoolManager.h"

COMPONENT(EnemyHealthBar);

namespace {

float ShareOf(const GameEntity& enemy) { return static_cast<float>(enemy.health().value / enemy.maxHealth().value); }

}  // namespace

void EnemyHealthBar::Initialize(GameEntity& enemy) {
  fillImage->SetFillAmount(ShareOf(enemy));
  Object().SetLocalPosition(engine::Vec3(0));
  Object().SetLocalRotation({1, 0, 0, 0});
  visual->SetLocalScale(engine::Vec3(enemy.isBoss() ? 0.03f : 0.02f));
  visual->SetLocalPosition({0, enemy.isBoss() ? -3.7f : -2.5f, 0});
  enemy.AddGameHealthListener(this);
  Object().SetActive(true);
  visual->SetActive(true);
}

void EnemyHealthBar::OnHealth(GameEntity& enemy, double value) {
  if (value <= 0) return (*PoolManager::instance)->DestroyObject(&Object(), false);
  engine::Fill(fillImage, ShareOf(enemy), 0.25f);
}
