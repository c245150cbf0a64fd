#include "menu/rewards/ChestPopup.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <utility>
#include <vector>

#include "audio/engine/Core.h"
#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Timelines.h"
#include "player/config/GameSettings.h"
#include "player/economy/CurrencyData.h"
#include "player/items/ItemKinds.h"
#include "ui/Blow.h"
#include "ui/Popups.h"
#include "ui/PriceButton.h"
#include "ui/ThumbRests.h"
#include "ui/buying/MiniShopPopup.h"
#include "ui/items/RewardTile.h"
using namespace engine;

COMPONENT(ChestPopup);

namespace {

constexpr const char* kPath = "popups/chest";
constexpr float kFirstTile = 0.65f, kStep = 0.05f, kBreath = 0.25f, kSlam = 0.2f;  // seconds
constexpr float kSlamOfOne = 0.97f;            // when a single piece slams, by the timeline "one"
constexpr float kLook = 0.4f, kSettle = 0.2f;  // seconds for which the best piece is shown, and for its flight
constexpr float kShine = 0.4f;                 // how much of its colour a great piece throws over everything
constexpr float kStroke = 0.11f;               // from the start of `RewardDisplay`, and of a slam, to the blow
constexpr float kLongest = 2.9f;  // that all tiles together take: four seconds after the tap everything is told
constexpr float kBand = 117, kName = 134;  // units from the band, and from the name's middle, to that of the title
constexpr float kCalm = 0.7f;              // at a quicker pace only the best piece slams
constexpr float kRest = 0.3f;              // seconds until the next tap counts
constexpr float kUntilOffer = 0.6f;        // until another chest can be bought: its buttons have come

bool IsGreat(ItemRarity rarity) { return rarity >= ItemRarity::Epic; }

// A hero's shard may be worth more than all gear beside it.
ItemList BestFirst(const ItemList& items) {
  std::vector<ItemPtr> sorted(items.begin(), items.end());
  std::ranges::stable_sort(sorted, std::greater(), [](const ItemPtr& each) { return RewardTiles::RarityOf(*each); });
  return ItemList(std::move(sorted));
}

std::string Exclaimed(const std::string& key) {
  return FillIn(LanguageManager::GetString("ui_fuse_rarity"), LanguageManager::GetString(key));
}

std::string TitleOf(const Item& item) {
  if (const auto* shard = dynamic_cast<const HeroShard*>(&item))
    return Exclaimed("ui_heroRarity_" + EnumName(shard->heroRarity));
  if (item.type != ItemType::Gear) return LanguageManager::GetString("ui_rewards");
  return Exclaimed("ui_inventory_itemRarity_" + EnumName(RewardTiles::RarityOf(item)));
}

// Chests without a price aren't opened here again, with or without keys.
int KeysTo(ChestKind kind) {
  return Chests::PriceOf(kind, false) > 0 ? Saved<CurrencyData>().GetKeyCount(Chests::TypeOf(kind).key) : 0;
}

AssetRef KeyPictureOf(ChestKind kind) {
  return SaveLoadManager::Refs().itemSettings.keyRefs[Chests::TypeOf(kind).key].mainSpriteRef;
}

}  // namespace

void ChestPopup::Show(const OpenedChests& opened) {
  auto* popup = Popups::Get<ChestPopup>(kPath);
  popup->waiting.push_back(opened);
  if (!popup->isOpen) popup->Open();
}

bool ChestPopup::IsDone() { return !Popups::Opened(kPath); }

void ChestPopup::Open() {
  if (isOpen) return;
  CustomPopup::Open();
  Init();
}

// Shows the next chest as it falls.
void ChestPopup::Init() {
  opened = {};
  if (!waiting.empty()) {
    opened = std::move(waiting.front());
    waiting.pop_front();
  }
  opened.items = BestFirst(opened.items);
  best = opened.items.IsEmpty() ? ItemRarity::Common : RewardTiles::RarityOf(*opened.items[0]);
  buttons->Object().SetActive(false);
  rewardItem->Need<Group>()->catchesTouches = false;
  Need<WithoutWallet>()->SetEnabled(true);
  backdrop->Need<Timelines>()->Play("light");
  moment = Moment::Closed;
  const bool isEnchanted = opened.kind == ChestKind::Enchanted || opened.kind == ChestKind::MegaHero;
  Paint(isEnchanted ? enchanted : usual);
  chestPanelHandler->Init(opened.kind, lights.Get(best).bright, IsGreat(best));
  keyAmountText->Show("xAmount", opened.amount);
  keyAmountText->Object().SetActive(opened.amount > 1);
  tapToText->SetKey("ui_tapToOpen");
  if (IsMany()) {
    rewardItems->Init(opened.items);
    headerText->SetKey("ui_rewards");
    const Rect& band = *rewardItems->Get<Rect>();
    PlaceHeader(band.AnchoredPosition().y + band.sizeDelta.y / 2 + kBand);
  } else {
    rewardItem->Show(opened.items[0], false);
    PlaceHeader(rewardItemName->Get<Rect>()->AnchoredPosition().y + kName);
    headerText->Write([item = opened.items[0]] { return TitleOf(*item); });
    rewardItemName->Write([item = opened.items[0]] { return item->GetName(); });
  }
  quellon::audio::Core::SetRealtimeParameterInput("chest_best", static_cast<float>(best));
  SfxManager::PlayUISfx(UIType::ChestAppear);
  Need<Timelines>()->Play("appear");
  falling = chestPanelHandler->Fall();
}

ItemList ChestPopup::Held() const {
  ItemList held = ItemList::New();
  if (isOpen) held.AddAll(opened.items);
  for (const OpenedChests& each : waiting) held.AddAll(each.items);
  return held;
}

void ChestPopup::PlaceHeader(float middle) { headerText->Get<Rect>()->SetAnchoredPosition({0, middle}); }

void ChestPopup::Paint(const Light& light) {
  for (const Ref<Graphic>& each : deepParts) each->color = light.deep;
  for (const Ref<Graphic>& each : brightParts) {
    const float alpha = each->Alpha();
    each->color = light.bright;
    each->SetAlpha(alpha);
  }
}

void ChestPopup::OnClick(const TouchEvent&) {
  if (!isOpen || IsResting() || IsReading()) return;
  if (moment == Moment::Closed) {
    PlaySequences();
  } else if (moment == Moment::Opening) {
    Skip();
  } else {
    Disappear();
  }
}

void ChestPopup::PlaySequences() {
  moment = Moment::Opening;
  falling.Cancel();
  Timelines& chest = *chestPanelHandler->Need<Timelines>();
  chest.Stop();
  Need<Timelines>()->Stop();
  if (opened.amount > 1) keyAmountText->Need<Timelines>()->Play("whole");
  tapToText->SetKey("ui_tapToSkip");
  chestSequence = Sequence::New(this).Unscaled();
  chestSequence.Insert(0, chest.Make("open"));
  chestSequence.Insert(0, Need<Timelines>()->Make(IsMany() ? "many" : "one"));
  if (IsMany()) {
    AddTiles();
  } else if (IsGreat(best)) {
    chestSequence.InsertCallback(kSlamOfOne - kBreath, {this, &ChestPopup::HoldBreath});
  }
  chestSequence.OnComplete(this, &ChestPopup::Tell);
}

// From the last one, the most common, to the first. All that are great slam in while the light is down, which comes
// back with the best of them: several in a row would make it flicker. Everybody may look at that one for a moment.
void ChestPopup::AddTiles() {
  const auto isGreat = [this](int index) { return IsGreat(RewardTiles::RarityOf(*opened.items[index])); };
  const bool hasGreat = opened.items.Count() > 0 && isGreat(0);
  float length = hasGreat ? kLook + kSettle : 0;
  for (int i = 0; i < rewardItems->InTurn(); i++) length += isGreat(i) ? kBreath + kSlam : kStep;
  const float pace = std::min(1.0f, kLongest / std::max(length, kStep));
  const bool isCrowded = pace < kCalm;
  bool isDark = false;
  float at = kFirstTile;
  std::vector<float> notes;
  for (int i = rewardItems->InTurn() - 1; i >= 0; i--) {
    const bool slams = isGreat(i) && (i == 0 || !isCrowded);
    if (slams) {
      if (!std::exchange(isDark, true)) chestSequence.InsertCallback(at, {this, &ChestPopup::HoldBreath});
      at += kBreath * pace;
      if (i == 0) chestSequence.InsertCallback(at, {this, &ChestPopup::Swell});
      chestSequence.InsertCallback(at + kStroke, {this, i == 0 ? &ChestPopup::Slam : &ChestPopup::Knock});
    }
    chestSequence.InsertCallback(at, {this, [this, i] { LandTile(i); }});
    if (!isGreat(i) || (isCrowded && i > 0)) notes.push_back(at);
    at += (isGreat(i) ? kSlam : kStep) * pace;
  }
  AddNotes(notes);
  if (!hasGreat) return;
  at += kLook * pace;
  chestSequence.InsertCallback(at, {this, [this] { rewardItems->Settle(); }});
  chestSequence.InsertCallback(at + kSettle * pace, {this, [this] { Strike(HapticPreset::LightImpact); }});
}

// Of few tiles each has its note, of many only so many as don't tire, evenly up to the last one.
void ChestPopup::AddNotes(const std::vector<float>& landings) {
  constexpr float kGap = 0.13f, kMostAtOnce = 8;
  if (landings.empty()) return;
  const float gap = std::min(kGap, (landings.back() - landings.front()) / (kMostAtOnce - 1));
  float next = landings.back();
  for (const float at : std::views::reverse(landings)) {
    if (at > next + 0.001f) continue;
    chestSequence.InsertCallback(at, {this, &ChestPopup::Ring});
    next = at - gap;
  }
}

void ChestPopup::Ring() {
  if (!isSkipping) SfxManager::Play2D(SoundEvent::ui_reward_tile);
}

void ChestPopup::LandTile(int index) {
  const bool isGreat = IsGreat(RewardTiles::RarityOf(*opened.items[index]));
  index == 0 && isGreat ? rewardItems->Present() : rewardItems->Land(index);
  if (!isGreat || index > 0) return;
  backdrop->Need<Timelines>()->Play("light");
  flash->color = lights.Get(best).bright;
  flash->SetAlpha(kShine);
  Fade(flash, 0, 0.35f).Unscaled();
}

void ChestPopup::HoldBreath() { backdrop->Need<Timelines>()->Play("darken"); }

void ChestPopup::Strike(HapticPreset how) {
  if (!isSkipping) Blow::Strike(*stage, how);
}

void ChestPopup::Land() {
  Strike(chestPanelHandler->IsDear() ? HapticPreset::HeavyImpact : HapticPreset::MediumImpact);
}

void ChestPopup::Snap() {
  SfxManager::Play2D(SoundEvent::ui_reward_chest_lock);
  Strike(HapticPreset::LightImpact);
}

void ChestPopup::Burst() {
  Paint(lights.Get(best));
  SfxManager::PlayUISfx(UIType::ChestOpen);
}

void ChestPopup::Rise() {
  if (!isSkipping) SfxManager::Play2D(SoundEvent::ui_reward_piece_rise);
}

// Begins early enough that its stroke is heard as the piece slams.
void ChestPopup::Swell() {
  if (!isSkipping && IsGreat(best)) SfxManager::PlayMetaSfx(MetaType::RewardDisplay);
}

void ChestPopup::Slam() {
  backdrop->Need<Timelines>()->Play("light");
  Strike(HapticPreset::MediumImpact);
  if (!isSkipping)
    SfxManager::Play2D(IsGreat(best) ? SoundEvent::ui_reward_piece_slam : SoundEvent::ui_reward_piece_land);
}

// A great piece that isn't the best.
void ChestPopup::Knock() {
  Strike(HapticPreset::MediumImpact);
  if (!isSkipping) SfxManager::Play2D(SoundEvent::ui_reward_piece_land);
}

void ChestPopup::Skip() {
  isSkipping = true;
  chestSequence.Complete();
  isSkipping = false;
  if (!IsGreat(best)) return;
  SfxManager::PlayMetaSfx(MetaType::RewardDisplay);
  Slam();
}

void ChestPopup::Tell() {
  moment = Moment::Told;
  if (IsMany()) rewardItems->Finish();
  rewardItem->Need<Group>()->catchesTouches = true;
  tapToText->SetKey("ui_lucky_continue");
  Rest(kRest);
  const bool hasMore = OfferMore();
  Need<WithoutWallet>()->SetEnabled(!hasMore);
  buttons->Object().SetActive(hasMore);
  buttons->catchesTouches = false;
  offering.Cancel();
  offering = LetBuy();
}

// Taps that continue where the buttons appear don't buy: they go on.
Task<> ChestPopup::LetBuy() {
  co_await WaitSecondsUnscaled(kUntilOffer);
  co_await WaitUntil(ThumbRests());
  buttons->catchesTouches = true;
}

// Nobody pays gems for what his keys open.
bool ChestPopup::OfferMore() {
  const double gems = Saved<CurrencyData>().gem, keys = KeysTo(opened.kind);
  bool isOffered = false;
  for (const auto& [button, several] : {std::pair{one, false}, std::pair{ten, true}}) {
    const int price = opened.items.Count() > 0 ? Chests::PriceOf(opened.kind, several) : 0;
    button->Object().SetActive(price > 0);
    button->Show({{"emoji/gem-stone", gems, static_cast<double>(price)}});
    isOffered |= price > 0;
  }
  if (keys > 0) one->Show({{KeyPictureOf(opened.kind), keys, keys}});
  engine::Text& words = *one->Need<CustomButton>()->text;
  keys > 1 ? words.Show("ui_store_openX", static_cast<int>(keys)) : words.SetKey("ui_open");
  multipleChestOpenText->Show("ui_store_openX", Chests::Several(opened.kind));
  return isOffered;
}

// Rewards of the previous chest don't fly: the next one falls at once.
void ChestPopup::Buy(bool several) {
  if (moment != Moment::Told) return;
  const bool isOpened = !several && KeysTo(opened.kind) > 0 ? Chests::TryOpenWithKeys(opened.kind)
                                                            : Chests::TryBuy(opened.kind, several, opened.category);
  if (!isOpened) return void(shopping = SellGems());
  if (!waiting.empty()) Init();
}

Task<> ChestPopup::SellGems() {
  MiniShopPopup::Open(IapMenu::MINISHOP_CURRENCY_GEM);
  co_await Popups::Get("popups/small-shop")->Closed();
  OfferMore();
}

void ChestPopup::Disappear() {
  IsMany() ? rewardItems->Flow() : rewardItem->Flow();
  waiting.empty() ? Close() : Init();
}
