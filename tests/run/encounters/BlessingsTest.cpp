/*
 * Ends a zone of each blessing type beside the same hero, runs the system once and compares his
 * values, the floating text and the save record with a table.
 */
#include "base/save/SaveLoadManager.h"
#include "run/combat/CombatTest.h"
#include "run/encounters/Blessings.h"
#include "run/state/GameStateSaveData.h"

namespace {

class BlessingsTest : public CombatTest {};

// Given a hero with 40 of 100 health, and a damage bonus of 1.2: what he has of each shrine.
TEST_F(BlessingsTest, EachShrineHasABoonOfItsOwn) {
  Use<BlessingHitSystem>();
  const auto record = SaveLoadManager::LoadSavable<GameStateSaveData>(true);
  const struct {
    BlessingType type;
    float speed, damage, xp;
    double health, most;
    const char* told;
  } cases[] = {{BlessingType::SPEED, 1.3f, 1.2f, 0, 40, 100, "ingame_floating_speedShrine"},
               {BlessingType::LEVEL, 1, 1.2f, 200, 40, 100, ""},
               {BlessingType::HEALTH, 1, 1.2f, 0, 150, 150, "ingame_floating_healthShrine"},
               {BlessingType::DAMAGE, 1, 1.38f, 0, 40, 100, "ingame_floating_damageShrine"}};
  for (const auto& each : cases) {
    SCOPED_TRACE(engine::EnumName(each.type));
    // The hero is shared by all cases, so what the last blessing gave is taken back first.
    hero.ReplacePermaSpeed(1);
    hero.ReplaceBonusMovementSpeed(1);
    hero.ReplacePermaDamage(1);
    hero.ReplaceBonusDamageMultiplier(1.2f);
    hero.ReplaceXpAmount(0);
    hero.ReplaceHealth(40);
    hero.ReplaceMaxHealth(100);
    GameEntity& zone = Add({0, 0, 0});
    zone.AddBlessingType(each.type);
    zone.AddLinkedEntity(-1);
    // The boon is given as the zone ends, so it is marked before the pass.
    zone.gettingDestroyed(true);
    Pass();
    EXPECT_FLOAT_EQ(hero.bonusMovementSpeed().value, each.speed);
    EXPECT_FLOAT_EQ(hero.bonusDamageMultiplier().value, each.damage);
    EXPECT_EQ(hero.xpAmount().value, each.xp);
    EXPECT_EQ(hero.health().value, each.health);
    EXPECT_EQ(hero.maxHealth().value, each.most);
    const auto text = state.GetGroup(GameStateMatcher::Proc).Single();
    EXPECT_EQ(text ? text->proc().str : "", each.told);
    // Removed so that the next case finds its own text alone; the level blessing has none.
    if (text) text->Destroy();
  }
  EXPECT_TRUE(record->encounterDone);
}

}  // namespace
