#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The music grows with the danger: with the number of foes, at once for an elite. Bosses bring their own.
class GameMusicStateSystem final : public ecs::System {
 public:
  explicit GameMusicStateSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> bosses, elites, enemies;
  bool bossMusicPlaying = false;
};

// Spells are heard when they are cast, from where they are seen: whichever of both comes last.
class SkillCastSoundSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit SkillCastSoundSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasVisual() && entity.hasSkillCastSound(); }
  void React(const std::vector<GameEntity*>& casts) override;
};

// Whether what lasts may be heard: not over a run that stands still, nor while the hero lies there.
bool MayHum();

class SoundSystems final : public ecs::Feature {
 public:
  explicit SoundSystems(Contexts& contexts);
};

// Takes note of the clips that shots carry. They are silent: a shot is heard by its SkillCastSound.
class PlayAudioClipSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit PlayAudioClipSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasAudioClip(); }
  void React(const std::vector<GameEntity*>&) override {}
};
