#include "menu/talents/TalentGroup.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/texts/CalcUtils.h"
#include "engine/core/Tweens.h"

using engine::Vec2;

COMPONENT(TalentGroup);

namespace {

constexpr int kMajor = TalentGroupData::kMajor;
constexpr std::pair<int, int> kWays[] = {{0, 2}, {0, 3}, {1, 3}, {1, 4}, {2, 5},
                                         {3, 5}, {3, 6}, {4, 6}, {5, 7}, {6, 7}};
constexpr int kEntrances[] = {0, 1};
constexpr float kRest = 0.05f;  // seconds after light has arrived

}  // namespace

void TalentGroup::Awake() {
  for (int i = 0; i < talents.Count(); i++) {
    talents[i]->Need<CustomButton>()->clicked.Add(this, [this, i] { OnTalentPressed(i); });
  }
}

const TalentGroupData& TalentGroup::Data() const { return *Saved<TalentsData>().talentGroupData[id]; }

TalentState TalentGroup::StateOf(int talent) const {
  if (Data().IsTalentPurchased(talent)) return TalentState::Bought;
  return isLit && Data().IsTalentAvailable(talent) ? TalentState::Open : TalentState::Closed;
}

bool TalentGroup::IsLast(int talent) const { return talent >= (Data().HasMajorNode() ? kMajor : kMajor - 2); }

void TalentGroup::InitializeTalents(int newId, bool isLitNow) {
  id = newId;
  isLit = isLitNow;
  engine::Tweens::Kill(this);
  engine::Tweens::Kill(wall);
  engine::Tweens::Kill(ledge);
  wall->color = CurrentLook().wall;
  ledge->color = CurrentLook().ledge;
  talents[kMajor]->Object().SetActive(Data().HasMajorNode());
  levelText->Show("ui_permanentUpgrades_level", id + 2);
  UpdateTalents();
}

void TalentGroup::UpdateTalents() {
  plate->SetPicture(CurrentLook().plate);
  lock->SetActive(!isLit);
  fires->SetActive(isLit);
  for (int i = 0; i <= kMajor; i++) {
    if (talents[i]->Object().IsActive()) talents[i]->Show(Data().talents[i].type, StateOf(i));
  }
  ShowWays();
  ShowToGo();
}

// A point of health or two is a step towards something that is felt: how many are left, and what that will be. The
// promise stays until the great talent is bought.
void TalentGroup::ShowToGo() {
  const int left = kMajor - static_cast<int>(std::count_if(Data().talents.begin(), Data().talents.begin() + kMajor,
                                                           [](const TalentData& each) { return each.purchased; }));
  const bool isPromised = isLit && Data().HasMajorNode() && !Data().IsTalentPurchased(kMajor);
  toGo->Object().SetActive(isPromised && left > 0);
  toGoText->Show("ui_permanentUpgrades_toGo", left);
  goal->SetActive(false);  // which ends what it still tells of a purchase
  goal->SetActive(isPromised);
  if (isPromised) ShowEffect(*goalText, Data().talents[kMajor]);
}

void TalentGroup::ShowEffect(engine::Text& text, const TalentData& great) {
  const int effect = static_cast<int>(great.type) - static_cast<int>(TalentType::DRAIN);
  text.Show("ui_permanentUpgrades_bigUpgradeDesc_" + std::to_string(effect),
            CalcUtils::FormatNumber(great.value, true));
}

// The torches catch fire one after the other, then light enters from below.
void TalentGroup::Light() {
  constexpr float kSeconds = 0.6f;
  isLit = true;
  engine::Tint(wall, reached.wall, kSeconds).Unscaled();
  engine::Tint(ledge, reached.ledge, kSeconds).Unscaled();
  plate->SetPicture(reached.plate);
  lock->SetActive(false);
  fires->SetActive(true);
  ShowToGo();
  Need<engine::Timelines>()->Play("light");
  engine::Tweens::Delay(this, kSeconds, &TalentGroup::Enter).Unscaled();
}

// ---- Ways

Vec2 TalentGroup::PlaceOf(int talent) const { return talents[talent]->Get<engine::Rect>()->AnchoredPosition(); }
TalentWays::Way TalentGroup::WayIn(int talent) const {
  const Vec2 end = PlaceOf(talent);
  return {{end.x, ledgeHigh}, end};
}
TalentWays::Way TalentGroup::WayOut(int talent) const {
  const Vec2 start = PlaceOf(talent);
  return {start, {start.x, HeightOf(Data()) + ledgeLow}};
}
TalentWays::Way TalentGroup::Between(int from, int to) const {
  const Vec2 start = PlaceOf(from), end = PlaceOf(to);
  const float middle = (start.y + end.y) / 2;
  return {start, {start.x, middle}, {end.x, middle}, end};
}
TalentWays::Way TalentGroup::WayUp(int talent) const {
  const TalentWays::Way whole = Between(talent, talent < 2 ? 2 : talent < 5 ? 5 : kMajor);
  return {whole[0], whole[1]};
}

void TalentGroup::ShowWays() {
  ways->Clear();
  for (const int talent : kEntrances) ways->Add(WayIn(talent), StateOf(talent) != TalentState::Closed);
  for (const auto& [from, to] : kWays) {
    if (!IsLast(from)) ways->Add(Between(from, to), StateOf(to) != TalentState::Closed);
  }
  for (int i = 0; i <= kMajor; i++) {
    if (!talents[i]->Object().IsActive()) continue;
    const bool isBought = Data().IsTalentPurchased(i);
    if (IsLast(i)) {
      ways->Add(WayOut(i), isBought);
    } else if (isBought) {
      ways->Add(WayUp(i), true);
    }
  }
}

void TalentGroup::Refresh(int talent) { talents[talent]->Change(Data().talents[talent].type, StateOf(talent)); }

void TalentGroup::ShowPurchase(int talent, TalentGroup* next) {
  Refresh(talent);
  ShowToGo();
  if (toGo->Object().IsActive()) toGo->Play("count");
  if (talent == kMajor) {
    ShowEffect(*goalText, Data().talents[kMajor]);
    goal->SetActive(true);
    goal->Need<engine::Timelines>()->Play("reached");
  }
  if (IsLast(talent)) {
    const float seconds = ways->Run(WayOut(talent)).Duration();
    if (next) engine::Tweens::Delay(next, seconds, &TalentGroup::Enter).Unscaled();
    return;
  }
  float seconds = 0;
  for (int i = talent + 1; i <= kMajor; i++) {
    if (!talents[i]->Object().IsActive() || talents[i]->State() != TalentState::Closed) continue;
    if (StateOf(i) == TalentState::Closed) continue;
    const engine::Tween light = ways->Run(Between(talent, i)).OnComplete(this, [this, i] { Refresh(i); });
    seconds = std::max(seconds, light.Duration());
  }
  if (seconds == 0) seconds = ways->Run(WayUp(talent)).Duration();
  engine::Tweens::Delay(this, seconds + kRest, &TalentGroup::UpdateTalents).Unscaled();  // other ways light up, too
}

void TalentGroup::Enter() {
  if (StateOf(0) == TalentState::Closed || talents[0]->State() != TalentState::Closed) return UpdateTalents();
  news->SetActive(false);
  news->SetActive(true);
  for (const int talent : kEntrances) {
    ways->Run(WayIn(talent)).OnComplete(this, [this, talent] { Refresh(talent); });
  }
}
