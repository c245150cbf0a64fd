#pragma once
#include <functional>
#include <set>

#include "run/RunGame.h"
#include "run/chronicle/Chronicle.h"
#include "run/state/EnemyDataSO.h"

// A run in which one fight after another begins in the same place, with the same luck and the numbers of the tests.
// What happens in each is a subject of the chronicle.
class ChronicleRun : public RunGame {
 protected:
  explicit ChronicleRun(const std::string& name) : chronicle(name) {}
  void Enter();  // starts a run or continues one
  void Begin();  // a new run, in which the hero casts nothing and finds nothing
  void TearDown() override;

  // The hero walks north, then east, during `act`. With `like` only differences from that subject are told.
  void Tell(const std::string& subject, const std::string& like, float seconds, const std::function<void()>& act);
  void GoOn(float seconds);  // time passes within a subject

  static std::shared_ptr<EnemyData> Kind(const char* name);                          // a kind of enemy that only walks
  static std::shared_ptr<EnemyDataSO> Definition(const char* name, EnemyType type);  // an enemy's definition for stages
  // Places count from the point where the hero begins.
  GameEntity& Add(engine::Vec3 place);  // adds an entity without any marks
  GameEntity& Send(const std::shared_ptr<EnemyData>& kind, engine::Vec3 place);
  void SendCrowd();  // twelve, in rings around him

  Chronicle chronicle;
  bool stands = false;  // whether the hero stands still, until the next subject

 private:
  template <class Data, class Set>
  void Change(const engine::List<engine::AssetRef>& skills, Set set);
  void SetSkills();
  static void SetSettings();
  void SetHero();
  void Clear();
  static std::set<std::string> Pools();

  ecs::GroupOf<GameEntity> passing = game.GetGroup(GameMatcher::AnyOf(
      {GameMatcher::EnemyData, GameMatcher::Enemy, GameMatcher::Projectile, GameMatcher::Xp, GameMatcher::Powerup,
       GameMatcher::Chest, GameMatcher::Container, GameMatcher::EventMap, GameMatcher::BlessingShrine,
       GameMatcher::BossEncounter, GameMatcher::GuardianEncounter, GameMatcher::Guardian, GameMatcher::DelayedPrefab}));
  std::vector<std::shared_ptr<const void>> changed;  // assets, which would else be loaded anew
  std::set<std::string> ready;                       // pools that were there when the run began
  int frame = 0;
};
