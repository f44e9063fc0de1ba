// Checks that every text key in code and templates is in content/texts.tsv, and that its placeholders are filled.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/content/texts.h"

namespace plazio {
namespace {

namespace fs = std::filesystem;
using View = std::string_view;

std::string ReadFile(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

View UpTo(View text, View end) { return text.substr(0, text.find(end)); }

std::vector<View> PlacesOf(View text) {  // Returns the placeholders of a text: "0" and "gold" of "{0}: {gold}".
  std::vector<View> places;
  for (size_t open = 0; (open = text.find('{', open)) != text.npos; ++open) {
    places.push_back(UpTo(text.substr(open + 1), "}"));
  }
  return places;
}

// Returns the call of Format around this position in a source file, from its opening bracket to the closing one.
View FormatAround(View source, size_t at) {
  size_t begin = source.substr(0, at).find_last_of(";{}");
  size_t open = source.substr(0, at).rfind("Format(");
  if (open == source.npos || (begin != source.npos && open < begin)) return {};
  size_t depth = 0, end = open + 6;
  do {
    depth += source[end] == '(';
    depth -= source[end] == ')';
  } while (++end < source.size() && depth);
  return source.substr(open, end - open);
}

size_t ValuesIn(View call) {  // Returns the number of values that the call passes after the text.
  size_t commas = 0, depth = 0;
  for (char c : call) {
    depth += c == '(' || c == '{';
    depth -= c == ')' || c == '}';
    commas += c == ',' && depth == 1;
  }
  return commas;
}

struct TextsInUse : testing::Test {
  TextsInUse() { texts.Add(ReadFile(root / "content/texts.tsv")); }

  void Check(const fs::path& file) {
    std::string source = ReadFile(file);
    for (size_t at = 0; (at = source.find("\"@", at)) != source.npos; ++at) {
      View rest = View(source).substr(at + 1), key = UpTo(rest, "\"");
      if (key.size() < 2 || key.find_first_of(" .:/{") != key.npos) continue;  // not a key; for example an address
      std::string where = fs::relative(file, root).string() + ": " + std::string(key);
      auto found = texts.textsByKey.lower_bound(key);
      bool isBegun = rest.substr(key.size()).starts_with("\" +");  // "@User_Grade" + number
      if (found == texts.textsByKey.end() || !(isBegun ? View(found->first).starts_with(key) : found->first == key)) {
        ADD_FAILURE() << where << " is not in content/texts.tsv";
        continue;
      }
      auto places = PlacesOf(found->second[0]);
      if (isBegun || places.empty()) continue;
      if (file.extension() == ".xml") {
        ADD_FAILURE() << where << " has placeholders, which a template cannot fill; set the text in code";
      } else if (View(source).substr(0, at).ends_with("Translate(")) {
        View call = FormatAround(source, at);
        for (View place : places) {
          bool isNumber = place.find_first_not_of("0123456789") == place.npos;
          bool isFilled = isNumber ? std::stoul(std::string(place)) < ValuesIn(call)
                                   : call.find("\"" + std::string(place) + "\"") != call.npos;
          EXPECT_TRUE(isFilled) << where << " has a placeholder {" << place << "}; fill it with Format";
        }
      }
    }
  }

  const fs::path root = SOURCE_FOLDER;
  engine::Texts texts;
};

TEST_F(TextsInUse, AreInTheTableWithAllPlaceholdersFilled) {
  for (auto* room : {"toolkit", "core", "widgets", "session", "table", "lobby", "games", "social", "shop", "app"}) {
    if (!fs::exists(root / room)) continue;
    for (auto& entry : fs::recursive_directory_iterator(root / room)) {
      std::string name = entry.path().filename().string();
      bool isSource = name.ends_with(".cpp") || name.ends_with(".h") || name.ends_with(".xml");
      if (isSource && !name.ends_with("_test.cpp") && name != "testing.h") Check(entry.path());
    }
  }
}

}  // namespace
}  // namespace plazio
