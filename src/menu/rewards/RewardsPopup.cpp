#include "menu/rewards/RewardsPopup.h"

#include <algorithm>
#include <utility>

#include "base/sounds/SfxManager.h"
#include "engine/core/Guard.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Timelines.h"
using namespace engine;

COMPONENT(RewardsPopup);

namespace {

constexpr float kFirst = 0.3f, kStep = 0.12f;  // seconds until the first tile, and between two
constexpr float kRest = 0.5f;                  // seconds until a tap closes it, after all were shown at once
constexpr float kHead = 130;                   // units from the tiles to the title's middle

}  // namespace

void RewardsPopup::Open(const ItemList& items, const std::vector<ItemType>& noFlowTypes,
                        const std::function<void()>& closeCallback) {
  waiting.push_back({items ? items : ItemList::New(), noFlowTypes, closeCallback});
  if (!isOpen && !visualOpen) Open();
}

engine::Task<> RewardsPopup::OpenAfter(float seconds, ItemList items) {
  waiting.push_back({items, {}, {}});
  co_await engine::WaitSecondsUnscaled(seconds);
  if (!isOpen && !visualOpen && !waiting.empty()) Open();
}

void RewardsPopup::Open() {
  if (isOpen) return;
  given = {};
  if (!waiting.empty()) {
    given = std::move(waiting.front());
    waiting.pop_front();
  }
  CustomPopup::Open();
  itemsParent->Init(given.items);
  const Rect& band = *itemsParent->Get<Rect>();
  head->SetAnchoredPosition({0, band.AnchoredPosition().y + band.sizeDelta.y / 2 + kHead});
  tapToTextTmp->Object().SetActive(false);
  SfxManager::PlayMetaSfx(MetaType::RewardDisplay);
  PlaySequence();
}

ItemList RewardsPopup::Held() const {
  ItemList held = ItemList::New();
  const auto add = [&held](const Given& each) {
    for (const ItemPtr& item : each.items) {
      if (std::ranges::find(each.noFlowTypes, item->type) == each.noFlowTypes.end()) held.Add(item);
    }
  };
  if (isOpen) add(given);
  for (const Given& each : waiting) add(each);
  return held;
}

void RewardsPopup::PlaySequence() {
  mainSequence = Sequence::New(this).Unscaled();
  for (int i = 0; i < itemsParent->InTurn(); i++) {
    mainSequence.InsertCallback(kFirst + kStep * static_cast<float>(i), {this, [this, i] { itemsParent->Land(i); }});
  }
  mainSequence.OnComplete(this, &RewardsPopup::OpenTapToText);
}

void RewardsPopup::OpenTapToText() {
  itemsParent->Finish();
  tapToTextTmp->Object().SetActive(true);
}

void RewardsPopup::OnClick(const TouchEvent&) {
  if (!isOpen || IsResting() || IsReading()) return;
  if (mainSequence.IsPlaying()) {
    mainSequence.Complete();
    return Rest(kRest);
  }
  SfxManager::PlayMetaSfx(MetaType::RewardClaim);
  Close();
}

void RewardsPopup::Close() {
  if (!isOpen) return;
  mainSequence.Kill();
  itemsParent->Flow(given.noFlowTypes);
  if (const auto callback = std::exchange(given.closeCallback, {})) Guarded("RewardsPopup", callback);
  CustomPopup::Close();
}

void RewardsPopup::OnClosed() {
  if (!waiting.empty()) Open();
}
