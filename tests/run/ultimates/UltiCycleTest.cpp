#include "Golden.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Random.h"
#include "player/heroes/HeroSettings.h"
#include "run/combat/CombatTest.h"
#include "run/ultimates/UltiCycle.h"
#include "run/ultimates/Ultimate.h"

namespace {

class UltiCycleTest : public CombatTest {
 protected:
  UltiCycleTest() {
    hero.AddUltiFillCount(0);
    hero.AddUltiUseCount(0);
    Use<CheckUltiCooldownSystem, OnUltiPressedSystem, OnUltiActivatedSystem, CheckUltiDurationSystem>();
    SetTime(0);
  }

  GameEntity& AddUlti(int charges, CombatTest::Flag kind = &GameEntity::isUltiSonicLance, int stars = 1) {
    game.isUlti(true);
    GameEntity& ulti = *game.ultiEntity();
    (ulti.*kind)(true);
    ulti.AddUltiStar(stars);
    ulti.AddLastActiveTime(0);
    ulti.AddCooldown(10);
    ulti.AddDuration(3);
    ulti.AddCount(0);
    ulti.AddMaxCharge(charges);
    return ulti;
  }
  void PassAt(float time) { SetTime(time), Pass(); }
  void PressAt(float time) {
    Contexts::sharedInstance().input.isUltiButtonPressed(true);
    PassAt(time);
    Contexts::sharedInstance().input.isUltiButtonPressed(false);
  }
};

TEST_F(UltiCycleTest, ItIsFullAfterAWholeCooldownAndChargesAnewFromThePress) {
  GameEntity& ulti = AddUlti(1);
  PressAt(10);  // a press at exactly that time is too early
  EXPECT_FALSE(ulti.isReady() || ulti.isActive());
  PassAt(10.1f);
  EXPECT_TRUE(ulti.isReady() && ulti.isMaxed());
  PassAt(40);
  EXPECT_EQ(ulti.count().value, 1);
  PressAt(50);
  EXPECT_TRUE(ulti.isActive());
  EXPECT_FALSE(ulti.isReady() || ulti.isMaxed());
  PassAt(53);
  EXPECT_TRUE(ulti.isActive());
  PassAt(53.1f);
  EXPECT_FALSE(ulti.isActive());
  PassAt(60);
  EXPECT_FALSE(ulti.isReady());
  PassAt(60.1f);
  EXPECT_TRUE(ulti.isReady());
  EXPECT_EQ(hero.ultiFillCount().value, 2);
  EXPECT_EQ(hero.ultiUseCount().value, 1);
}

TEST_F(UltiCycleTest, APressBeforeItIsFullLeavesTheNextChargeItsTime) {
  GameEntity& ulti = AddUlti(3);
  PassAt(10.5f);
  PassAt(21);
  EXPECT_EQ(ulti.count().value, 2);
  PressAt(25);
  EXPECT_EQ(ulti.count().value, 1);
  EXPECT_TRUE(ulti.isReady());
  EXPECT_FALSE(ulti.isActive());  // the three seconds count from the last charge
  PassAt(31.1f);
  EXPECT_EQ(ulti.count().value, 2);
}

TEST_F(UltiCycleTest, APressWhileItActsSpendsNothing) {
  GameEntity& ulti = AddUlti(2);
  PassAt(10.1f);
  PassAt(20.3f);
  PressAt(25);
  PressAt(26);
  EXPECT_TRUE(ulti.isActive());
  EXPECT_EQ(ulti.count().value, 1);
  EXPECT_EQ(hero.ultiUseCount().value, 2);
}

// A hero who revives keeps his charge.
TEST_F(UltiCycleTest, WhoLiesThereFiresNothing) {
  GameEntity& ulti = AddUlti(1);
  PassAt(10.1f);
  hero.isDead(true);
  PressAt(11);
  EXPECT_FALSE(ulti.isActive());
  EXPECT_EQ(ulti.count().value, 1);
  EXPECT_EQ(hero.ultiUseCount().value, 0);
  hero.isDead(false);
  PassAt(12);
  EXPECT_FALSE(ulti.isActive());
  PressAt(13);
  EXPECT_TRUE(ulti.isActive());
}

TEST_F(UltiCycleTest, AFrostAuraWithAllStarsKeepsOneChargeInFive) {
  for (const auto& [stars, least, most] : {std::tuple(4, 0, 0), {5, 150, 250}}) {
    if (game.isUlti()) game.isUlti(false);
    GameEntity& ulti = AddUlti(1, &GameEntity::isUltiFrostAura, stars);
    int kept = 0;
    for (int i = 0; i < 1000; i++) {
      ulti.ReplaceCount(1), ulti.isReady(true), ulti.isMaxed(true);
      PressAt(20);
      kept += ulti.isReady() && ulti.isMaxed() && ulti.count().value == 1;
      ulti.isActive(false);
    }
    EXPECT_TRUE(kept >= least && kept <= most) << kept;
  }
}

// The first shot thrown back halves the cooldown, but not the time that the ultimate lasts.
TEST_F(UltiCycleTest, ACounterspellGoesOnAfterItsFirstShot) {
  GameEntity& ulti = AddUlti(1, &GameEntity::isUltiCounterspell, 5);
  ulti.isActive(true);
  ulti.isCooldownHalved(true);
  ulti.ReplaceLastActiveTime(20 - 5);
  PassAt(22.9f);
  EXPECT_TRUE(ulti.isActive());
  PassAt(23.1f);
  EXPECT_FALSE(ulti.isActive());
}

TEST_F(UltiCycleTest, DesignersAndStarsBringCharges) {
  const struct {
    UltiType type;
    int additional, stars, charges;
  } cases[] = {{UltiType::DivinePalm, 1, 1, 2},
               {UltiType::DivinePalm, 1, 3, 3},
               {UltiType::SonicLance, 0, 4, 1},
               {UltiType::SonicLance, 0, 5, 2}};
  for (const auto& each : cases) {
    Ultimate::Create(each.type, {.additionalCharge = each.additional}, each.stars);
    EXPECT_EQ(game.ultiEntity()->maxCharge().value, each.charges) << each.stars;
    game.ultiEntity()->Destroy();
  }
}

TEST_F(UltiCycleTest, AHeroWithoutOnePressesInVain) {
  PressAt(20);
  EXPECT_EQ(hero.ultiUseCount().value, 0);
}

// golden/ultimates.txt: each ultimate with each number of stars, with settings that only this test has.
TEST_F(UltiCycleTest, StarsBringWhatTheyPromise) {
  orvell::OrvellFramework::Settings().ultiDamageMultiplier = 100;
  std::string told;
  for (int i = 0; i < static_cast<int>(UltiType::none); i++) {
    const auto type = static_cast<UltiType>(i);
    told += fmt::format("{}\n", engine::EnumName(type));
    for (int stars = 0; stars <= 5; stars++) {
      const UltiData data{.damage = 100, .cooldown = 40, .duration = 5, .crit = 7, .additionalCharge = 1};
      Ultimate::Create(type, data, stars);
      GameEntity& ulti = *game.ultiEntity();
      told += fmt::format("  {} stars: damage {:.0f}, every {:.1f} s, size {:.1f}, {} at once, for {:.0f} s\n", stars,
                          ulti.damage().value, ulti.baseCooldown().value, ulti.size().value, ulti.maxCharge().value,
                          ulti.duration().value);
      ulti.Destroy();
    }
  }
  ExpectGolden("ultimates", told);
}

}  // namespace
