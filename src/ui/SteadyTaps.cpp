#include "ui/SteadyTaps.h"

COMPONENT(SteadyTaps);
