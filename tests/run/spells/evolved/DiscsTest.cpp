#include <set>

#include "run/spells/MovingSpellTest.h"
#include "run/spells/SkillUpdates.h"
#include "run/spells/evolved/Discs.h"

using engine::Vec3;
using enum SkillType;

namespace {

class EvolvedDiscsTest : public MovingSpellTest {
 protected:
  GameEntity& AddPrey(float x, float y = 0) {
    GameEntity& enemy = AddClose(x, y);
    enemy.isCloseToPlayer(true);
    return enemy;
  }
};

TEST_F(EvolvedDiscsTest, RidersAreWhereTheirDiscsAre) {
  Use<DiscnadoActivationSystem, MeteoriteActivationSystem>();
  for (const auto& [evolved, rider] : {std::pair(DISCNADO, TORNADO), {METEORITE, METEOR}}) {
    for (GameEntity* old : game.GetGroup(GameMatcher::Projectile).Copy()) old->Destroy();
    GameEntity &disc = Learn(ARCANEDISC, 2), &second = Learn(rider, 1);
    Spell(disc).Put({.hasBody = false}, Vec3(0));  // an object of the old spell, which goes with it
    Fuse(evolved, disc, second);
    for (int i = 0; i < 4; i++) Go(0.1f);
    const std::vector<GameEntity*> discs = Objects(ARCANEDISC), riders = Objects(rider);
    ASSERT_EQ(discs.size(), 5);
    ASSERT_EQ(riders.size(), 5);
    discs[3]->rigidbody().value->SetPosition({7, 3});
    Go(0.01f);
    Go(0.01f);
    EXPECT_LT(glm::distance(PlaceOf(*riders[3]), PlaceOf(*discs[3])), 0.5f);
    disc.isDead(true);
  }
}

// Evolved spells stay for the whole run, in which the hero gets stronger.
TEST_F(EvolvedDiscsTest, RidersAndStrandsGrowWithTheHero) {
  Use<UpdateSkillDamagesSystem, DiscnadoActivationSystem, DiscOfChannelingActivationSystem,
      DiscOfChannelingCreationSystem>();
  for (const auto& [evolved, rider] : {std::pair(DISCNADO, TORNADO), {DISCOFCHANNELING, CHANNELLIGHTNING}}) {
    GameEntity &disc = Learn(ARCANEDISC, 2), &second = Learn(rider, 1);
    Fuse(evolved, disc, second);
    GoWithChannels(4, 0.01f);
    const GameEntity& object = *Objects(rider).at(0);
    const double before = object.damage().value;
    hero.ReplaceDamageMultiplier(2 * hero.damageMultiplier().value);
    GoWithChannels(1, 0.01f);
    EXPECT_DOUBLE_EQ(object.damage().value, 2 * before);
  }
}

// Of two enemies within reach the lightning takes the one to which it visibly leaps.
TEST_F(EvolvedDiscsTest, LightningLeapsFromADiscToWhomItDoesNotStandOn) {
  Use<DiscOfChannelingActivationSystem, DiscOfChannelingCreationSystem>();
  GameEntity& channel = Learn(CHANNELLIGHTNING, 1);
  Fuse(DISCOFCHANNELING, Learn(ARCANEDISC, 1), channel);
  GoWithChannels(4, 0.01f);
  GameEntity &below = AddPrey(6.5f), &away = AddPrey(11);
  for (GameEntity* disc : Objects(ARCANEDISC)) {
    disc->ReplaceTargetEntity(below.id().value);
    disc->rigidbody().value->SetPosition({6, 0});
    disc->ReplacePosition({6, 0, 0});
  }
  GoWithChannels(1, 0.01f);
  EXPECT_EQ(Objects(CHANNELLIGHTNING).at(0)->targetEntity().id, away.id().value);
}

// Half as many discs, and from each lightning to the two who are nearest to it.
TEST_F(EvolvedDiscsTest, EachDiscOfChannelingHoldsTwo) {
  Use<DiscOfChannelingActivationSystem, DiscOfChannelingCreationSystem>();
  GameEntity& channel = Learn(CHANNELLIGHTNING, 1);
  GameEntity& evolved = Fuse(DISCOFCHANNELING, Learn(ARCANEDISC, 3), channel);
  GoWithChannels(4, 0.01f);
  const std::vector<GameEntity*> discs = Objects(ARCANEDISC), strands = Objects(CHANNELLIGHTNING);
  ASSERT_EQ(discs.size(), 2);
  ASSERT_EQ(strands.size(), 4);
  EXPECT_EQ(evolved.dpsMeterId().value, strands[0]->dpsMeterId().value);
  EXPECT_NEAR(strands[0]->damage().value, 4, 1e-6);
  EXPECT_FALSE(strands[0]->hasTargetEntity());

  // One disc is on the left, the other on the right. The last enemy on the left is out of reach.
  GameEntity &left = AddPrey(-6), &left2 = AddPrey(-8), &far = AddPrey(-15, 5), &right = AddPrey(7);
  discs[0]->ReplaceTargetEntity(left.id().value);
  discs[1]->ReplaceTargetEntity(right.id().value);
  discs[0]->rigidbody().value->SetPosition({-6, 0});
  discs[1]->rigidbody().value->SetPosition({7, 0});
  for (GameEntity* disc : discs) disc->ReplacePosition(Vec3(PlaceOf(*disc), 0));
  GoWithChannels(100, 0.01f);
  const auto held = [](const GameEntity* strand) { return strand->targetEntity().id; };
  EXPECT_EQ(std::set({held(strands[0]), held(strands[1])}), std::set({left.id().value, left2.id().value}));
  EXPECT_EQ(std::set({held(strands[2]), held(strands[3])}), std::set({right.id().value}));  // no other enemy is near
  EXPECT_EQ(PendingDamage(far), 0);
  EXPECT_NEAR(PendingDamage(left2), 4 * 0.8, 0.9);  // 4 a second, after a fifth of one

  // Sparks of a disc without a target aren't shown.
  engine::SceneObject* const sparks = engine::SceneObject::Make("sparks");
  strands[0]->AddHitEffectObject(sparks);
  GoWithChannels(1, 0.01f);
  EXPECT_TRUE(sparks->IsActive());
  for (GameEntity* each : {&left, &left2, &far, &right}) each->gettingDestroyed(true), each->isCloseToPlayer(false);
  GoWithChannels(1, 0.01f);
  EXPECT_FALSE(sparks->IsActive());
}

}  // namespace
