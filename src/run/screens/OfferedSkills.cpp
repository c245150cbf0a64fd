#include "run/screens/OfferedSkills.h"

engine::Static<engine::Ref<OfferedSkills>> OfferedSkills::instance;
