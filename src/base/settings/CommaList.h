#pragma once
#include <string>

#include "engine/data/Json.h"
#include "engine/data/Numbers.h"
#include "engine/data/Record.h"
#include "engine/data/Text.h"

// A list of numbers that configuration gives as one text, "10, 12.5,8". A piece that is no number is a fault.
template <class T>
class CommaList : public engine::List<T> {
 public:
  using engine::List<T>::List;
  CommaList() = default;
  CommaList(engine::List<T> values) : engine::List<T>(std::move(values)) {}

  static CommaList Parse(std::string_view text) {
    CommaList list = engine::List<T>::New();
    for (std::string_view piece : engine::Split(text, ',')) {
      piece = engine::Trim(piece);
      if (piece.starts_with('+')) piece.remove_prefix(1);
      T number{};
      ReadJson(engine::Json(std::string(piece)), number);
      list.Add(number);
    }
    return list;
  }
};

template <class T>
void ReadJson(const engine::Json& from, CommaList<T>& value) {
  value = from.IsNull() ? CommaList<T>() : CommaList<T>::Parse(from.AsText());
}
template <class T>
void WriteJson(const CommaList<T>& value, engine::Json& to) {
  if (!value) return;
  std::string text;
  for (const T& each : value) text += (text.empty() ? "" : ",") + engine::ToValueText(each);
  to = text;
}
template <class T>
void CopyValue(const CommaList<T>& from, CommaList<T>& to) {
  to = from.Copy();
}
