#include "player/progress/TutorialData.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "player/economy/CurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/FuseRules.h"
#include "player/items/GearsData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"

SAVABLE(TutorialData);

namespace {

engine::Static<bool> tutorialComplete;  // whether the first run's tutorial is done

// A lesson also ends when the player has found out alone.
void Learn(bool TutorialData::* lesson, bool isLearnt) {
  auto& lessons = Saved<TutorialData>();
  if (!isLearnt || std::exchange(lessons.*lesson, true)) return;
  lessons.SetDirty();
}

}  // namespace

void SaveLoadManager::SetTutorialComplete(bool value) { tutorialComplete = value; }
bool SaveLoadManager::IsTutorialActive() {
  if (*tutorialComplete) return false;
  const auto* stages = GetSavable<StageProgressData>();
  return !stages || stages->GetLastUnlockedStageIndex() == 0;
}

// Whoever has levelled or put on a piece doesn't need the lesson. A level costs gold and gives little: while better
// pieces lie in the bag, which cost nothing, it waits.
void TutorialData::CheckGearUpgradeTutorial() {
  const GearList all = Saved<GearsData>().GetAllGear();
  Learn(&TutorialData::gearUpgradeTutorialDone,
        std::ranges::any_of(all, [](const GearPtr& gear) { return gear->level > 1; }));
  showGearUpgradeTutorial =
      !gearUpgradeTutorialDone && Saved<GearsData>().CanUpgradeAnyItem() && !Saved<GearsData>().HasGearToPutOn();
}
// The hand takes the best pieces that fit together. Below Epic these are equal ones, which nobody misses; whether a new
// Epic piece goes into another, the player decides when he has had a look at it.
void TutorialData::CheckGearFuseTutorial() {
  GearList precious = Saved<GearsData>().GetAllGear();
  precious.RemoveWhere([](const GearPtr& gear) { return gear->rarity < ItemRarity::Epic; });
  showGearFuseTutorial = !gearFuseTutorialDone && Saved<GearsData>().CanFuseItems() && !FuseRules::CanFuseAny(precious);
}
void TutorialData::CheckGearEquipTutorial() {
  const auto& worn = Saved<GearsData>().equippedGears;
  Learn(&TutorialData::gearEquipTutorialDone,
        std::ranges::any_of(worn, [](const GearPtr& gear) { return gear != nullptr; }));
  showGearEquipTutorial = !gearEquipTutorialDone && !Saved<GearsData>().unequippedGears.IsEmpty();
}
void TutorialData::CheckKeyTutorial() {
  showKeyTutorial = !keyTutorialDone && !Saved<CurrencyData>().silverKeys.IsEmpty();
}
// The lesson ends with a purchase. Whoever has bought before doesn't need it, and whoever can't pay waits.
void TutorialData::CheckPermanentUpgradeTutorial() {
  const auto& groups = Saved<TalentsData>().talentGroupData;
  if (groups.IsEmpty()) return;
  const TalentGroupData& first = *groups[0];
  Learn(&TutorialData::permanentUpgradeTutorialDone, first.IsTalentPurchased(0));
  showPermanentUpgradeTutorial = !permanentUpgradeTutorialDone &&
                                 Saved<FeatureUnlockData>().IsPermanentUpgradeFeatureUnlocked() &&
                                 Saved<CurrencyData>().gold >= static_cast<float>(first.talents[0].GetPrice());
}
// It ends with his first star: who has one has learnt it, and who lacks the shards waits. So does who has rewards of
// bosses to claim: the shards of a second hero are among them, and the hand leads to where he is freed.
void TutorialData::CheckHeroTutorial() {
  const Hero* hero = Saved<HeroesData>().GetCurrentHero();
  if (!hero) return;
  Learn(&TutorialData::heroTutorialDone, hero->GetStars() > 0);
  showHeroTutorial = !heroTutorialDone && Saved<FeatureUnlockData>().newFeaturePopupHeroComplete &&
                     hero->IsReadyToStarUp() && !Saved<StageProgressData>().CanGainBossRewards();
}

void TutorialData::CheckAllTutorials() {
  if (orvell::OrvellFramework::Settings().skipTutorial) return;
  CheckGearUpgradeTutorial();
  CheckGearFuseTutorial();
  CheckGearEquipTutorial();
  CheckKeyTutorial();
  CheckPermanentUpgradeTutorial();
  CheckStartStageTutorial();
  CheckHeroTutorial();
}
