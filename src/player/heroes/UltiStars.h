#pragma once
#include <array>

// What a star adds to its hero's ultimate, in percent of what that does without stars.
struct UltiStar {
  int harder = 0, sooner = 0;
};

// The first star brings the ultimate. What heroes are promised and what a run does both stand here.
inline constexpr std::array<UltiStar, 5> kUltiStars{
    {{}, {.sooner = 10}, {.harder = 10}, {.sooner = 15}, {.harder = 15}}};

constexpr UltiStar UltiStarsUpTo(int stars) {
  UltiStar sum;
  for (int i = 0; i < stars && i < static_cast<int>(kUltiStars.size()); i++) {
    sum.harder += kUltiStars[static_cast<size_t>(i)].harder;
    sum.sooner += kUltiStars[static_cast<size_t>(i)].sooner;
  }
  return sum;
}
