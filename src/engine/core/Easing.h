#pragma once
#include "engine/data/Enum.h"

namespace engine {

// How a change is distributed over its duration.
ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart,
     OutQuart, InOutQuart, InExpo, OutExpo, InOutExpo, InBack, OutBack, InOutBack);

constexpr float kUsualOvershoot = 1.70158f;  // of Back easings, in which a value goes too far and comes back

float ApplyEase(Ease ease, float part, float overshoot = kUsualOvershoot);

}  // namespace engine
