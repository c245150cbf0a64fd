#pragma once
#include <string>

#include "engine/data/Json.h"

namespace brennet {

// The publisher's log of what players do. There can only be one at a time.
class Analytics {
 public:
  Analytics();
  ~Analytics();
  Analytics(const Analytics&) = delete;
  Analytics& operator=(const Analytics&) = delete;

  void Log(const std::string& eventName, const engine::Json::Object& parameters);
  void LogPostInstallEvent(const std::string& eventName);  // for the service that tells which advert brought the player
};

}  // namespace brennet
