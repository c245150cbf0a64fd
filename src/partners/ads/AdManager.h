#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "player/progress/AdData.h"

// Adverts that pay a reward, one at a time. Whoever offers one asks through its counter: Saved<AdData>(). What the
// player earns is booked here: his attempt, the quests, and the saved game.
class AdManager final : public AdPresenter, public std::enable_shared_from_this<AdManager> {
 public:
  static void Install();  // as the game's AdPresenter

  // Whether the next rewarded advert will be of the kind that otherwise comes by itself.
  static bool IsInterstitial();
  static inline engine::Static<engine::Event<>> RewardedStateChanged;  // the next advert is of the other kind

  void ShowInterstitial(const std::string& placement) override;

  // Written in ui/.
  static void ShowNoAdToast();
  static void ShowUnfinishedToast();
  static void ShowNoInternetToast();
  void ShowAttemptToast(int secondsToNext) override;

 private:
  struct Request {
    RewardedType type;
    std::function<void()> onSuccess, onFailure;
    bool isShown = false;
  };
  // Returns false after a toast has told the reason; then neither function is called.
  bool ShowRewarded(RewardedType type, std::function<void()> onSuccess, std::function<void()> onFailure) override;
  void Ask(RewardedType type, bool asInterstitial);
  engine::Task<> End(std::shared_ptr<Request> asked, bool isEarned);
  static void Book(RewardedType type);
  static void TidyMemory();  // written in app/

  std::shared_ptr<Request> request;  // the one that the player waits for; null: none
};
