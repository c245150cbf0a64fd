#pragma once

// Pictures of what tests open, in any language: with LANG=fr_FR and ALBUM=/tmp/french they leave one there whenever
// they have waited for half a second and something else is to be seen.
namespace Album {

bool IsWanted();
void Open();
void Add();

}  // namespace Album
