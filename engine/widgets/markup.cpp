#include "engine/widgets/markup.h"

#include <charconv>

namespace engine {

namespace {

constexpr std::string_view invisibleMarkupEscape = "\u200b";  // a zero-width space, which is never part of markup

// "ffcc00" or "ffcc0080"
bool ReadHexColour(std::string_view text, Colour& colour) {
  uint32_t rgba = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), rgba, 16);
  if (error != std::errc{} || end != text.data() + text.size() || (text.size() != 6 && text.size() != 8)) return false;
  if (text.size() == 6) rgba = rgba << 8 | 0xff;
  colour = {static_cast<uint8_t>(rgba >> 24), static_cast<uint8_t>(rgba >> 16), static_cast<uint8_t>(rgba >> 8),
            static_cast<uint8_t>(rgba)};
  return true;
}

// Control characters, text directions, joiners and variation selectors. Fonts don't draw them, but keyboards send them,
// for example with emoji.
bool IsInvisible(uint32_t code) {
  return (code < ' ' && code != '\n') || code == 0xad || (code >= 0x200b && code <= 0x200f) ||
         (code >= 0x2028 && code <= 0x202e) || (code >= 0x2060 && code <= 0x206f) ||
         (code >= 0xfe00 && code <= 0xfe0f) || code == 0xfeff;
}

// Removes the first character from a UTF-8 text and returns its code.
uint32_t TakeFirstCodePoint(std::string_view& text) {
  auto byte = [&](size_t i) { return i < text.size() ? static_cast<uint8_t>(text[i]) : uint8_t(0); };
  uint32_t code = byte(0);
  size_t length = 1;  // bytes
  if (code >= 0xc0) ++length;
  if (code >= 0xe0) ++length;
  if (code >= 0xf0) ++length;
  if (length > 1) code &= 0x7f >> length;
  for (size_t i = 1; i < length; ++i) code = code << 6 | (byte(i) & 0x3f);
  text.remove_prefix(std::min(length, text.size()));
  return code;
}

}  // namespace

std::string PlayerText::EscapedForMarkup() const {
  std::string safe(invisibleMarkupEscape);  // otherwise "[" + name + "]" would be markup for a player called "ff0000"
  for (char c : raw) {
    safe += c;
    if (c == '[' || c == '<') safe += invisibleMarkupEscape;
  }
  return safe;
}

bool MarkupReader::ReadCharacterOrPicture() {
  while (!unreadText_.empty()) {
    picture = {};
    if (notation_ != Markup::Off && (unreadText_[0] == '[' || unreadText_[0] == '<') && TryReadMarkup()) {
      if (picture.empty()) continue;
      code = 0;
      return true;
    }
    code = TakeFirstCodePoint(unreadText_);
    if (!IsInvisible(code)) return true;
  }
  return false;
}

bool MarkupReader::TryReadMarkup() {
  if (unreadText_[0] == '[') return notation_ == Markup::Brackets && TryReadBracket();
  return notation_ == Markup::Tags && TryReadTag();
}

bool MarkupReader::TryReadBracket() {
  constexpr size_t maxLength = std::string_view("[ffcc0080]").size();
  size_t end = unreadText_.substr(0, maxLength).find(']');
  if (end == unreadText_.npos) return false;
  std::string_view content = unreadText_.substr(1, end - 1);
  Colour inner;
  if (content == "-") {
    EndColour();
  } else if (ReadHexColour(content, inner)) {
    BeginColour(inner);
  } else {
    return false;
  }
  unreadText_.remove_prefix(end + 1);
  return true;
}

bool MarkupReader::TryReadTag() {
  size_t end = unreadText_.find('>');
  if (end == unreadText_.npos) return false;
  std::string_view tag = unreadText_.substr(1, end - 1);
  auto removePrefix = [&](std::string_view start) {
    if (!tag.starts_with(start)) return false;
    tag.remove_prefix(start.size());
    return true;
  };
  Colour inner;
  if (tag == "b" || tag == "/b") {
    bold = tag == "b";
  } else if (tag == "/color") {
    EndColour();
  } else if (removePrefix("sprite name=")) {
    picture = tag;
  } else if ((removePrefix("color=#") || removePrefix("#")) && ReadHexColour(tag, inner)) {
    BeginColour(inner);
  } else {
    return false;
  }
  unreadText_.remove_prefix(end + 1);
  return true;
}

void MarkupReader::BeginColour(Colour inner) {
  if (depth_ < outerColours_.size()) outerColours_[depth_] = colour;
  ++depth_;
  colour = inner;
}

void MarkupReader::EndColour() {
  if (depth_ == 0) return;
  --depth_;
  if (depth_ < outerColours_.size()) colour = outerColours_[depth_];
}

}  // namespace engine
