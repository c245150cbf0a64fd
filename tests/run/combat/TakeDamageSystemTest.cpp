#include <functional>

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/device/Haptics.h"
#include "engine/world/Animator.h"
#include "engine/world/LineRenderer.h"
#include "run/RunGame.h"
#include "run/combat/CombatTest.h"
#include "run/combat/TakeDamageSystem.h"

using namespace engine;

namespace {

using E = GameEntity;

class TakeDamageSystemTest : public CombatTest {
 protected:
  TakeDamageSystemTest() {
    state.ReplaceTotalDamageTaken(0);
    Use<TakeDamageSystem>();
  }

  double Hurt(E& target, double damage) {  // what it takes
    const double before = target.health().value;
    target.ReplaceDamaged(damage, false);
    Pass();
    if (target.hasDamaged()) target.RemoveDamaged();
    return before - target.health().value;
  }
  void Recover() {
    hero.ReplaceHealth(100);
    hero.ReplaceDodge(0);
    hero.isInfernoRushing(false);
    if (hero.hasInvulnerable()) hero.RemoveInvulnerable();
    if (hero.hasShield()) hero.RemoveShield();
    if (state.hasLastDamaged()) state.RemoveLastDamaged();
  }
  E& AddUnseen(Flag rank = &E::isEnemy) {
    E& enemy = AddEnemy({3, 0, 0}, 1000);
    enemy.isOutOfSight(true);
    (enemy.*rank)(true);
    return enemy;
  }
};

TEST_F(TakeDamageSystemTest, WhatProtectsTheHero) {
  struct Case {
    double damage, taken;
    std::function<void(GameContext& game, E& hero)> gear;
  };
  const Case cases[] = {
      {30, 30, [](GameContext&, E&) {}},
      {100, 56,
       [](GameContext&, E& hero) {
         hero.AddShield(30);
         hero.ReplaceDamageReduction(0.2f);
       }},
      {50, 50, [](GameContext&, E& hero) { hero.ReplaceDamageReduction(0); }},
      {20, 0, [](GameContext&, E& hero) { hero.AddShield(30); }},
      {30, 0, [](GameContext&, E& hero) { hero.ReplaceDodge(1); }},
      {30, 0, [](GameContext&, E& hero) { hero.AddInvulnerable(0, 100); }},
      {30, 0, [](GameContext&, E& hero) { hero.isInfernoRushing(true); }},
      {50, 48, [](GameContext& game, E&) { game.hasBoot2_2(true); }},
      {300, 100, [](GameContext&, E&) {}},
  };
  SaveLoadManager::LoadSavable<SettingsSaveData>(true)->hapticDisabled = false;
  int knocks = 0;
  Haptics::OnPlay().Add({}, [&knocks](HapticPreset) { knocks++; });
  for (const Case& each : cases) {
    SCOPED_TRACE(&each - cases);
    Recover();
    each.gear(game, hero);
    knocks = 0;
    EXPECT_NEAR(Hurt(hero, each.damage), each.taken, 1e-5);
    EXPECT_EQ(knocks, each.taken > 0);
    EXPECT_EQ(state.hasLastDamaged(), each.taken > 0);
    if (hero.hasShield()) EXPECT_EQ(hero.shield().value, 10);
  }
}

TEST_F(TakeDamageSystemTest, AnyHitOverchargesTheHero) {
  game.ReplaceOverchargeDuration(5);
  game.hasRing5_3(true);
  hero.ReplaceDodge(1);
  Hurt(hero, 10);
  EXPECT_EQ(game.overchargedBuffEntity()->endTime().value, 15);
  EXPECT_EQ(hero.invulnerable().duration, 2);
  hero.RemoveInvulnerable();
  Hurt(hero, 10);
  EXPECT_FALSE(hero.hasInvulnerable());
}

TEST_F(TakeDamageSystemTest, AHitEndsWhatComesFromNotBeingHurt) {
  game.ReplaceZadaNoDamageBuff(0, 10);
  hero.ReplaceBonusDamageMultiplier(1.1f);
  state.isAvoidance(true);
  game.hasZoz_2(true);
  Hurt(hero, 49.5);
  EXPECT_FLOAT_EQ(hero.bonusDamageMultiplier().value, 1);
  EXPECT_EQ(game.zadaNoDamageBuff().stack, 0);
  EXPECT_EQ(game.zadaNoDamageBuff().nextTickTime, 11);
  EXPECT_FALSE(state.isAvoidance());
  EXPECT_FLOAT_EQ(hero.missingHpDamageMultiplier().value, 1.2f);
  EXPECT_EQ(state.totalDamageTaken().value, 49.5);
}

TEST_F(TakeDamageSystemTest, WhatStrengthensTheHero) {
  struct Case {
    double taken;
    std::function<void(GameContext& game, E& enemy)> gear;
  };
  const Case cases[] = {
      {100, [](GameContext&, E&) {}},
      {100, [](GameContext& game, E&) { game.hasBoot4_2(true); }},
      {115, [](GameContext&, E& enemy) { enemy.AddSlowed(100); }},
      {132.25,
       [](GameContext& game, E& enemy) {
         game.hasVaverov_2(true);
         enemy.AddSlowed(100);
       }},
      {180,
       [](GameContext&, E& enemy) {
         enemy.AddDistanceDamageMultiplier(1.2f);
         enemy.AddCloseDamageMultiplier(0, 1.5f);
       }},
      {140, [](GameContext& game, E&) { game.playerEntity()->AddMissingHpDamageMultiplier(1.4f); }},
      {140 * 1.09, [](GameContext& game, E&) { game.hasRing2_1(true); }},  // there are nine passive skills
      {140 * 1.09 * 1.27, [](GameContext& game, E&) { game.hasDived_2(true); }},
      {0, [](GameContext&, E& enemy) { enemy.isUntargetable(true); }},
      {0, [](GameContext&, E& enemy) { enemy.isEnemy(false); }},
      {0, [](GameContext& game, E&) { game.playerEntity()->isDead(true); }},
  };
  for (int i = 0; i < 9; i++) game.CreateEntity()->isSkill(true);
  for (const Case& each : cases) {
    E& enemy = AddUnseen();
    each.gear(game, enemy);
    EXPECT_NEAR(Hurt(enemy, 100), each.taken, 1e-4) << (&each - cases);
  }
}

TEST_F(TakeDamageSystemTest, WhoHasLittleLeftIsExecuted) {
  game.ReplaceTalentCoupDeGrace(10);
  game.ReplaceTalentMercy(20);
  E &boss = AddUnseen(&E::isBoss), &elite = AddUnseen(&E::isElite), &other = AddUnseen();
  for (const auto& [enemy, health, left] :
       {std::tuple(&boss, 100, 99), {&boss, 99, 0}, {&elite, 199, 0}, {&other, 5, 4}}) {
    enemy->ReplaceHealth(health);
    Hurt(*enemy, 1);
    EXPECT_EQ(enemy->health().value, left);
  }
}

// ---- What is seen

class SeenDamageTest : public RunGame {
 protected:
  static const WorldText* Shown() {
    const SceneObject* object = SceneObject::Find("run/visuals/floating-text");
    return object ? object->Get<WorldText>() : nullptr;
  }
};

TEST_F(SeenDamageTest, AHitIsSeenInItsFrame) {
  Play();
  Disarm();
  E &foe = AddCreature({4, 0, 0}), &other = AddCreature({-4, 0, 0});
  Step(2);
  struct Case {
    double damage;
    bool isCrit, isDoubled;
    const char* text;
    Color color;
  };
  const Case cases[] = {{0.5, false, false, "0", {1, 1, 1, 1}},
                        {1234, true, false, "1K", {0.99f, 0.75f, 0.07f, 1}},
                        {56, true, true, "56", {1, 0, 0, 1}}};
  for (const Case& each : cases) {
    game.isDoubleDamageBuff(each.isDoubled);
    other.ReplaceDamaged(0, false);  // it only flashes
    foe.ReplaceDamaged(each.damage, each.isCrit);
    Step();
    ASSERT_TRUE(Shown());
    EXPECT_EQ(Shown()->text, each.text);
    EXPECT_EQ(Shown()->color, each.color);
    EXPECT_GT(foe.emission().value, 0.9f);
    EXPECT_GT(other.emission().value, 0.9f);
    StepSeconds(0.75);
    EXPECT_FALSE(Shown());
  }
}

TEST_F(SeenDamageTest, NumbersDoNotCoverEachOther) {
  Play();
  Disarm();
  std::vector<E*> crowd;
  for (int i = 0; i < 40; i++) crowd.push_back(&AddCreature({4 + 0.1f * static_cast<float>(i % 5), 0, 0}));
  Step(5);
  const auto hurt = [&](double damage) {
    for (E* each : crowd) each->ReplaceDamaged(damage, false);
    Step();
    std::vector<Vec2> places;
    for (const SceneObject* root : Scene::Active()->Roots()) {
      if (root->Get<WorldText>() && root->IsActive()) places.emplace_back(root->Position());
    }
    return places;
  };
  const std::vector<Vec2> places = hurt(10);
  EXPECT_GT(places.size(), 1);
  for (const Vec2 each : places) {
    const auto isNear = [each](Vec2 other) {
      return std::abs(other.x - each.x) < 1.2f && std::abs(other.y - each.y) < 0.7f;
    };
    EXPECT_EQ(std::ranges::count_if(places, isNear), 1);
  }
  EXPECT_GT(hurt(50).size(), places.size());  // much larger ones are shown all the same
  EXPECT_EQ(crowd[7]->health().value, 1e6 - 60);
}

TEST_F(SeenDamageTest, TheHeroFlinchesAlsoInACrowd) {
  Play();
  const Ref<Animator> animator = hero().animator().value;
  std::string states;
  for (int frame = 0; frame < 25; frame++) {
    hero().ReplaceDamaged(0.1, false);
    Step();
    states += animator->IsPlaying("Damage") ? 'x' : '.';
  }
  EXPECT_TRUE(states.starts_with("x")) << states;
  EXPECT_GT(std::ranges::count(states, '.'), 1) << states;  // he is through with it, and starts anew
}

}  // namespace
