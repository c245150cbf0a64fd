#include "menu/races/TournamentEndPopup.h"

#include <algorithm>

#include "base/sounds/SfxManager.h"
#include "player/progress/CustomEventTracker.h"

COMPONENT(TournamentEndPopup);

namespace {

constexpr const char* kPodium[] = {"first", "second", "third"};

}  // namespace

void TournamentEndPopup::Show(const Leaderboard& board, bool hasWon) {
  const int place = board.PlayerIndex();
  mainImage->SetPicture(PictureOf(place, mainSprites));
  ribbonImage->SetPicture(PictureOf(place, ribbonSprites));
  rankText->Show("ui_tournament_placement", place + 1);
  const bool isOnPodium = place < std::ssize(kPodium);
  outcome->Play(isOnPodium ? kPodium[std::max(place, 0)] : hasWon ? "middle" : "none");
  SfxManager::Play2D(isOnPodium ? SoundEvent::ui_meta_roulette_win_great
                     : hasWon   ? SoundEvent::ui_meta_roulette_win
                                : SoundEvent::ui_meta_season_end);
  if (place == 0) CustomEventTracker::GainProgress(CustomEventType::CompleteTournamentFirst, 1, true);
}
