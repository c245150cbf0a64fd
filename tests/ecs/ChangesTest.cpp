#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "ecs/Contexts.h"
#include "ecs/EventSystems.h"
#include "engine/core/Component.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"

namespace {

// The entities that a matcher should select, found by a plain loop, and the events expected so far.
struct Watched {
  Watched(GameContext& game, ecs::MatcherOf<GameEntity> matcher, std::function<bool(const GameEntity&)> selects)
      : group(game.GetGroup(matcher)),
        enters(game.CreateCollector(matcher)),
        leaves(game.CreateCollector(matcher, ecs::GroupEvent::Removed)),
        selects(std::move(selects)) {}

  ecs::GroupOf<GameEntity> group;
  ecs::Collector enters, leaves;
  std::function<bool(const GameEntity&)> selects;
  std::vector<GameEntity*> members, entered, left;

  static void Note(std::vector<GameEntity*>& list, GameEntity* entity) {
    if (std::ranges::find(list, entity) == list.end()) list.push_back(entity);
  }
  void Changed(GameEntity* entity, int replaced) {
    const bool was = std::ranges::find(members, entity) != members.end(), is = entity->isEnabled() && selects(*entity);
    if (is && !was) members.push_back(entity);
    if (!is && was) std::erase(members, entity);
    const ecs::Matcher& matcher = group.Base().GetMatcher();
    const bool isNew =
        is && was && (std::ranges::count(matcher.All(), replaced) || std::ranges::count(matcher.Any(), replaced));
    if (is != was || isNew) {
      if (is) Note(entered, entity);
      if (was) Note(left, entity);
    }
  }
  void Check() {
    EXPECT_EQ(group.Copy(), members);
    EXPECT_EQ(group.Count(), static_cast<int>(members.size()));
    for (auto [collector, told] : {std::pair(&enters, &entered), std::pair(&leaves, &left)}) {
      const ecs::Collector::Turn turn(*collector);
      EXPECT_TRUE(std::ranges::equal(turn.Entities(), *told));
      told->clear();
    }
  }
};

TEST(EntityChanges, GroupsCollectorsAndSearchesSayWhatALookAtAllEntitiesWould) {
  Contexts contexts;
  GameContext& game = contexts.game;
  using M = GameMatcher;
  engine::RandomGenerator chance(3);
  std::map<GameEntity*, int> healths, ids;
  std::vector<GameEntity*> all;
  int lastId = 0;
  const auto make = [&] {
    GameEntity* const entity = game.CreateEntity();
    entity->AddId(ids[entity] = ++lastId);
    all.push_back(entity);
  };
  for (int i = 0; i < 150; i++) make();
  all[3]->isEnemy(true);  // some groups are younger than their members
  all[2]->isEnemy(true);
  const auto isEnemy = [](const GameEntity& e) { return e.isEnemy(); };
  std::vector<Watched> watched;
  watched.emplace_back(game, M::Enemy, isEnemy);
  watched.emplace_back(game, M::AllOf({M::Enemy, M::Health, M::Enemy}),
                       [](const GameEntity& e) { return e.isEnemy() && e.hasHealth(); });
  watched.emplace_back(game, M::AnyOf({M::Boss, M::Health, M::Boss}),
                       [](const GameEntity& e) { return e.isBoss() || e.hasHealth(); });
  watched.emplace_back(
      game, M::AnyOf({M::Boss, M::Enemy}).AllOf({M::Id}).NoneOf({M::Health, M::Delayed}),
      [](const GameEntity& e) { return (e.isBoss() || e.isEnemy()) && !e.hasHealth() && !e.isDelayed(); });
  for (Watched& each : watched) {
    if (each.group.Contains(*all[2])) each.members = {all[2], all[3]};  // sorted by when they were made
  }

  for (int change = 0; change < 6000; change++) {
    const size_t place = static_cast<size_t>(chance.Range(0, static_cast<int>(all.size())));
    GameEntity* const entity = all[place];
    int replaced = -1;
    switch (chance.Range(0, change % 1000 < 800 ? 9 : 15)) {  // at times many entities are destroyed together
      case 0:
      case 1:
        entity->isEnemy(!entity->isEnemy());
        break;
      case 2:
        entity->isBoss(!entity->isBoss());
        break;
      case 3:
        entity->isDelayed(!entity->isDelayed());
        break;
      case 4:
      case 5:
        if (entity->hasHealth()) replaced = GameComponentsLookup::Health;
        entity->ReplaceHealth(healths[entity] = change);
        break;
      case 6:
        if (entity->hasHealth()) entity->RemoveHealth();
        break;
      case 7:
        replaced = GameComponentsLookup::Id;
        entity->ReplaceId(ids[entity] = ++lastId);
        break;
      case 8:
        make();
        break;
      default:
        if (all.size() < 20) break;
        all.erase(all.begin() + static_cast<ptrdiff_t>(place));
        entity->Destroy();
        EXPECT_EQ(GetEntityWithId(game, ids[entity]), nullptr);
    }
    for (Watched& each : watched) each.Changed(entity, replaced);
    if (change == 100) watched.reserve(2 * watched.capacity());  // collectors may move with what they hold
    if (change % 300 > 0) continue;
    for (Watched& each : watched) each.Check();
    for (GameEntity* each : all) {
      EXPECT_EQ(GetEntityWithId(game, ids[each]), each);
      if (each->hasHealth()) EXPECT_EQ(each->health().value, healths[each]);
    }
    EXPECT_EQ(game.Count(), static_cast<int>(all.size()));
  }
}

// All events: how a listener hears them, and what raises them.
#define EVENTS(X)                                                                                     \
  X(state, AnyTime, OnAnyTime(GameStateEntity&, float), AddTime(3))                                   \
  X(state, AnyWave, OnAnyWave(GameStateEntity&, int), AddWave(3))                                     \
  X(state, AnyRevive, OnAnyRevive(GameStateEntity&, bool), AddRevive(true))                           \
  X(state, AnyGameOver, OnAnyGameOver(GameStateEntity&, bool, bool), AddGameOver(true, false))        \
  X(state, GameStateDestroyed, OnDestroyed(GameStateEntity&), gettingDestroyed(true))                 \
  X(state, AnyLowHp, OnAnyLowHp(GameStateEntity&), hasLowHp(true))                                    \
  X(state, AnyLowHpRemoved, OnAnyLowHpRemoved(GameStateEntity&), hasLowHp(false))                     \
  X(state, AnyHighHp, OnAnyHighHp(GameStateEntity&), hasHighHp(true))                                 \
  X(state, AnyHighHpRemoved, OnAnyHighHpRemoved(GameStateEntity&), hasHighHp(false))                  \
  X(state, AnyStationary, OnAnyStationary(GameStateEntity&), isStationary(true))                      \
  X(state, AnyStationaryRemoved, OnAnyStationaryRemoved(GameStateEntity&), isStationary(false))       \
  X(state, AnyAvoidance, OnAnyAvoidance(GameStateEntity&), isAvoidance(true))                         \
  X(state, AnyAvoidanceRemoved, OnAnyAvoidanceRemoved(GameStateEntity&), isAvoidance(false))          \
  X(state, AnyOverwhelmed, OnAnyOverwhelmed(GameStateEntity&), isOverwhelmed(true))                   \
  X(state, AnyOverwhelmedRemoved, OnAnyOverwhelmedRemoved(GameStateEntity&), isOverwhelmed(false))    \
  X(game, GameAnyBoss, OnAnyBoss(GameEntity&), isBoss(true))                                          \
  X(game, AnyElite, OnAnyElite(GameEntity&), isElite(true))                                           \
  X(game, GameCount, OnCount(GameEntity&, int), AddCount(3))                                          \
  X(game, GameXpAmount, OnXpAmount(GameEntity&, float), AddXpAmount(3))                               \
  X(game, GameHealth, OnHealth(GameEntity&, double), AddHealth(3))                                    \
  X(game, Invulnerable, OnInvulnerable(GameEntity&, float, float), AddInvulnerable(1, 2))             \
  X(game, GameLevel, OnLevel(GameEntity&, int), AddLevel(3))                                          \
  X(game, AnySwarmLeader, OnAnySwarmLeader(GameEntity&), isSwarmLeader(true))                         \
  X(game, AnyEvolved, OnAnyEvolved(GameEntity&), isEvolved(true))                                     \
  X(game, AnyTracked, OnAnyTracked(GameEntity&), gettingTracked(true))                                \
  X(game, StopTracking, OnStopTracking(GameEntity&), isStopTracking(true))                            \
  X(game, AnyChest, OnAnyChest(GameEntity&), isChest(true))                                           \
  X(game, AnyGuardianSpawner, OnAnyGuardianSpawner(GameEntity&), isGuardianSpawner(true))             \
  X(game, AnyGuardian, OnAnyGuardian(GameEntity&), isGuardian(true))                                  \
  X(game, AnyDoubleDamageBuff, OnAnyDoubleDamageBuff(GameEntity&), isDoubleDamageBuff(true))          \
  X(game, AnyDoubleXpBuff, OnAnyDoubleXpBuff(GameEntity&), isDoubleXpBuff(true))                      \
  X(game, AnyBerserkBuff, OnAnyBerserkBuff(GameEntity&), isBerserkBuff(true))                         \
  X(game, AnyOverchargedBuff, OnAnyOverchargedBuff(GameEntity&), isOverchargedBuff(true))             \
  X(game, AnyHealthBlessing, OnAnyHealthBlessing(GameEntity&), isHealthBlessing(true))                \
  X(game, AnyDamageBlessing, OnAnyDamageBlessing(GameEntity&), isDamageBlessing(true))                \
  X(game, AnySpeedBlessing, OnAnySpeedBlessing(GameEntity&), isSpeedBlessing(true))                   \
  X(game, AnyGameplayBuff, OnAnyGameplayBuff(GameEntity&, GameplayBuff), AddGameplayBuff({}))         \
  X(game, AnyGameplayDebuff, OnAnyGameplayDebuff(GameEntity&, GameplayDebuff), AddGameplayDebuff({})) \
  X(game, GameEndTime, OnEndTime(GameEntity&, float), AddEndTime(3))                                  \
  X(game, GameLastActiveTime, OnLastActiveTime(GameEntity&, float), AddLastActiveTime(3))             \
  X(game, Ready, OnReady(GameEntity&), isReady(true))                                                 \
  X(game, Maxed, OnMaxed(GameEntity&), isMaxed(true))                                                 \
  X(game, GameDestroyed, OnDestroyed(GameEntity&), gettingDestroyed(true))

#define BASE(context, event, hears, raise) I##event##Listener,
#define HEAR(context, event, hears, raise) \
  void hears override { heard += #event " "; }
struct Ears : EVENTS(BASE) engine::Component {
  EVENTS(HEAR)
  std::string heard;
};

TEST(EntityChanges, EachIsHeardByWhoListensForIt) {
  Contexts contexts;
  EventSystems events(contexts);
  auto* const ears = engine::SceneObject::Make("ears")->Add<Ears>();
  GameEntity& game = *contexts.game.CreateEntity();
  GameStateEntity& state = *contexts.gameState.CreateEntity();
#define RAISE(context, event, hears, raise) \
  context.Add##event##Listener(ears);       \
  context.raise;                            \
  events.Execute();                         \
  EXPECT_EQ(ears->heard, #event " ");       \
  ears->heard.clear();
  EVENTS(RAISE)
  engine::Scene::UnloadAll();
}

}  // namespace
