#pragma once
#include <memory>
#include <string>

#include "menu/races/BaseCollectableEventHandler.h"
#include "menu/races/EventLook.h"
#include "ui/CustomPopup.h"

// A popup of a race or a shared goal: it looks like its event. Without one it shows what its template does.
class EventPopup : public CustomPopup {
 public:
  std::shared_ptr<BaseCollectableEventHandler> event;  // set it before it opens

  void Open() override;
  RECORD_OF(EventPopup, CustomPopup)

 protected:
  // For analytics, where races are called "tournament" and shared goals "collaborate".
  std::string Named(const std::string& what) const;
  void TellImpression(const std::string& popup, const std::string& source) const;
  void Tell(const std::string& what, const Leaderboard& board, engine::DateTime until,
            const std::string& untilKey = "") const;
};
