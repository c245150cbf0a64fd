#pragma once
#include <array>

class GameContext;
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

}  // namespace EntityUtils
