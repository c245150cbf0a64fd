#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The music gets more intense with the number of enemies, and at once when there is an elite. Bosses have their own.
class GameMusicStateSystem final : public ecs::System {
 public:
  explicit GameMusicStateSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> bosses, elites, enemies;
  bool bossMusicPlaying = false;
};

// Plays the sound of a cast at the spell's look, as soon as both exist.
class SkillCastSoundSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit SkillCastSoundSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasVisual() && entity.hasSkillCastSound(); }
  void React(const std::vector<GameEntity*>& casts) override;
};

// Whether loops may be heard: not while the run is paused, nor while the hero lies dead.
bool MayHum();

class SoundSystems final : public ecs::Feature {
 public:
  explicit SoundSystems(Contexts& contexts);
};

// Reads the clips that shots carry, but plays none: a shot is heard by its `SkillCastSound`.
class PlayAudioClipSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit PlayAudioClipSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasAudioClip(); }
  void React(const std::vector<GameEntity*>&) override {}
};
