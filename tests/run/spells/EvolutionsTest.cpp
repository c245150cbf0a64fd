#include "player/skills/EntityUtils.h"
#include "run/RunGame.h"
#include "run/spells/Evolutions.h"
#include "run/spells/SpellTest.h"

using enum SkillType;

namespace {

class EvolutionsTest : public SpellTest {
 protected:
  EvolutionsTest() {
    Use<ActiveSkillLevelUpSystem, CheckEvolveReadySystem, SetEvolvedSystem, ActiveSkillEvolvedSystem>();
  }
  GameEntity& AddEvolution(SkillType type, const GameEntity& x, const GameEntity& y) {
    GameEntity& evolution = *game.CreateEntity();
    evolution.isEvolveSkill(true);
    evolution.AddId(evolution.creationIndex());
    evolution.AddEvolveLinks({x.id().value, y.id().value});
    evolution.AddName(EntityUtils::SkillTypeToString(type));
    EntityUtils::GetEntitySkillAction(type)(evolution);
    return evolution;
  }
};

TEST_F(EvolutionsTest, TwoSpellsOfTheSixthLevelCanBeFused) {
  ActiveSkillData& seven = Define(FIREBALL);
  seven.maxLevel = 7;
  seven.critChance.Add(5);
  seven.UpdateData();
  const struct {
    const char* name;
    int first, second;
    bool isReady;
  } cases[] = {{"one lacks a level", 5, 4, false},
               {"the other one does", 4, 5, false},
               {"one is beyond it", 5, 6, false},
               {"both have reached it", 5, 5, true}};
  GameEntity &a = AddSkill(FROSTBOLT), &b = AddSkill(FIREBALL);
  const GameEntity& both = AddEvolution(FROSTFIREBOLT, a, b);
  for (const auto& each : cases) {
    a.ReplaceLevel(each.first);
    b.ReplaceLevel(each.second);
    Pass();
    EXPECT_EQ(both.isEvolveReady(), each.isReady) << each.name;
  }
  EXPECT_FALSE(both.hasLastActiveTime());
}

TEST_F(EvolutionsTest, AWeaponReadiesNothing) {
  const GameEntity &a = AddSkill(FROSTBOLT, 5), &b = AddSkill(FIREBALL, 5);
  GameEntity& weapon = AddSkill(STAFF, 4);
  Pass();
  const GameEntity& both = AddEvolution(FROSTFIREBOLT, a, b);
  weapon.ReplaceLevel(5);
  Pass();
  EXPECT_FALSE(both.isEvolveReady());
}

// The shield of a hero who rides is larger while it isn't fused.
TEST_F(EvolutionsTest, AFusedFrostShieldHasItsOwnSize) {
  hero.AddMountAnimator(nullptr);
  const GameEntity &shield = AddSkill(FROSTSHIELD, 5), &nova = AddSkill(FROSTNOVA, 5);
  GameEntity& evolution = AddEvolution(FREEZINGBARRAGE, shield, nova);
  Pass();
  EXPECT_EQ(shield.size().value, 1.5f);
  evolution.isEvolved(true);
  Pass();
  EXPECT_EQ(shield.size().value, 1);
}

TEST_F(EvolutionsTest, AFusedSpellIsGoneForOtherEvolutions) {
  GameEntity &a = AddSkill(FROSTBOLT, 5), &b = AddSkill(FIREBALL, 5), &c = AddSkill(FROSTORBS, 5);
  GameEntity &taken = AddEvolution(FROSTFIREBOLT, a, b), &other = AddEvolution(BOLTOFORBS, a, c);
  const GameEntity& third = AddEvolution(CIRCLEOFFIREBALLS, c, b);
  Pass();
  EXPECT_TRUE(taken.isEvolveReady() && other.isEvolveReady() && third.isEvolveReady());
  a.ReplaceSize(9);
  taken.isEvolved(true);
  Pass();
  EXPECT_TRUE(a.isEvolved() && b.isEvolved() && !c.isEvolved());
  EXPECT_EQ(a.size().value, 1);
  EXPECT_EQ(taken.lastActiveTime().value, 0);
  EXPECT_EQ(GetEntityWithId(state, taken.dpsMeterId().value)->name().value, "FrostfireBolt");
  EXPECT_FALSE(other.isEvolveReady() || third.isEvolveReady());
  c.ReplaceLevel(5);
  Pass();
  EXPECT_FALSE(other.isEvolveReady() || third.isEvolveReady());
}

// A barrage sends nine missiles one after another. After a fusion only the new spell sends objects.
TEST_F(EvolutionsTest, WhatTheTwoHadStillToSendOutNeverComes) {
  GameEntity &a = AddSkill(ARCANEBARRAGE, 5), &b = AddSkill(FROSTNOVA, 5), &other = AddSkill(FIREBALL, 5);
  GameEntity& evolution = AddEvolution(FREEZINGBARRAGE, a, b);
  Pass();
  const float later = state.time().value + 1;
  const GameEntity &missile = Spell(a).Create({}, later), &ball = Spell(other).Create({}, later);
  evolution.isEvolved(true);
  Pass();
  EXPECT_TRUE(missile.gettingDestroyed());
  EXPECT_FALSE(ball.gettingDestroyed());
}

// Projectiles end by themselves.
TEST_F(EvolutionsTest, WhatTheTwoHeldOnToEndsWithThem) {
  const std::pair<SkillType, bool> spells[] = {{ARCANEBEAM, true},  {FIREBREATH, true}, {CHANNELLIGHTNING, true},
                                               {FROSTSHIELD, true}, {FIREBALL, false},  {METEOR, false}};
  for (const auto& [type, isHeld] : spells) {
    GameEntity &a = AddSkill(type, 5), &b = AddSkill(FROSTNOVA, 5);
    GameEntity& evolution = AddEvolution(FREEZINGBARRAGE, a, b);
    Pass();
    const GameEntity& sent = Spell(a).Put({.hasBody = false}, {});
    evolution.isEvolved(true);
    Pass();
    EXPECT_EQ(sent.gettingDestroyed(), isHeld) << engine::EnumName(type);
  }
}

TEST_F(RunGame, AFusedSpellHasTheElementsOfBoth) {
  KnowEverySpell();
  Play();
  const auto all = game.GetGroup(GameMatcher::EvolveSkill);
  EXPECT_GT(all.Count(), 20);
  for (GameEntity* fused : all.All()) {
    const Spell pair(*fused);
    for (const auto& element : {GameMatcher::Fire, GameMatcher::Frost, GameMatcher::Arcane, GameMatcher::Lightning}) {
      const auto has = [&](const GameEntity& skill) { return skill.HasComponent(element.index); };
      EXPECT_EQ(has(*fused), has(pair.Source(0)) || has(pair.Source(1))) << fused->name().value;
    }
  }
}

}  // namespace
