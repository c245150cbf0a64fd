#include "menu/gift/IapGiftPopup.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Numbers.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/GoNow.h"
#include "menu/shell/HomeIcons.h"
#include "menu/shell/NotificationManager.h"
#include "ui/Popups.h"

COMPONENT(IapGiftDay);
COMPONENT(IapGiftPopup);

namespace {

constexpr float kUnwrap = 0.45f;  // seconds in which a parcel opens

IapGiftData& Gift() { return Saved<IapGiftData>(); }
bool IsThere() { return Gift().IsThere(); }

HOME_ICON(
    PurchaseGift, .picture = "ui/icon-gift", .name = "ui_iapGift_icon", .isThere = &IsThere,
    .isWaiting = [] { return Gift().AnyClaimable(); }, .open = [] { Popups::Open("popups/purchase-gift"); },
    .end = [] { return Gift().GetCloseTime(); }, .look = "screens/offer-icon");

// As soon as home has its icon, its time runs.
BADGE(PurchaseGift, &IsThere, [](bool isSeen) {
  if (isSeen) Gift().IsAvailable();
});

std::string DayText(int day) { return engine::FillIn(LanguageManager::GetString("ui_dailyLogin_day"), day + 1); }
std::string Sentence(const char* key, int day) {
  return engine::FillIn(LanguageManager::GetString(key), "<color=good>" + DayText(day) + "</color>");
}

}  // namespace

void IapGiftDay::Initialize(int index) {
  const bool isLocked = Gift().IsLocked(), isClaimed = !isLocked && Gift().IsClaimed(index);
  const bool isClaimable = !isLocked && Gift().IsClaimable(index);
  text->Write(
      [index, isClaimable] { return isClaimable ? "<color=good>" + DayText(index) + "</color>" : DayText(index); });
  lockObject->SetActive(isLocked);
  checkMark->SetActive(isClaimed);
  parcel->Play(isClaimed ? "opened" : isClaimable ? "peek" : "closed");
}

void IapGiftPopup::Open() {
  if (!Gift().IsAvailable()) return;
  CustomPopup::Open();
  const RemoteIapGiftData& config = Gift().remoteData;
  if (Gift().IsLocked()) {  // nobody has been thanked for nothing
    titleText->SetKey("ui_iapGift_before");
  } else {
    config.Title1TextIsKey ? titleText->SetKey(config.Title1Text) : titleText->SetText(config.Title1Text);
  }
  duration->Object().SetActive(config.TimeLimit > 0);
  if (config.TimeLimit > 0) duration->Initialize(Gift().GetCloseTime(), [this] { Close(); });
  ShowDays();
}

void IapGiftPopup::ShowDays() {
  lastDay = Gift().MaxAvailableDay();
  for (int day = 0; day < days.Count(); day++) days[day]->Initialize(day);
  SetDay(Gift().CurrentDayIndex());
}

void IapGiftPopup::OnClickedDay(int index) { SetDay(index); }

void IapGiftPopup::SetDay(int day) {
  currentIndex = day;
  for (int i = 0; i < days.Count(); i++) days[i]->Choose(i == day);
  rewards->Show(Gift().GetRewardData(day).GetItemsToShow());
  isWaiting = !Gift().IsLocked() && !Gift().IsClaimable(day) && !Gift().IsClaimed(day);
  if (isWaiting) return ShowWait();
  buttons->Play(Gift().IsLocked() ? "locked" : "claim");
  if (Gift().IsLocked()) {
    infoText->SetKey("iapGift_desc2");
  } else if (Gift().IsClaimed(day)) {
    infoText->SetKey("iapGift_desc1");
    defaultButton->text->SetKey("ui_claimed");
    defaultButton->Disable();
  } else {
    infoText->Write([day] { return Sentence("iapGift_desc3", day); });
    defaultButton->text->SetKey("ui_claim");
    defaultButton->Enable();
  }
}

void IapGiftPopup::ShowWait() {
  buttons->Play("wait");
  shownSeconds = -1;
  Update();
}

// The next gift may come while the player is looking, at whichever day.
void IapGiftPopup::Update() {
  if (isOpen && !Gift().IsLocked() && Gift().MaxAvailableDay() != lastDay) return ShowDays();
  if (!isOpen || !isWaiting) return;
  const int seconds = std::max(engine::ToInt(Gift().GetTimeRemaining(currentIndex) + 1), 1);
  if (std::exchange(shownSeconds, seconds) == seconds) return;
  const auto time = [seconds] { return LanguageManager::GetShortRemainingTimeString(seconds); };
  timeText->Write(time);
  infoText->Write([day = currentIndex, time] {
    return Sentence("iapGift_desc4", day) + "\n" + engine::FillIn(LanguageManager::GetString("ui_unlocksIn"), time());
  });
}

void IapGiftPopup::OnClaim() {
  const int day = currentIndex;
  const ItemList items = Gift().Claim(day);
  if (!items) return;
  days[day]->Initialize(day);
  days[day]->OpenParcel();
  SetDay(day);
  Popups::Get<RewardsPopup>("popups/rewards")->OpenAfter(kUnwrap, items);
}

void IapGiftPopup::OnBrowseShop() { GoNow::To(CustomEventType::MakeXIAP, {this}); }
