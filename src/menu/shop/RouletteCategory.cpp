#include "base/save/SaveLoadManager.h"
#include "menu/shell/Features.h"
#include "menu/shell/GoNow.h"
#include "menu/shop/RouletteItem.h"
#include "menu/shop/StorePanel.h"

namespace {

RouletteData& Roulette() { return Saved<RouletteData>(); }
bool IsOpen() { return Saved<FeatureUnlockData>().newFeaturePopupRouletteComplete && Roulette().IsThere(); }

FEATURE(
    Roulette, .isDue = &FeatureUnlockData::showNewFeatureRoulette,
    .isOpen = &FeatureUnlockData::newFeaturePopupRouletteComplete,
    .condition =
        [] { return Roulette().IsThere() && FeatureUnlockData::FeatureUnlockCondition(FeatureType::ROULETTE); },
    .title = "ui_roulette_name_default", .about = "ui_roulette_about", .picture = "emoji/slot-machine",
    .event = "roulette", .opened = [] { StorePanel::justUnlocked = StoreSection::Roulette; });

QUEST_PLACE(
    Roulette, .kinds = {ClaimRouletteXTimes, GetEncRoulette}, .panel = 0,
    .open = [] { (*StorePanel::instance)->GoToCategory(StoreSection::Roulette); }, .isThere = &IsOpen,
    .feature = FeatureType::ROULETTE);

}  // namespace

// The shop's roulette.
class RouletteCategory final : public StoreCategory {
 public:
  engine::Ref<RouletteItem> rouletteItem;

  bool HasItems() const override { return IsOpen(); }
  void Fill() override {
    const bool isGolden = Roulette().NextType() == RouletteType::Golden;
    titleText->SetKey(isGolden ? "ui_roulette_name_golden" : "ui_roulette_name_default");
    rouletteItem->Initialize();
  }
  bool Follow() override { return Roulette().TryInitialize() || Roulette().FollowStore(); }
  StoreNews GetNews() const override {
    if (Roulette().IsOver()) return StoreNews::Free;
    const RouletteType next = Roulette().NextType();
    if (next == RouletteType::Golden || !Roulette().HasAttempt()) return StoreNews::None;
    return next == RouletteType::Free ? StoreNews::Free : StoreNews::Advert;
  }
  std::optional<engine::TimeSpan> UntilNew() const override { return Roulette().GetTimePassed(); }
  RECORD_OF(RouletteCategory, StoreCategory, rouletteItem)
};
COMPONENT(RouletteCategory);
