#include "run/world/SoundSystems.h"

#include "audio/engine/Core.h"
#include "audio/game/GlobalAudioHandler.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Time.h"

using quellon::audio::Core;

// ---- Music

GameMusicStateSystem::GameMusicStateSystem(Contexts& contexts)
    : bosses(contexts.game.GetGroup(GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Position, GameMatcher::Boss})
                                        .NoneOf({GameMatcher::Destroyed}))),
      elites(contexts.game.GetGroup(GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Position, GameMatcher::Elite})
                                        .NoneOf({GameMatcher::Destroyed}))),
      enemies(contexts.game.GetGroup(GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Position})
                                         .NoneOf({GameMatcher::Swarm, GameMatcher::Destroyed}))) {}

void GameMusicStateSystem::Execute() {
  if (bosses.Count() > 0) {
    if (!std::exchange(bossMusicPlaying, true)) GlobalAudioHandler::PlayBossMusic();
    return;
  }
  if (std::exchange(bossMusicPlaying, false)) {
    Core::PostEvent("stop_boss_music");
    GlobalAudioHandler::PlaySyncedMusic();
  }
  const auto count = static_cast<float>(enemies.Count());
  Core::SetRealtimeParameterInput("core_rush",
                                  elites.Count() > 0 ? 1 : GlobalAudioHandler::MapRange(0, 200, 0, 1, count));
}

// ---- Spells

SkillCastSoundSystem::SkillCastSoundSystem(Contexts& contexts)
    : ReactiveSystem(
          contexts.game.CreateCollector(GameMatcher::AllOf({GameMatcher::SkillCastSound, GameMatcher::Visual}))) {}

void SkillCastSoundSystem::React(const std::vector<GameEntity*>& casts) {
  for (GameEntity* each : casts) {
    SfxManager::PlayOnSkill(each->skillCastSound().SkillType, OnWhen::CAST, each->visual().gameObject);
  }
}

bool MayHum() {
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  return engine::Time::Scale() > 0 && !(hero && hero->isDead());
}

SoundSystems::SoundSystems(Contexts& contexts) : Feature("Sound Systems") {
  Add<GameMusicStateSystem>(contexts);
  Add<SkillCastSoundSystem>(contexts);
}

PlayAudioClipSystem::PlayAudioClipSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::AudioClip)) {}
