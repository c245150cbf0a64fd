#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/data/Record.h"
#include "partners/brennet/Session.h"

namespace brennet {

// Adverts, by the names of their places in the game. Nobody pays for any here, so each is a placeholder. All else is as
// with real ones: they have to be loaded, and may be refused, closed before their end or never appear.
class Ads final : public Service {
 public:
  MEMBER_ENUM(State, Hidden, Shown, Expanded, Ready, Failed);  // Expanded: the player has tapped it
  MEMBER_ENUM(RewardResult, RewardCanceled, RewardCompleted, RewardConfirmed, RewardFailed);
  MEMBER_ENUM(Format, Banner, Interstitial, Rewarded, Portfolio);
  struct Revenue {
    std::string AdType, NetworkName, EcpmSource;
    double Ecpm = 0;  // the price of a thousand of them
    RECORD(Revenue, AdType, NetworkName, EcpmSource, Ecpm)
  };

  explicit Ads(const std::shared_ptr<const Session>& session);  // throws without one

  // From then on adverts for this place are loaded, one after the other.
  void AddPlacement(const std::string& placement);
  void AddPlacementNormalized(const std::string& placement, float x, float y, float width, float height);
  // False when it can't. Else, at its end, whether it was earned is reported before `Hidden`, which comes in any case
  // once it was `Shown`.
  bool Show(const std::string& placement);
  void Hide(const std::string& placement);  // only a banner needs it
  State GetState(const std::string& placement) const { return Find(placement).state; }

  // There is one listener of each kind; none: nobody hears of it.
  void SetStateChangedHandler(std::function<void(const std::string&, State)> value) { onState = std::move(value); }
  void SetRewardResultHandler(std::function<void(const std::string&, RewardResult)> value) {
    onReward = std::move(value);
  }
  void SetRevenueHandler(std::function<void(const std::string&, const Revenue&)> value) {
    onRevenue = std::move(value);
  }

  // The program says how the placeholders are seen. A page covers the game until the player has closed it, and tells
  // whether he had seen enough of it. The strip stays until it is called without anybody who hears of taps. Without
  // them the answers come all the same.
  using Page = std::function<engine::Task<bool>(Format)>;
  using Strip = std::function<void(std::function<void()> onTap)>;
  static void ShowBy(Page page, Strip strip);

  // For Application::AnswerNext. An error: the next advert is refused; lost: it never appears.
  static constexpr const char* kShow = "Ads.Show";
  // With a planned error the advert brings no reward, though it was seen; a lost answer never comes.
  static constexpr const char* kReward = "Ads.Reward";

 private:
  struct Placement {
    Format format = Format::Interstitial;
    State state = State::Hidden;
  };
  void Add(const std::string& placement, Format format);
  const Placement& Find(const std::string& placement) const;  // throws when it was never added
  void Change(const std::string& placement, State state);
  engine::Task<> Load(std::string placement);
  engine::Task<> Run(std::string placement, float after);
  engine::Task<> Close(std::string placement, bool isEarned);
  void TellReward(const std::string& placement, bool isEarned);

  std::map<std::string, Placement> placements;
  std::function<void(const std::string&, State)> onState;
  std::function<void(const std::string&, RewardResult)> onReward;
  std::function<void(const std::string&, const Revenue&)> onRevenue;
};

}  // namespace brennet
