#include "run/SpellTrial.h"

#include "ecs/Contexts.h"
#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "run/enemies/EnemyDataSO.h"

using M = GameMatcher;

void SpellTrial::Disarm() {
  for (GameEntity* skill :
       Contexts::sharedInstance().game.GetGroup(M::Active.AnyOf({M::Skill, M::InitialSkill})).All()) {
    skill->isDead(true);
  }
}

GameEntity& SpellTrial::Arm(SkillType spell, int level) {
  Disarm();
  M::Of flag = *EntityUtils::SkillTypeToGameMatcher(spell);
  GameEntity& skill = *Contexts::sharedInstance().game.GetGroup(flag.AllOf({M::Active})).Single();
  skill.isDead(false);
  skill.ReplaceLevel(level);
  return skill;
}

void SpellTrial::KeepCrowd(int level, bool isHorde) {
  GameContext& game = Contexts::sharedInstance().game;
  const int count = (isHorde ? 4 : 1) * (15 + 9 * level);
  const double health = 20 + 15 * level;
  const auto kind = engine::Assets::Load<EnemyDataSO>("enemies/kinds/walker")->GetData();
  for (int i = game.GetGroup(M::EnemyData.NoneOf({M::Destroyed})).Count(); i < count; i++) {
    GameEntity& enemy = *game.CreateEntity();
    enemy.AddEnemyData(kind);
    enemy.AddHealthMultiplier(engine::Random::Range(0.5f, 1.5f) * health / static_cast<double>(kind->baseHealth));
    enemy.AddDamageMultiplier(0);
    enemy.AddXpAmount(0);
    enemy.AddEnemyChapterIndex(0);
  }
}
