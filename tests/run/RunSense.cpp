/*
 * Watches a run from outside and throws at the first rule that a frame breaks. Look takes the end
 * first, then the hero, then the bosses, and skips the latter two once the run is over. Many rules
 * compare two frames, so the fields keep what the last look saw; a skipped frame can hide a
 * payment or blur its order.
 */
#include "run/RunSense.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <stdexcept>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "player/config/GameSettings.h"
#include "player/config/StageData.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "run/flow/GameController.h"
#include "run/screens/InGameUIManager.h"
#include "run/state/RunKind.h"

using M = GameMatcher;

namespace {

constexpr int kMostLasersEnding = 3;
constexpr float kCageOpens = 1, kAttacksEnd = 12;  // seconds after the last boss fell

GameContext& Game() { return Contexts::sharedInstance().game; }
GameStateContext& State() { return Contexts::sharedInstance().gameState; }

void Expect(bool isTrue, const char* fault) {
  if (!isTrue) throw std::runtime_error(fault);
}

float GoldInResults() {
  float gold = 0;
  for (const ItemPtr& each : Saved<StageProgressData>().endGameFlowItems) {
    if (each->type == ItemType::Gold) gold += static_cast<float>(each->GetAmount());
  }
  return gold;
}

}  // namespace

void ExpectPaid(float purse, float gathered, int accountLevel) {
  const float paid = Saved<CurrencyData>().gold - purse, told = GoldInResults();
  // A new level brings gold that the results don't list. With 250 told, a gain of 300 passes after
  // a new level but throws without one; the 1 leaves room for rounding.
  const bool hasNewLevel = Saved<ConvertedPlayerData>().level > accountLevel;
  Expect(paid >= gathered, "the gold of his run isn't paid");
  Expect(hasNewLevel ? paid > told - 1 : std::abs(paid - told) < 1, "his run pays other gold than its results tell");
}

void RunSense::Look() {
  const GameController* const run = *GameController::instance;
  // Forgets everything outside a run, so that revives is -1 again and the next hero isn't compared
  // with this one.
  if (!run || !run->IsSeen() || !Game().playerEntity()) return void(*this = {});
  Expect(!engine::Physics::IsHeld(), "nothing can meet in the run");
  LookAtEnd();
  if (isOver) return;
  LookAtHero();
  LookAtBosses();
}

// Each revival takes a life; without one no offer helps.
RunSense::Means RunSense::MeansNow() {
  auto& adverts = Saved<AdData>();
  return {static_cast<float>(Saved<SecondaryCurrencyData>().GetToken(TokenType::REVIVE)), Saved<CurrencyData>().gem,
          static_cast<float>(adverts.GetRewardedAdData(RewardedType::Revive).currentAttempts),
          static_cast<float>(adverts.GetRewardedAdData(RewardedType::ReviveBossRush).currentAttempts),
          static_cast<float>(std::max(Game().playerEntity()->extraLives().value, 0))};
}

void RunSense::LookAtHero() {
  const GameEntity& hero = *Game().playerEntity();
  if (!hero.hasReviveCount()) return;
  // Compares single frames, since new adverts come while the hero lies there.
  const Means before = std::exchange(means, MeansNow());
  // One of the five that shrank is enough: from 2 tokens to 1, 2 <= 1 fails and he has paid, even
  // if his gems grew in the same frame. The flag stays set until he stands, since he may pay some
  // frames before he gets up.
  hasPaid = hasPaid || !std::ranges::equal(before, means, std::less_equal());
  const int revivesBefore = std::exchange(revives, hero.reviveCount().value);
  // At the first look revivesBefore is -1, so revivals from before it aren't judged.
  if (revivesBefore >= 0 && revives > revivesBefore) {
    Expect(hasPaid, "he got up for nothing");
    Expect(hero.health().value >= 0.4 * hero.maxHealth().value, "he got up without health");
    Expect(hero.hasInvulnerable(), "he got up among those who felled him");
  }
  if (hero.isDead() || State().hasRevive()) return;
  // Must follow the check above, which still needs the payment; cleared here, it can't count for a
  // later fall.
  hasPaid = false;
  Expect(!(*GameController::instance)->heroFallEffect->IsActive(), "he lies there though he stands");
  Expect((*InGameUIManager::instance)->healthBar->IsActive(), "his health isn't shown");
  Expect(!hero.hasCollider() || hero.collider().value->IsEnabled(), "nothing can meet him");
  Expect(!hero.hasEndTime(), "he will fall by himself");
  Expect(revives == 0 || Game().isRevived(), "it is forgotten that he got up");
  const auto spells = Game().GetGroup(M::AnyOf({M::Skill, M::EvolveSkill, M::InitialSkill}));
  Expect(std::ranges::none_of(spells.All(), [](const GameEntity* each) { return each->isDead(); }),
         "his spells rest though he stands");
}

void RunSense::LookAtBosses() {
  const auto areThere = [](const M::Of& which) { return Game().GetGroup(which).Count() > 0; };
  const bool isBossThere = areThere(M::Boss);
  // Also grows before the first boss comes, so the limits below forbid a cage or strikes then,
  // too.
  sinceBoss = isBossThere ? 0 : sinceBoss + engine::Time::Delta();
  // Keeps its value once the boss is gone, since his remaining shots are judged by it.
  if (isBossThere) wasCalled = areThere(M::AllOf({M::Boss, M::BossEncounter}));
  Expect(sinceBoss < kCageOpens || !Game().isBossCage(), "the cage of a fallen boss stays");
  // Shots of a boss that an altar had called fly on after his death.
  const bool strikes = wasCalled ? areThere(M::BossSkill.NoneOf({M::Destroyed, M::Speed})) ||
                                       areThere(M::AllOf({M::BossSkill, M::Permanent}))
                                 : areThere(M::BossSkill);
  Expect(sinceBoss < kAttacksEnd || !strikes, "a fallen boss goes on to strike");
  // Allows one laser for each Range3 entity and three more: with 2 of them, 5 pass and 6 throw.
  Expect(Game().GetGroup(M::EnemyRangeLaser.NoneOf({M::Destroyed})).Count() <=
             Game().GetGroup(M::Range3).Count() + kMostLasersEnding,
         "who has fallen goes on to burn him");
}

// Whatever ended the run, the player gets its rewards.
void RunSense::LookAtEnd() {
  const bool wasOver = std::exchange(isOver, State().hasGameOver());
  // Renewed at each look while the run goes on, so at its end they still hold the last frame
  // before it, without the rewards.
  if (!isOver) {
    wave = State().hasWave() ? State().wave().value : 0;
    purse = Saved<CurrencyData>().gold, accountLevel = Saved<ConvertedPlayerData>().level;
    collected = static_cast<float>(State().goldCollected().value);
  }
  // Only the first look that finds the run over goes further, while the purse can still be
  // compared with the one before.
  if (!isOver || wasOver || RunKind::Current().IsBossRush()) return;
  ExpectPaid(purse, collected, accountLevel);
  auto& stages = Saved<StageProgressData>();
  const int stage = RunKind::Current().stage, next = stage + 1;
  Expect(RunKind::Current().IsTutorial() || stages.GetStageProgress(stage) >= wave, "how far he came is forgotten");
  const bool isWon = State().gameOver().success && State().hasWave() && State().wave().value == StageData::kWaves - 1;
  // The last stage has none after it: of 10 stages, winning index 9 makes next 10, and nothing is
  // asked.
  if (isWon && !RunKind::Current().IsTutorial() && next < SaveLoadManager::Refs().GetStageCount())
    Expect(stages.GetLastUnlockedStageIndex() >= next, "a stage that was won opens none");
}
