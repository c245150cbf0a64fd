#include "partners/ads/AdManager.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Guard.h"
#include "engine/core/Random.h"
#include "engine/core/Services.h"
#include "engine/data/Text.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/StageProgressData.h"

using engine::EnumName;
using engine::Guarded;
using orvell::OrvellFramework;

namespace {

constexpr const char* kSource = "AdManager";

// The stage that an advert belongs to: within a run the one that is played.
int StageOf(RewardedType type) {
  const StageProgressData& stages = Saved<StageProgressData>();
  const bool isInRun = type == RewardedType::Revive || type == RewardedType::Reroll;
  return 1 + (isInRun ? stages.GetCurrentStageIndex() : stages.GetLastUnlockedStageIndex());
}

}  // namespace

void AdManager::Install() {
  const auto manager = std::make_shared<AdManager>();
  engine::Services::Set<AdPresenter>(manager);
  OrvellFramework::OnRewardedShown->Add(manager.get(), [ads = manager.get()] {
    if (ads->request) ads->request->isShown = true;
  });
}

bool AdManager::IsInterstitial() {
  const engine::Random::Scope chance(Saved<AdData>().adCount);
  return engine::Random::Range(0, 100) < OrvellFramework::Settings().interstitialChance;
}

void AdManager::ShowInterstitial(const std::string& placement) { OrvellFramework::ShowInterstitial(placement); }

bool AdManager::ShowRewarded(RewardedType type, std::function<void()> onSuccess, std::function<void()> onFailure) {
  // Interstitials may have to wait, but the player has asked for this advert.
  const bool asInterstitial = IsInterstitial() && OrvellFramework::CanShowInterstitial();
  const bool isReady = asInterstitial || *OrvellFramework::IsRewardedSkipped || OrvellFramework::HasRewardedVideo();
  const bool isComing = isReady && !request;
  if (isComing) {
    request = std::make_shared<Request>(type, std::move(onSuccess), std::move(onFailure));
    Ask(type, asInterstitial);
  } else {
    OrvellFramework::HasInternetReachability() ? ShowNoAdToast() : ShowNoInternetToast();
  }
  const bool before = IsInterstitial();
  AdData& counts = Saved<AdData>();
  counts.adCount++;
  counts.SetDirty();
  if (IsInterstitial() != before) RewardedStateChanged->RaiseSafely(kSource);
  return isComing;
}

void AdManager::Ask(RewardedType type, bool asInterstitial) {
  if (OrvellFramework::Settings().unloadAndGCBeforeRewarded) Guarded(kSource, &AdManager::TidyMemory);
  const auto end = [self = weak_from_this(), asked = request](bool isEarned) {
    if (const auto manager = self.lock()) manager->End(asked, isEarned);
  };
  const OrvellFramework::Parameters extras = {{"rewarded_id", engine::ToLower(EnumName(type))},
                                              {"stage_index", StageOf(type)}};
  if (asInterstitial) {
    OrvellFramework::ShowInterstitial("LevelStartInterstitial." + EnumName(type), end, nullptr, true, extras);
  } else {
    OrvellFramework::ShowRewardedVideo("RewardVideo." + EnumName(type), end, extras);
  }
}

// In a later frame, also of an advert that ends within the call that asks for it. Called again by one that appeared
// when the player had been told that there is none: it pays what he asked for then.
engine::Task<> AdManager::End(std::shared_ptr<Request> asked, bool isEarned) {
  co_await engine::WaitFrames(1);
  const bool isLate = asked != request;
  if (!isLate) request = nullptr;
  if (!isEarned) {
    asked->isShown || isLate ? ShowUnfinishedToast() : ShowNoAdToast();
    if (!isLate) Guarded(kSource, asked->onFailure);
    co_return;
  }
  Guarded(kSource, [&] { Book(asked->type); });
  Guarded(kSource, asked->onSuccess);
  Guarded(kSource, &SaveLoadManager::SaveAllDirty);
}

void AdManager::Book(RewardedType type) {
  Saved<AdData>().GetRewardedAdData(type).SpendAttempt();
  CustomEventTracker::GainProgress(CustomEventType::WatchXRewarded, 1);
}
