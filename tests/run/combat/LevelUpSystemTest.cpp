#include "audio/game/PostedTest.h"
#include "base/sounds/SfxManager.h"
#include "ecs/Contexts.h"
#include "run/combat/LevelUpSystem.h"

// As heard, since each level gained at once would be told by a sound of its own.
class LevelUpSystemTest : public PostedTest {};

TEST_F(LevelUpSystemTest, SeveralLevelsAtOnceHealAndAreHeardOnce) {
  Contexts& contexts = Contexts::sharedInstance();
  LevelUpSystem system(contexts);
  contexts.game.ReplaceTalentRecuperate(10);
  GameEntity& hero = *contexts.game.CreateEntity();
  hero.isPlayer(true);
  hero.AddLevel(2);
  hero.AddMaxHealth(200);
  hero.AddHealed(3);
  hero.AddXpAmount(290);
  system.Execute();
  EXPECT_EQ(Posted(), "");
  hero.ReplaceXpAmount(290 + 250);
  system.Execute();
  EXPECT_EQ(hero.level().value, 5);
  EXPECT_EQ(hero.healed().value, 3 + 20);
  EXPECT_EQ(Posted(), SfxManager::GetCoreSfxName(CoreType::SpellUnlock));
}
