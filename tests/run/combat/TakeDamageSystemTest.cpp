/*
 * Checks what a hit does, first with TakeDamageSystem alone and then in the running game. In the
 * first part, Hurt puts damage on the hero or an enemy, runs one pass and measures the health
 * lost; a table of cases covers shields, dodges, multipliers and executions. The second part steps
 * through frames and looks at what appears: floating numbers, flashes and the hero's animation.
 */
#include <functional>

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/device/Haptics.h"
#include "engine/world/Animator.h"
#include "engine/world/WorldText.h"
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

  double Hurt(E& target, double damage) {  // the health that a hit costs the target
    const double before = target.health().value;
    target.ReplaceDamaged(damage, false);
    Pass();
    // A hit that the pass leaves on the target is taken off, so that the next call begins without
    // it.
    if (target.hasDamaged()) target.RemoveDamaged();
    return before - target.health().value;
  }
  E& AddUnseen(Flag rank = &E::isEnemy) {
    E& enemy = AddEnemy({3, 0, 0}, 1000);
    enemy.isOutOfSight(true);
    (enemy.*rank)(true);
    return enemy;
  }
};

// Given a hit: what it costs of the hero's 100 health, or of an enemy's 1000.
struct DamageCase {
  const char* name;
  void (E::*rank)(bool);  // the rank of the enemy; none: the hero is hit
  double damage, lost;
  std::function<void(GameContext& game, E& target)> given = [](GameContext&, E&) {};
};
class DamageTest : public TakeDamageSystemTest, public testing::WithParamInterface<DamageCase> {};

TEST_P(DamageTest, CostsHealth) {
  const DamageCase& each = GetParam();
  for (int i = 0; i < 9; i++) game.CreateEntity()->isSkill(true);  // as many passive skills as there can be
  E& target = each.rank ? AddUnseen(each.rank) : hero;
  each.given(game, target);
  SaveLoadManager::LoadSavable<SettingsSaveData>(true)->hapticDisabled = false;
  int knocks = 0;
  Haptics::OnPlay().Add({}, [&knocks](HapticPreset) { knocks++; });
  EXPECT_NEAR(Hurt(target, each.damage), each.lost, 1e-4);
  // Only a hit that takes health from the hero is felt: one that is dodged or held by a shield
  // gives no knock and isn't remembered as the last damage. The bool compares as 0 or 1, so a
  // second knock would fail too.
  const bool isFelt = !each.rank && each.lost > 0;
  EXPECT_EQ(knocks, isFelt);
  EXPECT_EQ(state.hasLastDamaged(), isFelt);
  // ShieldThatHolds gets here with 30 - 20 = 10. A shield that is used up, as in
  // ShieldThenReduction, has to be removed, since one left at 0 would fail.
  if (hero.hasShield()) EXPECT_EQ(hero.shield().value, 10);
}

constexpr void (E::*kEnemy)(bool) = &E::isEnemy;
constexpr void (E::*kBoss)(bool) = &E::isBoss;
constexpr void (E::*kElite)(bool) = &E::isElite;

INSTANTIATE_TEST_SUITE_P(
    OnTheHero, DamageTest,
    testing::Values(
        DamageCase{"Plain", nullptr, 30, 30}, DamageCase{"NoMoreThanHeHas", nullptr, 300, 100},
        DamageCase{"ShieldThenReduction", nullptr, 100, 56,
                   [](GameContext&, E& hero) {
                     // The shield takes its 30 first and the reduction works on the rest: (100 -
                     // 30) * 0.8 = 56. The other way round it would be 80 - 30 = 50.
                     hero.AddShield(30);
                     hero.ReplaceDamageReduction(0.2f);
                   }},
        DamageCase{"ShieldThatHolds", nullptr, 20, 0, [](GameContext&, E& hero) { hero.AddShield(30); }},
        DamageCase{"Dodged", nullptr, 30, 0, [](GameContext&, E& hero) { hero.ReplaceDodge(1); }},
        DamageCase{"Invulnerable", nullptr, 30, 0, [](GameContext&, E& hero) { hero.AddInvulnerable(0, 100); }},
        DamageCase{"Rushing", nullptr, 30, 0, [](GameContext&, E& hero) { hero.isInfernoRushing(true); }},
        DamageCase{"FastInHisBoots", nullptr, 50, 48, [](GameContext& game, E&) { game.hasBoot2_2(true); }}),
    [](const auto& info) { return info.param.name; });

// The nine passive skills exist in every case but count only with a perk: 1% for each with the
// ring makes 109, 3% for each with Dived_2 makes 127. Plain has them too and stays at 100.
INSTANTIATE_TEST_SUITE_P(
    OnEnemies, DamageTest,
    testing::Values(
        DamageCase{"Plain", kEnemy, 100, 100},
        DamageCase{"BootsAgainstTheFast", kEnemy, 100, 100, [](GameContext& game, E&) { game.hasBoot4_2(true); }},
        DamageCase{"BootsAgainstTheSlowed", kEnemy, 100, 115,
                   [](GameContext& game, E& enemy) {
                     game.hasBoot4_2(true);
                     enemy.AddSlowed(100);
                   }},
        DamageCase{"TwoPerksAgainstTheSlowed", kEnemy, 100, 132.25,
                   [](GameContext& game, E& enemy) {
                     // Perks multiply: 100 * 1.15 * 1.15 = 132.25, where adding them up would give
                     // 130.
                     game.hasBoot4_2(true);
                     game.hasVaverov_2(true);
                     enemy.AddSlowed(100);
                   }},
        DamageCase{"FarAndClose", kEnemy, 100, 180,
                   [](GameContext&, E& enemy) {
                     // Again a product, 1.2 * 1.5 = 1.8; the sum of the extra parts would give
                     // 170.
                     enemy.AddDistanceDamageMultiplier(1.2f);
                     enemy.AddCloseDamageMultiplier(0, 1.5f);
                   }},
        DamageCase{"ByAHurtHero", kEnemy, 100, 140,
                   [](GameContext& game, E&) { game.playerEntity()->AddMissingHpDamageMultiplier(1.4f); }},
        DamageCase{"RingForNinePassiveSkills", kEnemy, 100, 109, [](GameContext& game, E&) { game.hasRing2_1(true); }},
        DamageCase{"HeroForNinePassiveSkills", kEnemy, 100, 127, [](GameContext& game, E&) { game.hasDived_2(true); }},
        DamageCase{"Untargetable", kEnemy, 100, 0, [](GameContext&, E& enemy) { enemy.isUntargetable(true); }},
        DamageCase{"NoEnemy", kEnemy, 100, 0, [](GameContext&, E& thing) { thing.isEnemy(false); }},
        DamageCase{"ByADeadHero", kEnemy, 100, 0, [](GameContext& game, E&) { game.playerEntity()->isDead(true); }},
        DamageCase{"BossWithATenthLeft", kBoss, 1, 1,
                   [](GameContext& game, E& boss) {
                     // The talent's 10 is a percentage of the boss's full 1000, so the limit is
                     // 100. The health before the hit decides and has to lie below the limit: from
                     // 100 the hit leaves 99, yet the boss only loses 1.
                     game.ReplaceTalentCoupDeGrace(10);
                     boss.ReplaceHealth(100);
                   }},
        DamageCase{"BossWithLessIsExecuted", kBoss, 1, 90,
                   [](GameContext& game, E& boss) {
                     game.ReplaceTalentCoupDeGrace(10);
                     boss.ReplaceHealth(90);
                   }},
        DamageCase{"EliteIsExecuted", kElite, 1, 199,
                   [](GameContext& game, E& elite) {
                     // Mercy does for elites what the other talent does for bosses: 20% of 1000 is
                     // 200, and 199 lies below it, so a hit of 1 takes all that is left.
                     game.ReplaceTalentMercy(20);
                     elite.ReplaceHealth(199);
                   }},
        DamageCase{"OthersAreNot", kEnemy, 1, 1,
                   [](GameContext& game, E& enemy) {
                     game.ReplaceTalentCoupDeGrace(10);
                     game.ReplaceTalentMercy(20);
                     enemy.ReplaceHealth(5);
                   }}),
    [](const auto& info) { return info.param.name; });

TEST_F(TakeDamageSystemTest, AnyHitOverchargesTheHero) {
  game.ReplaceOverchargeDuration(5);
  game.hasRing5_3(true);
  // A sure dodge keeps the hit from costing health, but not from overcharging him.
  hero.ReplaceDodge(1);
  Hurt(hero, 10);
  // The hit comes at time 10, so an overcharge of 5 seconds ends at 15.
  EXPECT_EQ(game.overchargedBuffEntity()->endTime().value, 15);
  EXPECT_EQ(hero.invulnerable().duration, 2);
  // Taken off so that the next hit can show that a running overcharge doesn't grant it anew.
  hero.RemoveInvulnerable();
  Hurt(hero, 10);
  EXPECT_FALSE(hero.hasInvulnerable());
  game.isOverchargedBuff(false);
  game.isOverchargedCooldown(true);  // the hero has to rest before the next overcharge
  Hurt(hero, 10);
  EXPECT_FALSE(game.isOverchargedBuff());
}

// One hit in five makes the aura burst.
TEST_F(TakeDamageSystemTest, OnlyAFrostAuraThatIsSpentBurstsAtHits) {
  game.isUlti(true);
  E& ulti = *game.ultiEntity();
  ulti.isUltiFrostAura(true);
  const auto bursts = game.GetGroup(GameMatcher::FrostAuraExplode);
  // The rows are: too few stars, enough stars with the aura still ready, and enough stars with the
  // aura spent. The bursting row has to be last, because bursts add up over the rows and would
  // spoil a later one that expects none.
  for (const auto& [stars, isReady, isBursting] : {std::tuple(2, false, false), {3, true, false}, {3, false, true}}) {
    ulti.ReplaceUltiStar(stars);
    ulti.isReady(isReady);
    // At one in five, the chance that 100 hits bring no burst is 0.8^100, about 2 in ten billion.
    for (int i = 0; i < 100; i++) {
      // Without this, 100 hits of 1 would use up all his health.
      hero.ReplaceHealth(100);
      Hurt(hero, 1);
    }
    EXPECT_EQ(bursts.Count() > 0, isBursting) << stars;
  }
}

TEST_F(TakeDamageSystemTest, OverchargedTheHeroIsNoLessSafeThanBefore) {
  game.ReplaceOverchargeDuration(5);
  game.hasRing5_3(true);
  hero.AddInvulnerable(state.time().value, 10);
  // An overcharge brings 2 seconds of invulnerability, which must not replace the 10 he already
  // has.
  Hurt(hero, 10);
  EXPECT_EQ(hero.invulnerable().duration, 10);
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
    float size;
  };
  // The last row has both flags, and the look of doubled damage wins over that of a crit: red and
  // size 1 instead of orange and 1.2. Thousands are shortened, 1234 to 1K, and a half is shown as
  // 0.
  const Case cases[] = {{0.5, false, false, "0", {1, 1, 1, 1}, 0.8f},
                        {1234, true, false, "1K", {0.99f, 0.75f, 0.07f, 1}, 1.2f},
                        {140, true, true, "140", {1, 0, 0, 1}, 1}};
  for (const Case& each : cases) {
    game.isDoubleDamageBuff(each.isDoubled);
    StepSeconds(1.5);                // the word of the last hit has gone
    other.ReplaceDamaged(0, false);  // a hit without damage: the target only flashes
    foe.ReplaceDamaged(each.damage, each.isCrit);
    Step();
    ASSERT_TRUE(Shown());
    const float y = Shown()->Object().Position().y;
    EXPECT_EQ(Shown()->text, each.text);
    EXPECT_EQ(Shown()->color, each.color);
    EXPECT_GT(foe.emission().value, 0.9f);
    EXPECT_GT(other.emission().value, 0.9f);
    StepSeconds(0.43);
    EXPECT_NEAR(Shown()->Object().LocalScale().x, each.size, 0.01f);
    EXPECT_GT(Shown()->Object().Position().y, y + 0.4f) << "it rises";
    StepSeconds(0.32);
    EXPECT_FALSE(Shown());
  }
}

TEST_F(SeenDamageTest, NumbersDoNotCoverEachOther) {
  Play();
  Disarm();
  std::vector<E*> crowd;
  // Forty targets stand within 0.4 units, closer than two numbers side by side may be, so their
  // numbers compete for places.
  for (int i = 0; i < 40; i++) crowd.push_back(&AddCreature({4 + 0.1f * static_cast<float>(i % 5), 0, 0}));
  Step(5);
  const auto chance = engine::Random::State();
  for (const char* damage : {"10", "50"}) {  // much larger numbers take the place of others
    for (E* each : crowd) each->ReplaceDamaged(std::stod(damage), false);
    Step();
    std::vector<Vec2> places;
    for (const SceneObject* root : Scene::Active()->Roots()) {
      const auto* number = root->IsActive() ? root->Get<WorldText>() : nullptr;
      if (!number) continue;
      // In the second round this also proves that no 10 is left among the visible numbers.
      EXPECT_EQ(number->text, damage);
      places.emplace_back(root->Position());
    }
    EXPECT_GT(places.size(), 1);
    for (const Vec2 each : places) {
      const auto isNear = [each](Vec2 other) {
        return std::abs(other.x - each.x) < 1.6f && std::abs(other.y - each.y) < 0.7f;
      };
      // Each place finds itself, so 1 means that no other number lies within 1.6 sideways and 0.7
      // up or down.
      EXPECT_EQ(std::ranges::count_if(places, isNear), 1);
    }
  }
  EXPECT_EQ(engine::Random::State(), chance);  // drawing numbers for looks would change recorded runs
  // Both hits count, 10 + 50 off a million, whether or not this creature's number found a place.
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
  EXPECT_GT(std::ranges::count(states, '.'), 10) << states;  // a hero under constant hits isn't white all the time
  // After the pauses counted above, an x at the end means that the flinch began again under the
  // same stream of hits.
  EXPECT_TRUE(states.ends_with("x")) << states;
}

}  // namespace
