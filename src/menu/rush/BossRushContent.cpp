#include "menu/rush/BossRushContent.h"

#include <utility>

#include "base/save/SaveLoadManager.h"
#include "engine/ui/Timelines.h"
#include "player/config/GameSettings.h"
#include "player/progress/BossRushData.h"
#include "ui/buying/Sale.h"

COMPONENT(BossRushContent);

namespace {

constexpr int kExtreme = 1;

// Shows one of the day's rules: its sign, its name, and what it does, in a few words and in a sentence.
template <class Rule>
void Show(KitPart& card, engine::Text& sentence, const char* kind, Rule rule,
          const engine::Map<Rule, engine::AssetRef>& signs) {
  card.Object().SetActive(rule != Rule::None);
  if (rule == Rule::None) return;
  const std::string name(engine::EnumName(rule)), key = std::string("gameplay") + kind + "_";
  card.icon->SetPicture(signs.Get(rule));
  card.text->SetKey(key + name);
  card.detail->SetKey(key + "Card_" + name);
  sentence.SetKey(key + "Desc_" + name);
}

}  // namespace

const char* BossRushContent::State() const {
  const auto& rush = Saved<BossRushData>();
  const auto place = static_cast<size_t>(index);
  if (index == kExtreme && !rush.claimed[0]) return "locked";
  if (rush.claimed[place]) return "claimed";
  if (rush.passed[place]) return "claim";
  return rush.CanPayEnergy(index) ? "fight" : "gems";
}

void BossRushContent::UpdateUI() {
  const auto& rush = Saved<BossRushData>();
  const GameSettings& refs = SaveLoadManager::Refs();
  Show(*buff, *buffText, "Buff", rush.buff, refs.gameplayBuffRefs);
  Show(*debuff, *debuffText, "Debuff", index == kExtreme ? rush.debuff : GameplayDebuff::None, refs.gameplayDebuffRefs);
  rewards->Show(rush.GetRewards(index).GetItemsToShow(), rush.claimed[static_cast<size_t>(index)]);
  energyCostText->SetText(std::to_string(rush.GetEnergyCost(index)));
  Sale{.with = PayWith::Gems, .price = rush.GetGemCost(index)}.ShowCost(*gemPlayButton);
  lockText->SetKey(rush.passed[0] ? "ui_claimNormalModeToUnlockExtreme" : "ui_completeNormalToUnlockExtreme");
  if (std::exchange(state, State()) != state) Appear();
}

void BossRushContent::Appear() { Need<engine::Timelines>()->Play(state); }
