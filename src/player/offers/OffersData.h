#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/save/Savable.h"
#include "player/offers/OfferData.h"

// The offers that the settings know: a pool, whose names mean nothing.
struct RemoteOfferConfig {
  engine::Map<std::string, OfferSettings> OffersPool;
  void CheckConfig() const;  // throws when a group has two offers, or the meter two stops with the same count
  RECORD(RemoteOfferConfig, OffersPool)
};

// All offers by their group, with what has become of each.
class OffersData : public Savable {
 public:
  engine::Map<std::string, std::shared_ptr<OfferData>> offers =
      engine::Map<std::string, std::shared_ptr<OfferData>>::New();

  std::shared_ptr<OfferData> GetOfferDataFromGroupId(const std::string& group) const;  // null: there is none now
  std::vector<std::shared_ptr<OfferData>> GetOffers() const;  // those of home: all but the one for fallen heroes
  void LoadRemoteData() override;
  RECORD(OffersData, offers)

 private:
  struct Season;
};

// How many adverts were seen for the meter of adverts since its offer began.
class RewardMeterData : public Savable {
 public:
  int Count = 0;
  RECORD(RewardMeterData, Count)
};
