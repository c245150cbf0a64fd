#include "run/world/EnemyHealthBar.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "player/config/GameSettings.h"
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

AddHealthBarSystem::AddHealthBarSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::View)) {}

bool AddHealthBarSystem::Filter(GameEntity& e) const {
  if (!e.hasView() || !SaveLoadManager::Refs().enemyHealthBarRef.IsValid()) return false;
  const bool isOnScreen = orvell::OrvellFramework::Settings().bossHealthBarInUI && !e.isBossEncounter();
  return e.isElite() || (e.isBoss() && !isOnScreen);
}

void AddHealthBarSystem::React(const std::vector<GameEntity*>& entities) {
  for (GameEntity* e : entities) {
    const auto bind = [entity = ecs::EntityRef<GameEntity>(e)](engine::SceneObject* bar) {
      if (entity) return bar->Need<EnemyHealthBar>()->Initialize(*entity);
      (*PoolManager::instance)->DestroyObject(bar, false);
    };
    (*PoolManager::instance)
        ->InstantiateAsync(SaveLoadManager::Refs().enemyHealthBarRef, engine::Vec3(0), e->view().gameObject,
                           {1, 0, 0, 0}, false, bind);
  }
}
