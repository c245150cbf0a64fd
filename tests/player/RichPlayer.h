#pragma once

// Gives the player some of everything that one can own, as after some weeks.
void GrowRich();
