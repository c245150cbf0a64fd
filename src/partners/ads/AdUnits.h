#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/settings/FrameworkServices.h"
#include "engine/core/Event.h"
#include "engine/core/Task.h"
#include "partners/brennet/Ads.h"

namespace orvell {

// The adverts of one kind that cover the game: whether there is one, and what becomes of the one that was asked for.
class FullScreenAd : public std::enable_shared_from_this<FullScreenAd> {
 public:
  using End = AdService::End;
  using Extras = AdService::Extras;
  using Names = std::vector<std::string>;

  virtual ~FullScreenAd() = default;
  void SetAds(std::shared_ptr<brennet::Ads> value) { ads = std::move(value); }
  const Names& Places() const { return places; }  // that the publisher knows; the first stands in for any other name
  bool IsValidPlacement(const std::string& placement) const;

  virtual bool IsLoaded(const std::string& placement) const;
  // `End` is called once, even if no advert appears. It may ask for the next advert. One that pays a reward still
  // belongs to whoever asked for it when it appears later than that: it calls his `End` again.
  void Show(const std::string& placement, Extras with, End end);
  void Destroy();  // tells no more whether there are any; one under way counts as unseen

  void OnStateChanged(const std::string& place, brennet::Ads::State state);
  engine::Event<bool> OnAvailabilityChanged;
  engine::Event<bool> OnShown;  // true: it covers the game; false: it has gone

  std::string Placement = "default";  // the placement asked for last
  Extras extras;                      // values for analytics, given by the game

 protected:
  FullScreenAd(const char* tag, const char* kind, Names places) : tag(tag), kind(kind), places(std::move(places)) {}
  virtual void TellShown() const = 0;                 // to analytics
  virtual bool WasSeen() { return true; }             // asked once the advert is closed
  virtual bool CountsUnseen() const { return true; }  // whether an advert that never appeared counts as seen
  bool IsAsked(const std::string& place) const { return asked.contains(place); }
  void Complete(const std::string& place, bool isSeen);
  ImpressionData Impression() const;

  std::shared_ptr<brennet::Ads> ads;
  std::string present;  // the place of the advert that somebody waits for; empty: nobody does

 private:
  const std::string& Known(const std::string& placement) const;
  void TellAvailability();
  engine::Task<> CompleteUnlessShown();
  void GiveUpWaiting();
  void Log(const std::string& message) const;

  const char *tag, *kind;
  Names places;
  std::map<std::string, End> asked;  // by place: of the present advert, and of those that are late
  bool isLoaded = false;             // as reported last
  engine::Task<> timeout;
};

// Adverts that come by themselves.
class OrvellInterstitialAd final : public FullScreenAd {
 public:
  explicit OrvellInterstitialAd(Names places) : FullScreenAd("InterstitialAd", "interstitial", std::move(places)) {}

 private:
  void TellShown() const override;
};

// Adverts that pay a reward to whoever sees enough of them.
class RewardedVideoAd final : public FullScreenAd {
 public:
  explicit RewardedVideoAd(Names places) : FullScreenAd("RewardedVideoAd", "rewarded", std::move(places)) {}
  void OnRewardResult(const std::string& place, brennet::Ads::RewardResult result);

 private:
  void TellShown() const override;
  bool WasSeen() override { return std::exchange(hasReceivedReward, false); }
  bool CountsUnseen() const override { return false; }
  bool hasReceivedReward = false;
};

// Adverts for the maker's other games.
class OrvellPortfolioAd final : public FullScreenAd {
 public:
  explicit OrvellPortfolioAd(Names places) : FullScreenAd("PortfolioAd", "portfolio", std::move(places)) {}
  bool IsLoaded(const std::string& placement) const override;

 private:
  void TellShown() const override;
};

}  // namespace orvell
