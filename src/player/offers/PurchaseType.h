#pragma once
#include "engine/data/Enum.h"

// How a deal of the calendar is taken: for an advert, for nothing, or for money.
ENUM(PurchaseType, RewardedAd, Free, Paid);
