#pragma once
#include <memory>
#include <vector>

#include "ecs/Contexts.h"
#include "engine/content/Template.h"
#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/world/Camera.h"
#include "engine/world/Particles.h"
#include "run/state/Encounters.h"
#include "run/state/GameConfigData.h"
#include "run/world/HeroController.h"

class RootSystems;
struct EnemyDataSO;
struct HeroData;
struct StageData;

// Owns a run from its loading to its end: one pass of all systems a frame, the camera, pauses, and the way home.
class GameController final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<GameController>> instance;  // of the run's scene

  engine::Ref<engine::Camera> cam;
  engine::Ref<engine::SceneObject> mainHeroObject;      // his looks come below it
  engine::Ref<engine::SceneObject> heroFootstepParent;  // a child for each stage
  engine::Ref<engine::ParticleSystem> heroBloodEffect, heroLevelUpEffect;
  engine::Ref<engine::SceneObject> heroFallEffect;

  enum class Phase {
    Loading,
    Built,   // everything is there: frames pass
    Seen,    // by the player, too: waves come
    Leaving  // nothing happens any more
  };
  Phase phase = Phase::Loading;
  bool IsBuilt() const { return phase == Phase::Built || IsSeen(); }
  bool IsSeen() const { return phase == Phase::Seen; }
  static bool HasWorld() { return *instance && (*instance)->IsBuilt(); }  // screens wait for that

  bool pausedUntilTouch = false;
  EncounterType currentEncounter = EncounterType::count;  // that a new run has, from the wave below on
  int encounterWave = 0;

  // The steps into a run, in this order (InGameUIManager::StartGame). They throw what went wrong: the next try needs a
  // new scene.
  engine::Task<> StartGame();   // loads everything, then builds the world
  engine::Task<> Initialize();  // fills the pools; then frames pass

  void LoadMainMenu();
  void TakeDown();  // before its scene goes

  // Pauses add up. The run goes on all at once: at the next touch after the last screen was closed.
  void Pause();
  void UnPauseAfterTouch();
  void UnPauseAtOnce();  // the same without a touch, for what the player only looks at
  void Unpause();
  bool GetPaused() const { return pauseCount != 0; }

  // What the player has just got is there again, however the program ends. A run is also saved whenever it stops.
  void SaveSoon();
  // Takes the snapshot that the run can be continued from. Who has fallen falls again, and is asked again.
  void TryDirtyGameStateData();

  void UpdatePlayerAngler(bool dead) { _heroController->UpdatePlayerAngler(dead); }
  void PlayLevelUpEffect() { heroLevelUpEffect->Play(); }
  void ShowFall(bool isDown) { heroFallEffect->SetActive(isDown); }

  void Awake() override;
  void Update() override;
  void OnDestroy() override;

  RECORD(GameController, cam, mainHeroObject, heroFootstepParent, heroBloodEffect, heroLevelUpEffect, heroFallEffect)

 private:
  engine::Task<> LoadStage();
  template <class T>
  engine::Task<> LoadSkill(engine::AssetRef ref, GameConfigData::SkillsById<T> skills);
  engine::Task<> LoadHero();
  void Build();
  void ChooseWalls();
  void CreateHero();
  void AddHeroLooks(GameEntity& hero);
  void ChooseEncounter();

  engine::Task<> InitializePools();
  std::vector<engine::Task<>> PoolEnemies();
  std::vector<engine::Task<>> PoolThings();
  using SetEnemy = void (GameStateContext::*)(std::shared_ptr<const EnemyDataSO>);
  engine::Task<> PoolEnemy(engine::AssetRef ref, SetEnemy set);

  bool StopWaitingForTouch();  // whether it did wait
  void HandleCamera();
  engine::Vec3 InsideWalls(engine::Vec3 place, const engine::SceneObject& camera) const;

  Contexts& contexts = Contexts::sharedInstance();
  // What the run is made of, held for as long as it lasts.
  std::shared_ptr<const StageData> stage;
  std::shared_ptr<GameConfigData> gameConfigData;
  std::shared_ptr<const HeroData> heroData;
  std::shared_ptr<const engine::Template> heroTemplate;
  std::vector<std::shared_ptr<const void>> others;

  std::unique_ptr<RootSystems> _systems;
  engine::Ref<HeroController> _heroController;
  int pauseCount = 0;
};
