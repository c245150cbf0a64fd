#include "ui/OfferedSkills.h"

engine::Static<engine::Ref<OfferedSkills>> OfferedSkills::instance;
