#pragma once
#include <memory>
#include <string>

#include "partners/brennet/Analytics.h"

namespace orvell {

// What the publisher hears. He remembers what is known of the player, and each event says it again.
class BrennetAnalyticsService {
 public:
  void Init();  // until then he hears no events
  void Dispose() { _analytics = nullptr; }

  void TrackEvent(const std::string& eventName, const engine::Json& parameters);
  void LogPostInstallEvent(const std::string& eventName);
  // The store may sell other things to him then: it is asked again on wish.
  void SetUserProperty(const std::string& property, const engine::Json& value, bool refreshCatalog);
  void SetUserProperties(const engine::Json::Object& properties,
                         bool refreshCatalog);  // these alone: earlier ones are forgotten

 private:
  void Store(bool refreshCatalog);

  std::unique_ptr<brennet::Analytics> _analytics;
  engine::Json userProperties = engine::Json::Object();
};

}  // namespace orvell
