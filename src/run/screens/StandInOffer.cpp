#include "run/screens/StandInOffer.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Random.h"
#include "player/progress/ConvertedPlayerData.h"
#include "run/flow/GameConfigData.h"
#include "run/flow/GameController.h"
#include "run/screens/OfferedSkills.h"

namespace {

constexpr int kMostOfAKind = 6;
constexpr int kShownAsItIs = 2;  // of a Proc's types

}  // namespace

// One in each pass: what he got has to act before the next one is drawn.
void StandInOffer::Execute() {
  OfferedSkills* offer = *OfferedSkills::instance;
  const auto hero = contexts.game.playerEntity();
  if (!offer || !hero || hero->isDead()) return;
  offer->targetLevel = hero->level().value;
  if (offer->lastPlayerLevel >= offer->targetLevel) return;
  offer->lastPlayerLevel++;
  GameEntity* skill = Draw();
  if (!skill) return;
  Give(*skill);
  (*GameController::instance)->PlayLevelUpEffect();
}

// Spells and passive skills with the same chance.
GameEntity* StandInOffer::Draw() const {
  std::vector<GameEntity*> kinds[2];
  for (const bool isActive : {false, true}) {
    std::vector<GameEntity*>& kind = kinds[isActive];
    for (GameEntity* skill : skills.All()) {
      if (skill->isActive() == isActive) kind.push_back(skill);
    }
    const auto isOwned = [](const GameEntity* skill) { return skill->hasLevel(); };
    const bool isFull = std::count_if(kind.begin(), kind.end(), isOwned) >= kMostOfAKind;
    std::erase_if(kind, [&](const GameEntity* skill) { return skill->isMaxed() || (isFull && !isOwned(skill)); });
  }
  const std::vector<GameEntity*>& drawn = kinds[kinds[0].empty() || (!kinds[1].empty() && engine::Random::Range(0, 2))];
  return drawn.empty() ? nullptr : drawn[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(drawn.size())))];
}

void StandInOffer::Give(GameEntity& skill) const {
  const GameConfigData& config = *contexts.config.gameConfig().value;
  const std::string& name = skill.name().value;
  const SkillData& data = skill.isActive() ? static_cast<const SkillData&>(**config.activeSkillDatas.Find(name))
                                           : **config.passiveSkillDatas.Find(name);
  if (skill.hasLevel()) {
    skill.ReplaceLevel(std::min(data.maxLevel - 1, skill.level().value + 1));
  } else {
    skill.isFirstLevel(!skill.isActive());
    skill.AddLevel(0);
  }
  SfxManager::PlayCoreSfx(CoreType::SpellUpgrade);
  Saved<ConvertedPlayerData>().SetUsedSkill(name);
  const int level = skill.level().value + 1;
  contexts.gameState.CreateEntity()->AddProc(kShownAsItIs,
                                             data.GetName() + (level > 1 ? " " + std::to_string(level) : "") + "!");
}
