/*
 * Consists of a single ASSET entry for the StageData type.
 */
#include "run/StageData.h"

#include "engine/content/Assets.h"

ASSET(StageData);
