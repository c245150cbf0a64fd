#pragma once
#include <memory>

#include "player/events/LiveOpsService.h"

// Hands the calendar's seasons of the pass to its record.
class BattlePassEventConfig final : public IEventConfig, public std::enable_shared_from_this<BattlePassEventConfig> {
 public:
  static constexpr const char* kTemplate = "battle-pass";

  std::string TemplateId() const override { return kTemplate; }
  void Initialize(const EventData& event, ActivationType activationType) override;
  void EraseEvent(const EventData& event) const;  // the season is over, and everything is paid
  static void LookAgain();                        // hands over what has begun since the calendar was read
};

// A season that the calendar has told of.
struct BattlePassEventInfo {
  IEventConfig::EventData EventData;
  IEventConfig::ActivationType ActivationType = IEventConfig::ActivationType::Ongoing;
  std::shared_ptr<const BattlePassEventConfig> EventConfig;
};
