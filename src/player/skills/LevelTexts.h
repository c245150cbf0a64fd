#pragma once
#include <string>

struct PassiveSkillData;

// What a card says that offers several levels at once, counted from 0.
std::string DescribeLevels(const PassiveSkillData& skill, int first, int last);
