#pragma once
#include <array>

class GameContext;
class GameStateContext;
struct ChapterWaveData;
struct StageData;

// How strong enemies are, and what experience they bring. Stages count from 0: the first one has rules of its own.
namespace EntityUtils {

constexpr int kXpOfLevel = 100;      // experience that makes a level of the hero
constexpr double kUsualDamage = 30;  // attack power at which spells do as much damage as their files say

// How much of a level each wave offers: at waves 0, 30, 60 and 90, with even steps between them.
using XpRates = std::array<float, 4>;
constexpr XpRates XpMultiplier{0.7f, 0.5f, 0.3f, 0.2f};
float GetXpRate(int wave, const XpRates& rates);
float GetXpSkillScaling(int wave, const XpRates& rates);  // how many levels the waves up to this one have offered

struct WaveMultipliers {
  double health = 1, damage = 1;  // multiply the health and damage of each enemy's kind
};
WaveMultipliers GetWaveMultipliers(GameContext& game, const StageData& stageData, const ChapterWaveData& waveData,
                                   int stage, int wave);

// The daily boss rush measures its enemies by the attack that the hero had when the day began.
struct BossRushStrength {
  double attack = 0;
  float health = 1, damage = 1;  // factors from the setting of the boss rush
  // Perks, stars and better spells grow with the attack: so does health, as a power of it, and damage, by its
  // logarithm.
  float healthRise = 0, damageRise = 0;
};
WaveMultipliers GetBossRushMultipliers(int wave, const XpRates& rates, const BossRushStrength& strength);

int LevelToWave(int level);  // the wave by which the hero can have reached that level
// The health multiplier of enemies that a hero of that level meets, by the rules of later stages.
double GetHealthMultiplierFromLevel(GameContext& game, GameStateContext& state, int level);

float GetEventCollectableMultiplier();  // fewer on older stages: one over the distance from the newest

}  // namespace EntityUtils
