#include "run/pickups/BossDrops.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Random.h"
#include "player/config/RemoteConfigData.h"
#include "run/pickups/Pickups.h"
#include "run/world/Exits.h"

using engine::Random;
using engine::Vec2;
using engine::Vec3;

void BossDropSystem::React(const std::vector<GameEntity*>& bosses) {
  const auto wave = state.waveEntity();
  for (const GameEntity* boss : bosses) Leave(*boss, *wave);
}

GameEntity& BossDropSystem::Drop(const GameEntity& boss, PowerupKind kind, Vec2 way, float distance) const {
  const Vec3 middle = Exits::PlaceOfBoss(boss.position().value);
  GameEntity& drop = *game.CreateEntity();
  Pickups::Make(drop, kind);
  Pickups::Throw(drop, middle, middle + Vec3(engine::Normalized(way) * distance, 0));
  return drop;
}

void MagnetSpawnSystem::Leave(const GameEntity& boss, const GameStateEntity& wave) const {
  if (wave.isFinalMilestone() || orvell::OrvellFramework::Settings().directXpGainAmount >= 100) return;
  Drop(boss, PowerupKind::Magnet, {0.75f, Random::Range(-1.2f, -0.8f)}, Random::Range(4.0f, 6.0f));
}

void HealthSpawnSystem::Leave(const GameEntity& boss, const GameStateEntity& wave) const {
  if (wave.isFinalMilestone()) return;
  Drop(boss, PowerupKind::Health, {-0.75f, Random::Range(-1.2f, -0.8f)}, Random::Range(4.0f, 6.0f));
}

void GoldSpawnSystem::Leave(const GameEntity& boss, const GameStateEntity& wave) const {
  const RemoteConfigData& config = SaveLoadManager::remoteConfigData();
  const int count = (wave.isFirstMilestone() ? config.Boss1GoldDrop : 0) +
                    (wave.isSecondMilestone() ? config.Boss2GoldDrop : 0) +
                    (wave.isFinalMilestone() ? config.Boss3GoldDrop : 0);
  for (int i = 0; i < count; i++) {
    const float x = Random::Range(-1.0f, 1.0f), y = Random::Range(-0.7f, 1.25f);
    GameEntity& coin = Drop(boss, PowerupKind::Gold, {x, y}, Random::Range(2.5f, 6.0f));
    if (wave.isFinalMilestone()) Pickups::PullLater(coin);
  }
}
