#pragma once
#include <string>

// Compares many lines with those in golden/NAME.txt, which somebody found good. GOLDEN=write accepts the present ones:
// what has changed then stands in the commit.
void ExpectAsBefore(const std::string& name, const std::string& lines);
