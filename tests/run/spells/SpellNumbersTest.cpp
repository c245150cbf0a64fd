#include "engine/content/Assets.h"
#include "player/config/GameSettings.h"
#include "player/config/RemoteFeatures.h"
#include "run/RunGame.h"
#include "run/spells/SpellTrial.h"

using engine::Vec2;

namespace {

// The designers' numbers, tried out.
class SpellNumbersTest : public RunGame {
 protected:
  // What one spell alone does, while the hero walks about in a crowd that never gets smaller.
  double DamagePerSecond(SkillType type, int level, bool isHorde = false) {
    CloseAndStartAgain();
    Saved<GameStateSaveData>().available = false;  // or he goes on with the last run
    Play();
    const GameEntity& skill = SpellTrial::Arm(type, level);
    Press({400, 500});
    const float seconds = level == 0 ? 240 : 60;  // few meet a spell in a small crowd
    for (float time = 0; time < seconds; time += 0.02f) {
      hero().ReplaceHealth(hero().maxHealth().value);
      hero().ReplaceLevel(0);
      SpellTrial::KeepCrowd(level, isHorde);
      Steer(time);
    }
    Release({400, 500});
    return GetEntityWithId(state, skill.dpsMeterId().value)->damage().value / seconds;
  }

  // He goes for a second, stands for half of one, and turns.
  static void Steer(float time) {
    const float way = 1.9f * std::floor(time / 1.5f), push = std::fmod(time, 1.5f) < 1 ? 80 : 0;
    Move(Vec2(400, 500) + push * Vec2(std::cos(way), std::sin(way)));
  }
};

struct Worth {
  int level;
  bool isHorde;
  double worth;  // damage a second of each level, for an attack of 30
};

// The health of enemies grows with the number of levels that a hero can have by then. Some spells are better against
// few, others against many, but none is worth half or twice of what it should be.
TEST_F(SpellNumbersTest, EachLevelOfASpellIsWorthAboutTheSame) {
  constexpr Worth worths[] = {{0, false, 22}, {2, false, 28}, {5, false, 38}, {2, true, 64}, {5, true, 80}};
  const auto skills = SaveLoadManager::Refs().skillSettings.skillsDictionary;
  const auto spells = SaveLoadManager::remoteSpellData().spells.Copy();
  for (const auto& [stage, types] : spells) {
    for (const SkillType type : types) {
      const auto skill = engine::Assets::Load<ActiveSkillData>(skills.Get(type));
      for (int level = 0; level < skill->maxLevel; level++) EXPECT_NE(skill->GetDesc(level), "") << skill->id << level;
      for (const auto& [level, isHorde, worth] : worths) {
        const double part = DamagePerSecond(type, level, isHorde) / (level + 1) / worth;
        EXPECT_TRUE(part > 0.5 && part < 2) << part << " of the worth of " << engine::EnumName(type) << ", level "
                                            << level + 1 << (isHorde ? ", in a horde" : "");
      }
    }
  }
}

}  // namespace
