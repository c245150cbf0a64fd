#pragma once
#include <functional>
#include <optional>
#include <queue>
#include <string>

#include "base/settings/FrameworkTypes.h"

namespace orvell {

ENUM(AdAction, Undefined, Clicked, Show, FailedShow, RewardReceived, Request, Loaded);
ENUM(AdType, Undefined, Video, RewardedVideo, Playable, Interstitial, OfferWall, Banner, Portfolio);

// Events for those who design the game, in the shape that such a service takes: short names, no dots. What comes before
// the service is ready waits in a queue; a refusal of the player's empties it.
class DesignEventsWrapper {
 public:
  void Prepare();  // the service's settings
  void Init(bool consent);
  void SetConsent(bool consent);

  using Fields = engine::Json::Object;
  void TrackDesignEvent(const std::string& eventName, std::optional<float> eventValue = {}, const Fields& fields = {});
  // `progress` is one to three names with "|" between them.
  void TrackProgressEvent(const ProgressionEvent& event, const std::string& progress, std::optional<int> score = {},
                          const Fields& fields = {});
  void TrackAdEvent(AdAction action, AdType type, const std::string& mediationType, const std::string& placement,
                    const Fields& fields = {});

 private:
  void Accept(std::function<void()> track);

  std::queue<std::function<void()>> queuedEvents;
  bool isInitialized = false, isEnabled = true;
};

}  // namespace orvell
