#pragma once
#include <string>
#include <string_view>
#include <vector>

// What no single file can tell: whether somebody answers each event that the game posts, whether what answers has a
// clip, and whether that clip can be right. A line "file: what is wrong" for each fault.
std::vector<std::string> CheckSounds();

bool IsAnswered(std::string_view event);  // whether any node knows the event; call it after CheckSounds
