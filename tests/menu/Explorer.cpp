#include "menu/Explorer.h"

#include <algorithm>
#include <array>

#include "Finger.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "engine/world/Pointer.h"
#include "ui/PriceButton.h"

using engine::Button;
using engine::Image;
using engine::SceneObject;
using engine::Text;

namespace {

constexpr float kLeast = 0.5f;  // the wish below which he would rather play
constexpr int kMostBack = 20;   // times in a visit that he takes the same way back without a doubt
constexpr float kNew = 5;       // value of a button that he has never tried; badges count more
constexpr float kAsks = 1;      // value of a price that he can't pay: he is told what he lacks, and where there is more

bool Draws(const Button& button, std::string_view picture) {
  return std::ranges::any_of(button.Object().GetAllInChildren<Image>(),
                             [picture](const Image* each) { return each->picture.Path() == picture; });
}

// A cross, an arrow that points to the left, or the swords that he fights with.
bool LeadsBack(const Button& button) {
  return std::ranges::any_of(button.Object().GetAllInChildren<Image>(), [](const Image* each) {
    const std::string& picture = each->picture.Path();
    return picture == "ui/cross" || picture == "emoji/crossed-swords" ||
           (picture == "ui/arrow" && each->Object().LocalScale().x < 0);
  });
}

bool Hangs(const SceneObject& tile, std::string_view picture) {
  for (int i = 0; i < tile.ChildCount(); i++) {
    const auto* image = tile.Child(i)->IsActiveInTree() ? tile.Child(i)->Get<Image>() : nullptr;
    if (image && image->picture.Path() == picture) return true;
  }
  return false;
}

// A badge on the button or beside it on the same tile.
bool HasBadge(const Button& button) {
  return std::ranges::any_of(std::initializer_list<const char*>{"ui/badge", "ui/badge-quiet"}, [&](const char* each) {
    return Draws(button, each) || Hangs(*button.Object().Parent(), each);
  });
}

// Such as the frame of a button that should be pressed, or what shines behind a talent.
bool IsBreathingLight(const Image& image) {
  constexpr std::string_view kLights[] = {"ui/glow", "ui/frame", "ui/rounded"};
  return image.Object().Get<engine::Timelines>() &&
         std::ranges::find(kLights, image.picture.Path()) != std::end(kLights);
}

// An arrow on a piece that can be raised, or the mark of levels without use.
bool IsCalling(const Button& button) {
  return HasBadge(button) || Draws(button, "ui/up") || Draws(button, "ui/slot-mark") ||
         std::ranges::any_of(button.Object().GetAllInChildren<Image>(),
                             [](const Image* each) { return IsBreathingLight(*each); });
}

// A golden frame inside the tile: in the forge, whatever can be fused now.
bool Fits(const Button& button) {
  return std::ranges::any_of(button.Object().GetAllInChildren<Image>(), [](const Image* each) {
    return each->Object().Name() == "fits" && each->picture.Path() == "ui/frame";
  });
}

// In the order of reading: pieces that can be fused lie in rows, and he begins with those at the top, which he wears.
float FusingWish(const Button& button) {
  const engine::Vec3 place = button.Object().Position();
  return 8.8f + (place.y - place.x / 10) / 100'000;
}

bool Recycles(const Button& button) { return Draws(button, "icon/recycle silver") || Draws(button, "icon/recycle"); }

// A bolt above the price. He always has enough of it to play.
bool SellsEnergy(const Button& button) { return Hangs(*button.Object().Parent()->Parent(), "emoji/high-voltage"); }

// Prices that he can't pay are red.
bool CanPay(const PriceButton& button) { return button.prices->Shown().find("=short>") == std::string::npos; }

// Prices in money have no picture. He only asks once more what the store says.
bool CostsMoney(const PriceButton& button) {
  const std::string& price = button.prices->Shown();
  return !price.empty() && price.find("<sprite") == std::string::npos;
}

}  // namespace

void Explorer::BeginVisit(bool thorough) {
  visit.clear();
  isThorough = thorough;
}

std::string Explorer::PlaceOf(const SceneObject& object, bool tellsRows) {
  std::string place;
  for (const SceneObject* each = &object; each->Parent(); each = each->Parent()) {
    int same = 0;
    for (int i = 0; tellsRows && i < each->SiblingIndex(); i++)
      same += each->Parent()->Child(i)->Name() == each->Name();
    place = "/" + each->Name() + (same > 0 ? std::to_string(same) : "") + place;
  }
  return place;
}

bool Explorer::Says(const Button& button, std::string_view key) {
  return std::ranges::any_of(button.Object().GetAllInChildren<Text>(),
                             [key](const Text* each) { return each->GetKey() == key; });
}

Button* Explorer::PlayButton() {
  const std::vector<Button*> seen = Finger::FindAll();
  const auto found = std::ranges::find_if(seen, [](const Button* each) { return Says(*each, kPlay); });
  return found == seen.end() ? nullptr : *found;
}

// Buttons of an advert that he left before: from then on he watches until it can be closed.
bool Explorer::IsAdvert(const Button& button) const {
  return Says(button, "ui_advert_close") && taps.contains(PlaceOf(button.Object(), false));
}

bool Explorer::HasTried(const Button& button) const {
  const auto found = taps.find(PlaceOf(button.Object(), false));
  return found != taps.end() && found->second > 0;
}

float Explorer::Wish(const Button& button) const {
  const auto countIn = [](const std::map<std::string, int>& in, const std::string& place) {
    const auto found = in.find(place);
    return static_cast<float>(found == in.end() ? 0 : found->second);
  };
  const std::string place = PlaceOf(button.Object(), true);
  const float ever = countIn(taps, PlaceOf(button.Object(), false)), now = countIn(visit, place);
  const bool isGrey = Draws(button, "ui/button-grey");
  // These buttons are lit only if all is there. The way to the forge shows an anvil.
  const bool fuses = Says(button, "ui_mergeAll") || (Says(button, "ui_fuse") && !Draws(button, "icon/anvil silver"));
  if (fuses && !isGrey) return 9;
  if (hasChoice && ever > 0 && Says(button, "ui_upgrade")) return 0;
  if (Fits(button)) return FusingWish(button);
  if (IsCalling(button)) return 8 / (1 + 5 * now);
  if (ever == 0 && !Draws(button, "ui/button-primary")) return kNew;
  if (ever == 0) return habit == Habit::MainButtonFirst ? kNew + 1 : kNew - 1;
  if (Draws(button, "ui/check")) return 0;  // a card that is chosen already
  if (SellsEnergy(button) || Recycles(button)) return 0;
  if (Says(button, "ui_levelDown") || Says(button, "ui_gradeDown")) return isUseless ? 4 : 0;
  if (Says(button, "ui_salvage")) return Draws(button, "ui/button-primary") ? 4 : 0;  // for gear without use, or a hero
  if (Says(button, "ui_inventory_unequip") || Says(button, "ui_select")) return 0;
  const auto* price = button.Object().Get<PriceButton>();
  if (price && !CanPay(*price) && !hasChoice && isThorough && now == 0) return kAsks;
  if (isGrey) return 0.1f / (1 + now);  // such as "Give up": the last thing that he does
  if (Says(button, "ui_inventory_equip") && !isBetter) return 0;
  if (price) {
    if (CostsMoney(*price)) return 1 / (1 + now);
    return CanPay(*price) && !hasChoice ? 4 / (1 + now / 10) : 0;
  }
  if (Draws(button, "ui/button-primary") && wasCalled) return 3 / (1 + now);
  return (isThorough || wasCalled || useful.contains(place) ? 1 : 0.4f) / (1 + now);
}

bool Explorer::Tap() {
  Button *best = nullptr, *back = nullptr;
  float most = 0;
  bool couldPlay = false;
  const std::vector<Button*> seen = Finger::FindAll();
  if (std::ranges::any_of(seen, [this](const Button* each) { return IsAdvert(*each); })) {
    last.clear();
    return true;
  }
  // He only pays for pieces that he wears and for his hero.
  hasChoice = std::ranges::any_of(
      seen, [](const Button* each) { return Says(*each, "ui_inventory_equip") || Says(*each, "ui_select"); });
  for (Button* each : seen) {
    if (Says(*each, kPlay)) {
      couldPlay = true;
      continue;
    }
    taps.try_emplace(PlaceOf(each->Object(), false), 0);
    const float wish = Wish(*each) * (Fits(*each) ? 1 : random.Range(0.9f, 1.0f));
    if (LeadsBack(*each)) {
      if (!back || HasTried(*back)) back = each;
    } else if (wish > most) {
      most = wish, best = each;
    }
  }
  if (most < kLeast && (couldPlay || (!back && random.Value() < 0.5f))) return false;  // a dead end: try any tap
  const bool isNewWayBack = back && !HasTried(*back) && most < (habit == Habit::WayBackFirst ? kNew + 1 : kNew / 2);
  // Where each way on leads back here, such as a question whether to leave, he answers it in the end.
  const bool isCircle = back && best && visit[PlaceOf(back->Object(), true)] > kMostBack && random.Value() < 0.5f;
  Button* const chosen = back && !isCircle && (most < kLeast || isNewWayBack) ? back : best;
  if (!chosen) return false;
  // Remembers how to reach what he could buy.
  const std::string place = PlaceOf(chosen->Object(), true);
  if (chosen->Object().Get<PriceButton>() && most > kAsks) {
    useful.insert(before.begin(), before.end());
  } else {
    before = {before[1], place};
  }
  isBetter = HasBadge(*chosen);
  isUseless = IsCalling(*chosen) && Recycles(*chosen);
  wasCalled = IsCalling(*chosen) || (wasCalled && !back);
  last = PlaceOf(chosen->Object(), false);
  taps[last]++;
  visit[place]++;
  Finger::Tap(*chosen);
  return true;
}

void Explorer::HadNoAnswer() {
  if (!last.empty()) taps[last]--;
}
