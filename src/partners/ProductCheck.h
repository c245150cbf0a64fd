#pragma once
#include <string>
#include <vector>

// Products that heroes, the piggy bank or step offers name and the store doesn't have, products whose buyer wouldn't
// get what he pays for, and a piggy bank that never fills: a line "file: what is wrong" for each.
std::vector<std::string> CheckProducts();
