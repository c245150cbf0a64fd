#pragma once
#include <memory>
#include <utility>
#include <vector>

#include "base/settings/ReadFeature.h"
#include "menu/races/EventScreens.h"

// All races of the calendar, or all shared goals: EventsOf<TournamentEventHandler>. One whose configuration is damaged
// isn't there.
template <class Handler>
class EventsOf final : public IEventConfig {
 public:
  EventsOf() { Handler::GiveOwed(); }

  std::string TemplateId() const override { return Handler::kTemplate; }

  void Initialize(const EventData& event, ActivationType activationType) override {
    auto config = orvell::ReadFeature<typename Handler::ConfigData>(event.ConfigText(), Handler::kTemplate);
    if (config) {
      handlers.push_back(std::make_shared<Handler>(event, std::move(*config)));
      handlers.back()->Begin();
      handlers.back()->screens = EventScreens::Make(handlers.back());
    } else if (activationType == ActivationType::Expired) {
      Handler::Forget(event);
    }
  }

 private:
  std::vector<std::shared_ptr<Handler>> handlers;  // they live as long as the calendar counts
};
