#include "run/screens/OfferedSkills.h"

COMPONENT(OfferedSkills);
