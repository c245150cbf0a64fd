#include "run/flow/StageData.h"

#include "engine/content/Assets.h"

ASSET(StageData);
