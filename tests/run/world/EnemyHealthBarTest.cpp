/*
 * Spawns an elite and a boss from their own data near an unarmed hero and follows the health bar
 * below each view through its whole life. One run serves all cases in turn, so a bar left over
 * from an earlier owner would show up in a later case. Each case checks the place of the bar
 * first, then how it follows the health, then that it goes with its owner.
 */
#include "run/RunGame.h"
#include "run/state/EnemyDataSO.h"
#include "run/world/EnemyHealthBar.h"

using engine::Vec3;

namespace {

class EnemyHealthBarTest : public RunGame {
 protected:
  // A million times the health and no damage keep stray hits from changing the outcome while the
  // bar is measured.
  GameEntity& Send(const char* kind) {
    GameEntity& enemy = *game.CreateEntity();
    enemy.AddInitialPosition(hero().position().value + Vec3(3, 6, 0));
    enemy.AddEnemyData(engine::Assets::Load<EnemyDataSO>(kind)->GetData());
    enemy.AddHealthMultiplier(1e6);
    enemy.AddDamageMultiplier(0);
    return enemy;
  }
  // Null both before the enemy has a view and when no bar hangs in it, so a caller can't tell the
  // two apart.
  static EnemyHealthBar* BarOf(const GameEntity& enemy) {
    return enemy.hasView() ? enemy.view().gameObject->GetInChildren<EnemyHealthBar>() : nullptr;
  }
};

// Under the ring on the ground, or under a boss's body, and no farther away. A bar that was somebody else's does so,
// too.
TEST_F(EnemyHealthBarTest, StandsBelowItsOwner) {
  Play();
  Disarm();
  const struct {
    const char* kind;
    bool isElite;
    float least, most;
  } cases[] = {{"enemies/kinds/elite-wolf", true, 2.3f, 3},
               {"enemies/kinds/mega-boss", false, 3, 4.5f},
               {"enemies/kinds/elite-wolf", true, 2.3f, 3}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.kind);
    GameEntity& enemy = Send(each.kind);
    enemy.isElite(each.isElite);
    enemy.isBossEncounter(!each.isElite);
    StepSeconds(0.5);
    const EnemyHealthBar* bar = BarOf(enemy);
    ASSERT_TRUE(bar);
    EXPECT_EQ(enemy.view().gameObject->GetAllInChildren<EnemyHealthBar>().size(), 1) << "the last one's is left";
    // Below means a negative y, hence the sign: an elite's bar at way.y = -2.5 lies within 2.3 and
    // 3.
    const Vec3 way = bar->visual->Position() - enemy.view().gameObject->Position();
    EXPECT_TRUE(-way.y > each.least && -way.y < each.most) << way.y;
    EXPECT_NEAR(way.x, 0, 0.01f);
    EXPECT_EQ(bar->fillImage->FillAmount(), 1);
    enemy.ReplaceHealth(enemy.maxHealth().value / 4);
    // The fill may take a moment to follow the health, so it is read only after 0.3 s.
    StepSeconds(0.3);
    EXPECT_NEAR(bar->fillImage->FillAmount(), 0.25f, 0.01f);
    enemy.ReplaceHealth(0);
    Step(2);
    EXPECT_FALSE(BarOf(enemy));
    StepSeconds(3);
  }
}

}  // namespace
