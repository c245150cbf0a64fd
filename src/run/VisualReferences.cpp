/*
 * Consists of a single COMPONENT entry for the VisualReferences type.
 */
#include "run/VisualReferences.h"

COMPONENT(VisualReferences);
