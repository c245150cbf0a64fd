#include "run/combat/Hits.h"
#include "run/spells/SkillUpdates.h"
#include "run/spells/SpellTest.h"

using enum SkillType;

namespace {

class ActiveSkillLevelUpSystemTest : public SpellTest {
 protected:
  ActiveSkillLevelUpSystemTest() { Use<ActiveSkillLevelUpSystem>(); }
  GameStateEntity& MeterOf(const GameEntity& skill) { return *GetEntityWithId(state, skill.dpsMeterId().value); }
};

TEST_F(ActiveSkillLevelUpSystemTest, WritesTheLevelsStatisticsWithThoseOfTheHero) {
  ActiveSkillData& data = Define(FIREBALL);
  data.radius = 0.5f;
  data.projectile2PhysicsPrefabRef = "second";
  data.projectile3PhysicsPrefabRef = "third";
  data.upgrades = {{2, SkillUpgradeType::Damage, 4}, {3, SkillUpgradeType::Cooldown, 50}};
  data.UpdateData();
  hero.ReplaceDamageMultiplier(1.5);
  hero.ReplaceCooldownReduction(0.1f);
  hero.ReplaceCritChance(7);
  GameEntity& skill = AddSkill(FIREBALL);
  Pass();
  EXPECT_EQ(skill.damage().value, 15);
  EXPECT_FLOAT_EQ(skill.cooldown().value, 1.8f);
  EXPECT_EQ(skill.critChance().value, 7);
  EXPECT_EQ(skill.knockback().xValue, 3);
  EXPECT_EQ(skill.initialRadius().value, 0.5f);
  EXPECT_EQ(skill.projectile2PhysicsPrefab().value.Path(), "second");
  EXPECT_EQ(skill.projectile3PhysicsPrefab().value.Path(), "third");
  EXPECT_EQ(skill.duration().value, 4);
  EXPECT_FLOAT_EQ(skill.lastActiveTime().value, 10 - 1.8f);  // it casts at once: for this hero the cooldown is over
  EXPECT_FALSE(skill.isMaxed());

  data.knockback = 99;
  SetTime(11);
  skill.ReplaceLevel(5);
  Pass();
  EXPECT_EQ(skill.damage().value, 21);
  EXPECT_FLOAT_EQ(skill.cooldown().value, 0.9f);
  EXPECT_FLOAT_EQ(skill.lastActiveTime().value, 11 - 0.9f);
  EXPECT_EQ(skill.critChance().value, 12);
  EXPECT_EQ(skill.knockback().xValue, 3);
  EXPECT_TRUE(skill.isMaxed());
}

TEST_F(ActiveSkillLevelUpSystemTest, EachValueIsThatOfItsOwnName) {
  ActiveSkillData& data = Define(FIREBALL);
  data.radius = 1.5f, data.size[0] = 2.5f, data.duration[0] = 3.5f, data.speed[0] = 4.5f;
  data.projectileCount[0] = 5, data.pierceCount[0] = 6;
  data.projectilePhysicsPrefabRef = engine::AssetRef("first");
  data.projectile2PhysicsPrefabRef = engine::AssetRef("second");
  data.projectile3PhysicsPrefabRef = engine::AssetRef("third");
  const GameEntity& skill = AddSkill(FIREBALL);
  Pass();
  EXPECT_EQ(skill.initialRadius().value, 1.5f);
  EXPECT_EQ(skill.size().value, 2.5f);
  EXPECT_EQ(skill.duration().value, 3.5f);
  EXPECT_EQ(skill.speed().value, 4.5f);
  EXPECT_EQ(skill.projectileCount().value, 5);
  EXPECT_EQ(skill.pierceCount().value, 6);
  EXPECT_EQ(skill.projectilePhysicsPrefab().value.Path(), "first");
  EXPECT_EQ(skill.projectile2PhysicsPrefab().value.Path(), "second");
  EXPECT_EQ(skill.projectile3PhysicsPrefab().value.Path(), "third");
}

TEST_F(ActiveSkillLevelUpSystemTest, EachLevelHasADamageMeterOfItsOwn) {
  GameEntity& skill = AddSkill(TORNADO);
  skill.AddTotalDamageDone(1000);  // damage from before the run was continued
  Pass();
  GameStateEntity& first = MeterOf(skill);
  first.ReplaceDamage(50);
  SetTime(20);
  skill.ReplaceLevel(0);  // setting the same level again counts as a new one
  Pass();
  EXPECT_EQ(skill.totalDamageDone().value, 1050);
  EXPECT_EQ(first.endTime().value, 20);
  const GameStateEntity& second = MeterOf(skill);
  EXPECT_NE(&second, &first);
  EXPECT_TRUE(second.isDpsMeter());
  EXPECT_EQ(second.name().value, "Tornado");
  EXPECT_EQ(second.startTime().value, 20);
  EXPECT_EQ(second.damage().value, 0);

  // A projectile of the first cast is still flying.
  GameEntity& sent = AddAttack(30);
  sent.AddDpsMeterId(first.id().value);
  Hits::Strike(AddEnemy({3, 0, 0}), sent, 30);
  EXPECT_EQ(skill.totalDamageDone().value, 1080);
}

TEST_F(ActiveSkillLevelUpSystemTest, AWeaponDealsTwiceAsMuch) {
  const GameEntity& staff = AddSkill(STAFF);
  Define(STAFF).isInitialSkill = true;
  Pass();
  EXPECT_EQ(staff.damage().value, 20);
}

TEST_F(ActiveSkillLevelUpSystemTest, AnAuraIsItsOwnObject) {
  GameEntity& aura = AddSkill(LIGHTNINGAURA);
  GameEntity& bolt = AddSkill(FROSTBOLT);
  Pass();
  EXPECT_EQ(aura.prefab().name, "LightningAura");
  EXPECT_EQ(aura.physicsPrefab().value, aura.projectilePhysicsPrefab().value);
  EXPECT_TRUE(aura.hasPosition());
  EXPECT_FALSE(bolt.hasPrefab());
}

TEST_F(ActiveSkillLevelUpSystemTest, TheLastLevelOfASpellbookIsSeen) {
  GameEntity& book = AddSkill(SPELLBOOK, 4);
  engine::SceneObject* visual = engine::SceneObject::Make("book");
  engine::SceneObject* glow = engine::SceneObject::Make("glow", visual);
  glow->SetActive(false);
  book.AddVisual(visual);
  Pass();
  EXPECT_FALSE(glow->IsActive());
  book.ReplaceLevel(5);
  Pass();
  EXPECT_TRUE(glow->IsActive());
}

TEST_F(ActiveSkillLevelUpSystemTest, ObjectsThatLastKeepTheirShareWhenTheHeroChanges) {
  Use<UpdateSkillDamagesSystem>();
  GameEntity &orbs = AddSkill(FROSTORBS), &plain = AddAttack(10), &evolved = AddAttack(8), &other = AddAttack(10);
  Pass();
  plain.isFrostOrbs(true);
  evolved.isFrostOrbs(true);
  hero.ReplaceDamageMultiplier(3);
  Pass();
  EXPECT_EQ(orbs.damage().value, 30);
  EXPECT_EQ(plain.damage().value, 30);
  EXPECT_EQ(evolved.damage().value, 24);
  EXPECT_EQ(other.damage().value, 10);
}

TEST_F(ActiveSkillLevelUpSystemTest, ARidersShieldHasRoomForHisMount) {
  GameEntity& shield = AddSkill(FROSTSHIELD);
  Pass();
  EXPECT_EQ(shield.size().value, 1);
  hero.AddMountAnimator(nullptr);
  shield.ReplaceLevel(1);
  Pass();
  EXPECT_EQ(shield.size().value, 1.5f);
}

}  // namespace
