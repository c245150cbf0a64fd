#include "menu/tower/FortuneRoundHandler.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Timelines.h"
#include "player/heroes/HeroesData.h"

using namespace engine;

COMPONENT(FortuneRound);
COMPONENT(FortuneRoundHandler);

namespace {

// Where the hero's places are, and how much smaller each is than the first.
constexpr float kFirst = 115, kStep = 121;  // units
constexpr float kSizes[] = {1, 0.95f, 0.9f, 0.85f, 0.78f};
constexpr float kLeap = 0.1f, kAir = 0.34f;  // seconds

Vec2 PlaceOf(int slot) { return {0, kFirst + kStep * static_cast<float>(slot)}; }

}  // namespace

void FortuneRound::Play(const char* state) const { Need<Timelines>()->Play(state); }

int FortuneRoundHandler::FirstOf(int current) const {
  return std::max(std::min(current, tower->floors.Count() - kVisible), 0);
}

// The top floor stands in the last place, also of a tower that is lower than that.
int FortuneRoundHandler::SlotOf(int floor, int lowest) const {
  return floor == tower->floors.Count() - 1 ? kVisible - 1 : floor - lowest;
}

FortuneRound* FortuneRoundHandler::RoundOf(int floor, int lowest) const {
  if (floor == tower->floors.Count() - 1) return lastRound;
  const Ref<FortuneRound> rounds[] = {round0, round1, round2, round3, round4};
  const int place = floor - lowest + 1;
  return place >= 0 && place < std::ssize(rounds) ? rounds[place].Get() : nullptr;
}

void FortuneRoundHandler::InitializeRounds(int current) {
  first = FirstOf(current);
  hero->ShowWorn(Saved<HeroesData>().GetCurrentHeroType());
  Timelines& movements = *Need<Timelines>();
  movements.Stop();
  movements.Make("rest").Complete();
  const Ref<FortuneRound> rounds[] = {round0, round1, round2, round3, round4};
  for (int i = 0; i < std::ssize(rounds); i++) Show(*rounds[i], first - 1 + i, current);
  Show(*lastRound, tower->floors.Count() - 1, current);
  // Once nothing lies between them and the top, the clouds have gone.
  if (first == tower->floors.Count() - kVisible) {
    std::exchange(haveCloudsGone, true) ? movements.Make("part").Complete() : void(movements.Play("part"));
  } else {
    haveCloudsGone = false;
  }
  const int slot = SlotOf(current, first);
  roundPointerTransform->SetAnchoredPosition(PlaceOf(slot));
  roundPointerTransform->Object().SetLocalScale(Vec3(kSizes[slot]));
}

void FortuneRoundHandler::Show(FortuneRound& round, int floor, int current) const {
  const bool isJackpot = tower->IsJackpot(floor), isFloor = floor >= 0 && floor < tower->floors.Count();
  round.bgImage->SetPicture(isJackpot ? jackpotBg : standardBg);
  round.lit->SetPicture(isJackpot ? jackpotLit : standardLit);
  round.circleImage->SetPicture(isJackpot ? jackpotCircle
                                          : circleSprites[tower->PassedDeckCount(floor) % circleSprites.Count()]);
  round.circleImage->Object().SetActive(isFloor);
  round.roundText->SetText(isFloor ? std::to_string(floor + 1) : "");
  round.Play(floor < 0 || floor > current ? "ahead" : floor == current ? "now" : "claimed");
}

void FortuneRoundHandler::Claim(int floor) const {
  if (const FortuneRound* round = RoundOf(floor, first)) round->Play("claim");
}

Sequence FortuneRoundHandler::AnimateNextRound(int current) {
  const Timelines& movements = *Need<Timelines>();
  const Sequence climb = Sequence::New(this).Unscaled();
  if (FirstOf(current) > first) {
    climb.Append(movements.Make("climb"));
  } else {
    const int slot = SlotOf(current, first);
    climb.Append(movements.Make("hop"));
    climb.Insert(kLeap, MoveAnchored(roundPointerTransform, PlaceOf(slot), kAir).Eased(Ease::InOutQuad));
    climb.Insert(kLeap, Tweens::Scale(&roundPointerTransform->Object(), kSizes[slot], kAir));
  }
  return climb.AppendCallback(this, [this, current] { InitializeRounds(current); });
}
