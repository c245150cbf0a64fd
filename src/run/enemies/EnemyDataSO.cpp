/*
 * Makes EnemyDataSO known as an asset through the ASSET macro.
 */
#include "run/enemies/EnemyDataSO.h"

#include "engine/content/Assets.h"

ASSET(EnemyDataSO);
