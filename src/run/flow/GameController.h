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

// Owns a run from its loading to its end: runs all systems once a frame, moves the camera, pauses, and leads home.
class GameController final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<GameController>> instance;  // that of the run's scene

  engine::Ref<engine::Camera> cam;
  engine::Ref<engine::SceneObject> mainHeroObject;      // parent of the hero's looks
  engine::Ref<engine::SceneObject> heroFootstepParent;  // has a child for each stage
  engine::Ref<engine::ParticleSystem> heroBloodEffect, heroLevelUpEffect;
  engine::Ref<engine::SceneObject> heroFallEffect;

  enum class Phase {
    Loading,
    Built,   // the world exists: systems run
    Seen,    // the player sees the run: waves come
    Leaving  // the run is over: systems rest
  };
  Phase phase = Phase::Loading;
  bool IsBuilt() const { return phase == Phase::Built || IsSeen(); }
  bool IsSeen() const { return phase == Phase::Seen; }
  static bool HasWorld() { return *instance && (*instance)->IsBuilt(); }  // screens wait for it

  bool pausedUntilTouch = false;
  EncounterType currentEncounter = EncounterType::count;  // what the map of this run leads to; count: no map comes
  int encounterWave = 0;

  // The steps into a run, in this order (InGameUIManager::StartGame). They throw if anything fails: another try needs a
  // new scene.
  engine::Task<> StartGame();   // loads all assets, then builds the world
  engine::Task<> Initialize();  // fills the pools; then systems run

  void LoadMainMenu();
  void TakeDown();  // call it before the run's scene goes

  // Each Pause needs an end of its own. After the last one the run goes on at the next touch.
  void Pause();
  void UnPauseAfterTouch();
  void UnPauseAtOnce();  // for screens that the player only reads: the run goes on without a touch
  void Unpause();
  bool GetPaused() const { return pauseCount != 0; }

  // Saves what the player has just got, in case the program ends. Each pause of the run saves it, too.
  void SaveSoon();
  // Takes the snapshot from which the run can be continued. A fallen hero falls again, and is offered a revive again.
  void TryDirtyGameStateData();

  void UpdatePlayerAngler(bool dead) { heroController->UpdatePlayerAngler(dead); }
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

  bool StopWaitingForTouch();  // returns whether the run was waiting
  void HandleCamera();
  engine::Vec3 InsideWalls(engine::Vec3 place, const engine::SceneObject& camera) const;

  Contexts& contexts = Contexts::sharedInstance();
  // The assets of the run, held as long as it lasts.
  std::shared_ptr<const StageData> stage;
  std::shared_ptr<GameConfigData> gameConfigData;
  std::shared_ptr<const HeroData> heroData;
  std::shared_ptr<const engine::Template> heroTemplate;
  std::vector<std::shared_ptr<const void>> others;

  std::unique_ptr<RootSystems> systems;
  engine::Ref<HeroController> heroController;
  int pauseCount = 0;
};
