#include "partners/brennet/Ads.h"

#include "engine/core/Guard.h"
#include "engine/core/Static.h"
#include "partners/analytics/EventFile.h"

using namespace engine;

namespace brennet {

namespace {

constexpr float kLoading = 0.5f;  // seconds

struct Screen {
  Ads::Page page;
  Ads::Strip strip;
};
Static<Screen> screen;

// The first part of a name says what the publisher has planned there.
Ads::Format FormatOf(const std::string& placement) {
  if (placement.starts_with("InGameBanner")) return Ads::Format::Banner;
  return placement.starts_with("RewardVideo") ? Ads::Format::Rewarded : Ads::Format::Interstitial;
}

// Waits for the end of the advert's page, and doesn't fail.
Task<bool> SeePage(Ads::Format format) {
  if (!screen->page) co_return true;
  try {
    co_return co_await screen->page(format);
  } catch (...) {  // the screen of the advert may have gone
    co_return false;
  }
}

}  // namespace

void Ads::ShowBy(Page page, Strip strip) { *screen = {std::move(page), std::move(strip)}; }

Ads::Ads(const std::shared_ptr<const Session>& session) {
  if (!session) throw Error("adverts need a session");
}

// ---- Places

void Ads::AddPlacement(const std::string& placement) { Add(placement, FormatOf(placement)); }
void Ads::AddPlacementNormalized(const std::string& placement, float, float, float, float) {
  Add(placement, Format::Portfolio);  // other games are shown on a page of their own
}

void Ads::Add(const std::string& placement, Format format) {
  if (placement.empty()) throw Error("Placement identifier cannot be null or empty");
  if (placements.try_emplace(placement, Placement{.format = format}).second) Load(placement);
}

const Ads::Placement& Ads::Find(const std::string& placement) const {
  const auto found = placements.find(placement);
  if (found == placements.end()) throw Error(placement + " is not a valid placement identifier");
  return found->second;
}

void Ads::Change(const std::string& placement, State state) {
  placements[placement].state = state;
  if (onState) Guarded("an advert's state", [&] { onState(placement, state); });
}

Task<> Ads::Load(std::string placement) {
  while (co_await Answered("Ads.Load", kLoading)) Change(placement, State::Failed);
  Change(placement, State::Ready);
}

// ---- Showing one

bool Ads::Show(const std::string& placement) {
  if (Find(placement).state != State::Ready) return false;
  const Application::Answer planned = Application::TakePlanned(kShow);
  const bool isRefused = planned.error.has_value();
  placements[placement].state = isRefused || planned.isLost ? State::Failed : State::Shown;  // can't be shown twice
  isRefused || planned.isLost ? Load(placement) : Run(placement, planned.after);
  return !isRefused;
}

// Runs an advert from Show until the next one is loaded.
Task<> Ads::Run(std::string placement, float after) {
  co_await Answered("Ads.Appear", after);
  if (Find(placement).state != State::Shown) co_return;  // a banner that was hidden at once
  const Format format = Find(placement).format;
  Change(placement, State::Shown);
  if (onRevenue) {
    Guarded("an advert's revenue", [&] { onRevenue(placement, {EnumName(format), "Placeholder", "none", 0}); });
  }
  if (format == Format::Banner) {
    const auto tap = [this, placement, self = weak_from_this()] {
      if (!self.expired()) Change(placement, State::Expanded);
    };
    if (screen->strip) screen->strip(tap);
    co_return;
  }
  Close(placement, co_await SeePage(format));
}

Task<> Ads::Close(std::string placement, bool isEarned) {
  co_await Answered("Ads.Close");
  if (Find(placement).format == Format::Rewarded) TellReward(placement, isEarned);
  Change(placement, State::Hidden);
  Load(placement);
}

void Ads::TellReward(const std::string& placement, bool isEarned) {
  const Application::Answer planned = Application::TakePlanned(kReward);
  if (planned.isLost || !onReward) return;
  using enum RewardResult;
  const RewardResult result = planned.error ? RewardFailed : isEarned ? RewardCompleted : RewardCanceled;
  EventFile::Write("device", "advert", EnumName(result), {}, {{"placement", placement}});
  Guarded("an advert's reward", [&] { onReward(placement, result); });
}

void Ads::Hide(const std::string& placement) {
  const auto& [format, state] = Find(placement);
  if (format != Format::Banner || (state != State::Shown && state != State::Expanded)) return;
  if (screen->strip) screen->strip(nullptr);
  placements[placement].state = State::Hidden;
  Close(placement, false);
}

}  // namespace brennet
