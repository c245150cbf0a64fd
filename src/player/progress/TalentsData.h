#pragma once
#include <array>

#include "base/save/Savable.h"
#include "engine/data/Record.h"

class TalentsData;

// 0 to 3 are the ordinary ones; from DRAIN on they have effects of their own.
ENUM(TalentType, ATTACK_POWER, MAX_HP, ARMOR, HEAL, NONE, DRAIN, DASH, WISDOM, GREED, RECUPERATE, BOOST, PROFICIENCY,
     ENLARGE, COUPDEGRACE, MERCY, DEFLECT, ATTRACT, PHOENIX, MEGACRIT);

struct TalentData {
  int level = 0;  // index of its group
  bool purchased = false;
  TalentType type = TalentType::ATTACK_POWER;
  float value = 0;
  int price = 0;

  int GetPrice() const { return price; }
  float GetUpgradeAmount() const { return value; }
  void Purchase();
  void UpdateStats(TalentsData& talents) const;
  RECORD(TalentData, level, purchased, type, value, price)
};

// The major talent of a group.
struct MajorTalent {
  int group = 0;
  TalentType type = TalentType::NONE;
  float value = 0;
  RECORD(MajorTalent, group, type, value)
};

// Seven ordinary talents and a major one at the end, which opens the next group.
struct TalentGroupData {
  static constexpr int kMajor = 7;

  int id = 0;
  engine::List<TalentData> talents;
  int totalPurchased = 0;

  bool IsTalentUnlocked(int talentId) const;
  bool IsTalentAvailable(int talentId) const;  // the account's level reaches it, too
  bool IsUnlocked() const { return IsTalentUnlocked(0); }
  bool HasMajorNode() const { return talents[kMajor].type != TalentType::NONE; }
  bool IsTalentPurchased(int index) const { return talents[index].purchased; }
  bool PurchaseTalent(int talentId);
  RECORD(TalentGroupData, id, talents, totalPurchased)
};

// The upgrades that gold buys for good. What they add up to is worked out anew at every load and purchase.
class TalentsData : public Savable {
 public:
  engine::List<std::shared_ptr<TalentGroupData>> talentGroupData;
  double apMultiplierFromTalents = 0;
  float armorFromTalents = 0, healFromTalents = 0;  // armour in percentage points of damage
  double hpMultiplierFromTalents = 0;
  engine::List<float> majorTalentValues;  // for types from DRAIN on

  void InitializeTalentGroupData();
  void ReCalculateTalents();
  float GetMajorTalentValue(TalentType type) const;
  bool CanBuyAnyPermanentUpgrade() const;
  int GetPermanentUpgradesLevel() const;
  int GetLastUnlockedTalentGroup() const;
  int GetTotalPermanentUpgradesCount() const;

  void OnEveryLoad() override;

  RECORD(TalentsData, talentGroupData, apMultiplierFromTalents, armorFromTalents, healFromTalents,
         hpMultiplierFromTalents, majorTalentValues)
};
