#pragma once
#include "engine/data/Enum.h"

namespace engine {

// How a change is spread over its time.
ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart,
     OutQuart, InOutQuart, InExpo, OutExpo, InOutExpo, InBack, OutBack, InOutBack);

constexpr float kUsualOvershoot = 1.70158f;  // of the Back easings

float ApplyEase(Ease ease, float part, float overshoot = kUsualOvershoot);

}  // namespace engine
