/*
 * Pays out a skill for each level that the hero has gained, without asking the player. Execute
 * compares two counters kept in OfferedSkills and, while one lags behind the other, settles a
 * single level: Draw picks a skill from what Candidates leaves over, and Give raises or adds its
 * level and announces it. The group of skills is read afresh in each draw, so a level given in one
 * pass already counts in the next.
 */
#include "run/screens/StandInOffer.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Random.h"
#include "player/progress/ConvertedPlayerData.h"
#include "run/flow/GameConfigData.h"
#include "run/flow/GameController.h"
#include "run/flow/GameStateSaveData.h"
#include "run/screens/OfferedSkills.h"
#include "run/world/FloatingText.h"

using engine::Random;

namespace {

constexpr int kMostOfAKind = 6;

// A boss rush knows all spells, also those that do nothing yet.
bool IsOpen(const GameEntity& spell) {
  for (const SkillType each : SaveLoadManager::playerData()->GetUnlockedSkills()) {
    if (EntityUtils::SkillTypeToString(each) == spell.name().value) return true;
  }
  return false;
}

}  // namespace

// One in each pass: what he got has to act before the next one is drawn.
void StandInOffer::Execute() {
  OfferedSkills* offer = *OfferedSkills::instance;
  const auto hero = contexts.game.playerEntity();
  if (!offer || !hero || hero->isDead()) return;
  offer->targetLevel = hero->level().value;
  if (offer->lastPlayerLevel >= offer->targetLevel) return;
  // Counts the level as settled before the draw. If nothing is left to draw, the level is used up
  // and isn't tried again in each pass. With the counter at 3 and the hero at level 5, two passes
  // follow, for 4 and 5.
  offer->lastPlayerLevel++;
  GameEntity* skill = Draw();
  if (!skill) return;
  Give(*skill);
  (*GameController::instance)->PlayLevelUpEffect();
}

// Two of three are spells, as on the cards to come, and so is the first: with one spell alone a run is slow.
GameEntity* StandInOffer::Draw() const {
  const std::vector<GameEntity*> spells = Candidates(true), passives = Candidates(false);
  const bool isFirst = contexts.game.playerEntity()->level().value == 1;
  // If one kind has run out, the other is taken whatever chance says; only with both at hand does
  // the range 0 to 2 decide.
  const bool isSpell = !spells.empty() && (passives.empty() || isFirst || Random::Range(0, 3) > 0);
  const std::vector<GameEntity*>& drawn = isSpell ? spells : passives;
  return drawn.empty() ? nullptr : drawn[static_cast<size_t>(Random::Range(0, static_cast<int>(drawn.size())))];
}

std::vector<GameEntity*> StandInOffer::Candidates(bool isActive) const {
  const auto isOwned = [](const GameEntity* skill) { return skill->hasLevel(); };
  std::vector<GameEntity*> all = skills.Copy();
  std::erase_if(all, [=](const GameEntity* skill) { return skill->isActive() != isActive; });
  if (isActive) std::erase_if(all, [](const GameEntity* skill) { return !IsOpen(*skill); });
  // Counted before the maxed skills go, since these still fill a place. With six owned, two of
  // them maxed, the four others remain candidates and nothing new can come in.
  const bool isFull = std::count_if(all.begin(), all.end(), isOwned) >= kMostOfAKind;
  std::erase_if(all, [&](const GameEntity* skill) { return skill->isMaxed() || (isFull && !isOwned(skill)); });
  return all;
}

void StandInOffer::Give(GameEntity& skill) const {
  const std::string& name = skill.name().value;
  const SkillData& data = contexts.config.gameConfig().value->GetLearned(name);
  const bool isRush = Saved<GameStateSaveData>().IsDailyMode();  // in which he learns faster
  if (skill.hasLevel()) {
    // Levels count from 0, so the highest is maxLevel - 1. With a maxLevel of 5, a skill at 3 in a
    // rush would get 5 and is held at 4.
    skill.ReplaceLevel(std::min(data.maxLevel - 1, skill.level().value + (isRush ? 2 : 1)));
  } else {
    // Only a passive skill gets this mark, and it gets it before AddLevel, so that whoever sees
    // the new level finds the mark too.
    skill.isFirstLevel(!skill.isActive());
    skill.AddLevel(!isRush ? 0 : skill.isActive() ? 1 : 2);
  }
  SfxManager::PlayCoreSfx(CoreType::SpellUpgrade);
  Saved<ConvertedPlayerData>().SetUsedSkill(name);
  // The player counts from 1: a stored 0 shows the bare name, a stored 1 shows the name with a 2.
  const int level = skill.level().value + 1;
  contexts.gameState.CreateEntity()->AddProc(ProcType::AsItIs,
                                             data.GetName() + (level > 1 ? " " + std::to_string(level) : "") + "!");
}
