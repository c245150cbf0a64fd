#include "run/world/VisualReferences.h"

COMPONENT(VisualReferences);
