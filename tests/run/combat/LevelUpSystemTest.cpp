/*
 * Gives one hero ever new amounts of experience, runs the system once for each and checks his
 * level, his healing and the sound posted. The cases build on each other, since the level reached
 * in one is where the next begins.
 */
#include "audio/game/PostedTest.h"
#include "base/sounds/SfxManager.h"
#include "ecs/Contexts.h"
#include "run/combat/LevelUpSystem.h"

// As heard, since each level gained at once would be told by a sound of its own.
class LevelUpSystemTest : public PostedTest {};

TEST_F(LevelUpSystemTest, ExperienceBecomesLevels) {
  Contexts& contexts = Contexts::sharedInstance();
  LevelUpSystem system(contexts);
  contexts.game.ReplaceTalentRecuperate(10);
  GameEntity& hero = *contexts.game.CreateEntity();
  hero.isPlayer(true);
  hero.AddLevel(0);
  hero.AddMaxHealth(200);
  const struct {
    const char* name;
    float xp;
    int level;
    bool isNew, isBlocked;
  } cases[] = {{"hardly enough for the next", 99.5f, 0, false, false},
               {"just enough", 100, 1, true, false},
               {"one more", 290, 2, true, false},
               {"several at once heal and are heard once", 290 + 250, 5, true, false},
               {"none after the last boss", 1000, 5, false, true},
               {"no end of them, as only a damaged save has", 1e12f, 999, true, false}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    // A healing of 3 already waits, so the system must add to it and not replace it.
    hero.ReplaceHealed(3);
    hero.isLevelupBlocked(each.isBlocked);
    hero.ReplaceXpAmount(each.xp);
    system.Execute();
    EXPECT_EQ(hero.level().value, each.level);
    // The talent heals 10 percent of 200, so 20, and only once even when three levels are gained
    // together.
    EXPECT_EQ(hero.healed().value, each.isNew ? 3 + 20 : 3);
    EXPECT_EQ(Posted(), each.isNew ? SfxManager::GetCoreSfxName(CoreType::SpellUnlock) : "");
  }
}
