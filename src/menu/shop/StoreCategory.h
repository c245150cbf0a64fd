#pragma once
#include <optional>
#include <string>

#include "engine/core/Component.h"
#include "engine/data/Date.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Text.h"

// The sections of the shop's first page. In which order they stand says assets/screens/shop.json alone.
ENUM(StoreSection, Gems, Gold, Chests, DailyOffers, Roulette, StagePacks);

// What there is to take without paying: something for an advert; something for nothing, or for a key.
enum class StoreNews { None, Advert, Free };

// A section of the shop: heading, time until there is something new, content. It is hidden while it has none. Each
// feature derives its own and puts it on a kit/section:
//   class GoldCategory final : public StoreCategory {
//     void Fill() override { Rows::Fill<CurrencyShopItem>(block, "kit/pack", …); }
//   };
// Its questions are asked once a second, also while it is hidden: `HasItems`, `GetNews` and `UntilNew` change nothing.
class StoreCategory : public engine::Component {
 public:
  StoreSection section = StoreSection::Chests;
  engine::Ref<engine::Text> titleText;
  engine::Ref<engine::SceneObject> time;  // beside the heading
  engine::Ref<engine::Text> timerText;
  std::string timeKey = "ui_newOffersIn";  // the words around hours, minutes and seconds
  engine::Ref<engine::Rect> block;         // where the content stands

  virtual bool HasItems() const { return true; }
  // Shows what there is: whenever the player comes, after each sale, when the store has told its products, and when
  // `Follow` says so.
  virtual void Fill() {}
  // Lets its record follow the clock, once a second while the shop is seen. True: it holds other things now.
  virtual bool Follow() { return false; }
  virtual StoreNews GetNews() const { return StoreNews::None; }
  virtual std::optional<engine::TimeSpan> UntilNew() const { return {}; }  // none: no time is shown

  void Refresh(bool isStale);  // the panel calls it
  RECORD(StoreCategory, section, titleText, time, timerText, timeKey, block)

 private:
  void ShowTime();
  bool wasFilled = false;
};
