#include "base/content/StringUtils.h"

#include "engine/data/Text.h"

std::string StringUtils::PascalCaseToSnakeCase(std::string_view value) {
  std::string snake;
  for (const char each : value) {
    if (each >= 'A' && each <= 'Z' && !snake.empty()) snake += '_';
    snake += each;
  }
  return engine::ToLower(snake);
}
