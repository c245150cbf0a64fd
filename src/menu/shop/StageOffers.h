#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/data/Record.h"
#include "player/items/Item.h"

class IBaseIAPProduct;

// The pack of a stage, as the settings tell it. The store says what is in it and what it costs.
struct StageOfferData {
  std::string IapID;        // of the store's product; without it the stage has no pack
  int ValuePercentage = 0;  // what is in it, in gems, against what the same money buys in the smallest pack
  std::string PrefabId;     // a template of screens/islands; none: the island of the stage
  int ColorPreset = 0;      // colour of the card, by its place in the card's list
  int BannerType = 0;       // 0 and 1: a red or a golden ribbon; others: none
  std::string BannerText;
  bool BannerTextIsKey = false;
  RECORD(StageOfferData, IapID, ValuePercentage, PrefabId, ColorPreset, BannerType, BannerText, BannerTextIsKey)
};

struct RemoteStageOffersData {
  engine::List<StageOfferData> StageOffers;  // by stage
  void CheckConfig() const {}
  RECORD(RemoteStageOffersData, StageOffers)
};

// Packs that are sold once for money, one for each stage. What is in one grows with its own stage, not with the player.
class StageOffers {
 public:
  struct Offer {
    int stage = 0;  // from 0
    StageOfferData data;
    std::shared_ptr<const IBaseIAPProduct> product;
  };
  static std::vector<Offer> All();  // of the stages he has reached, as long as the store has them
  static ItemList ContentOf(const IBaseIAPProduct& product, int stage);
};
