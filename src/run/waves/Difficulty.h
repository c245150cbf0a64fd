#pragma once
#include <array>

class GameContext;
class GameStateContext;
struct ChapterWaveData;
struct StageData;

// How strong enemies are, and what experience they bring. Stages count from 0: the first one has rules of its own.
namespace EntityUtils {

// The share of a level that a wave offers: at waves 0, 30, 60 and 90, evenly falling between them.
using XpRates = std::array<float, 4>;
constexpr XpRates XpMultiplier{0.7f, 0.5f, 0.3f, 0.2f};
float GetXpRate(int wave, const XpRates& rates);
float GetXpSkillScaling(int wave, const XpRates& rates);  // all levels that were offered up to a wave

struct WaveMultipliers {
  double health = 1, damage = 1;  // of each enemy's own
};
WaveMultipliers GetWaveMultipliers(GameContext& game, const StageData& stageData, const ChapterWaveData& waveData,
                                   int stage, int wave);

// The daily boss rush measures its enemies by the attack that the hero had when the day began.
struct BossRushStrength {
  double attack = 0;
  float health = 1, damage = 1;  // factors of its setting
};
WaveMultipliers GetBossRushMultipliers(int wave, const XpRates& rates, const BossRushStrength& strength);

int LevelToWave(int level);  // by which the hero can have reached that level
// Of the enemies that a hero of that level meets, by the rules of later stages.
double GetHealthMultiplierFromLevel(GameContext& game, GameStateContext& state, int level);

float GetEventCollectableMultiplier();  // the farther behind a stage lies, the fewer it has

}  // namespace EntityUtils
