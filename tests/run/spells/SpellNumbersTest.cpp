#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "player/config/GameSettings.h"
#include "player/config/RemoteFeatures.h"
#include "run/RunGame.h"
#include "run/enemies/EnemyDataSO.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

// The designers' numbers, tried out.
class SpellNumbersTest : public RunGame {
 protected:
  // What one spell alone does, while the hero walks about in a crowd that never gets smaller.
  double DamagePerSecond(SkillType type, int level) {
    CloseAndStartAgain();
    Saved<GameStateSaveData>().available = false;  // or he goes on with the last run
    Play();
    Disarm();
    M::Of flag = *EntityUtils::SkillTypeToGameMatcher(type);
    GameEntity& skill = *game.GetGroup(flag.AllOf({M::Active})).Single();
    skill.isDead(false);
    skill.ReplaceLevel(level);
    Press({400, 500});
    for (float time = 0; time < kSeconds; time += 0.02f) {
      hero().ReplaceHealth(hero().maxHealth().value);
      hero().ReplaceLevel(0);
      KeepCrowd(15 + 9 * level, 20 + 15 * level);  // the longer a run lasts …
      Steer(time);
    }
    Release({400, 500});
    return GetEntityWithId(state, skill.dpsMeterId().value)->damage().value / kSeconds;
  }

  void KeepCrowd(int count, double health) {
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

  // He goes for a second, stands for half of one, and turns.
  static void Steer(float time) {
    const float way = 1.9f * std::floor(time / 1.5f), push = std::fmod(time, 1.5f) < 1 ? 80 : 0;
    Move(Vec2(400, 500) + push * Vec2(std::cos(way), std::sin(way)));
  }

  static constexpr float kSeconds = 60;
};

// The health of enemies grows with the number of levels that a hero can have by then.
TEST_F(SpellNumbersTest, EachLevelOfASpellIsWorthTheSame) {
  // Damage a second of each level, for an attack of 30. It grows, since all of them hit more in a larger crowd.
  constexpr std::pair<int, double> worths[] = {{0, 19}, {2, 28}, {5, 35}};
  const auto skills = SaveLoadManager::Refs().skillSettings.skillsDictionary;
  const auto spells = SaveLoadManager::remoteSpellData().spells.Copy();
  for (const auto& [stage, types] : spells) {
    for (const SkillType type : types) {
      const auto skill = engine::Assets::Load<ActiveSkillData>(skills.Get(type));
      for (int level = 0; level < skill->maxLevel; level++) EXPECT_NE(skill->GetDesc(level), "") << skill->id << level;
      for (const auto& [level, worth] : worths) {
        EXPECT_NEAR(DamagePerSecond(type, level) / (level + 1), worth, 10)
            << engine::EnumName(type) << ", level " << level + 1;
      }
    }
  }
}

}  // namespace
