#include "toolkit/logger_data.h"

#include <boost/json.hpp>

namespace plazio {

namespace {

constexpr Colour categoryColours[] = {
    {50, 205, 50, 255},   {0, 255, 255, 255}, {255, 0, 255, 255}, {255, 191, 204, 255}, {0, 255, 0, 255},
    {255, 105, 181, 255}, {255, 235, 4, 255}, {255, 102, 0, 255}, {255, 165, 0, 255},   {255, 20, 181, 255}};

}  // namespace

size_t LoggerData::IndexOfCategory(std::string_view category) const {
  return std::ranges::find(categories_, category) - categories_.begin();
}

void LoggerData::Log(LogMessage entry) {
  if (IndexOfCategory(entry.categoryName) == categories_.size()) {
    categories_.push_back(entry.categoryName);
    if (!colours_.contains(entry.categoryName)) {
      Colour colour;  // white for EngineConsole
      if (entry.categoryName != LogCat::EngineConsole) {
        colour = categoryColours[colorIndex_ % std::size(categoryColours)];
        ++colorIndex_;
      }
      colours_[entry.categoryName] = colour;
    }
  }
  entries_.push_back(std::move(entry));
}

void LoggerData::Clear() {
  entries_.clear();
  colorIndex_ = 0;
}

bool LoggerData::IsMasked(const LogMessage& entry) const {
  const size_t category = IndexOfCategory(entry.categoryName);
  if (category == categories_.size()) return false;
  const size_t bit = category % 32;
  return (currentCategoryMask >> bit) & 1;
}

std::vector<const LogMessage*> LoggerData::GetMaskedLogMessages() const {
  std::vector<const LogMessage*> shown;
  for (auto& entry : entries_) {
    if (IsMasked(entry)) shown.push_back(&entry);  // "masked" means shown
  }
  return shown;
}

std::array<int, 5> LoggerData::CountShownByType() const {
  std::array<int, 5> count{};
  for (const LogMessage* entry : GetMaskedLogMessages()) ++count[static_cast<int>(entry->logType)];
  return count;
}

Colour LoggerData::GetCategoryColor(std::string_view category) const {
  const auto found = colours_.find(category);
  return found == colours_.end() ? Colour{0, 0, 0, 255} : found->second;
}

void LoggerData::SetCategoryColor(std::string_view category, Colour colour) {
  colours_.insert_or_assign(std::string(category), colour);
}

// ---- storing --------------------------------------------------------------------------------------
namespace json = boost::json;

std::string LoggerData::OnBeforeSerialize() const {
  json::array entries, categories;
  for (auto& [time, category, text, type, trace] : entries_) {
    entries.push_back(json::array{time, category, text, static_cast<int>(type), trace});
  }
  for (auto& [name, colour] : colours_) {
    categories.push_back(json::array{name, colour.r, colour.g, colour.b, colour.a});
  }
  return serialize(json::object{{"LogMessages", std::move(entries)}, {"LogCategorys", std::move(categories)}});
}

void LoggerData::OnAfterDeserialize(const std::string& stored) {
  const json::value read = json::parse(stored);
  auto text = [](const json::value& value) { return std::string(value.as_string()); };
  categories_.clear();
  colours_.clear();
  Clear();
  for (const json::value& entry : read.at("LogMessages").as_array()) {
    const json::array& e = entry.as_array();
    Log({.unixMilliseconds = e.at(0).to_number<int64_t>(),
         .categoryName = text(e.at(1)),
         .text = text(e.at(2)),
         .logType = LogType(e.at(3).to_number<int>()),
         .stackTrace = text(e.at(4))});
  }
  for (const json::value& category : read.at("LogCategorys").as_array()) {
    const json::array& c = category.as_array();
    auto channel = [&](int i) { return c.at(i).to_number<uint8_t>(); };
    SetCategoryColor(text(c.at(0)), {channel(1), channel(2), channel(3), channel(4)});
  }
}

}  // namespace plazio
