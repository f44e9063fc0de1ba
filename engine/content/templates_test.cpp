#include "engine/content/templates.h"

#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

BOOST_DEFINE_ENUM_CLASS(Metal, Gold, Silver)
struct Price {
  Metal metal{};
  int64_t amount = 0;
};
RECORD(Price, metal, amount)

class Shelf : public Component {
 public:
  int depth = 0;
  void Open() { ++depth; }

 protected:
  FIELDS(Shelf, Component, depth, Open)
};
class Shop : public Shelf {
 public:
  bool open = false;
  float rate = 0;
  Vec2 size;
  Colour colour;
  Metal metal{};
  std::string title;
  Ref<Shelf> counter_, missing;  // no object is called "missing"
  std::vector<Ref<Shelf>> shelves;
  std::vector<Price> prices;
  std::vector<float> steps;
  TemplateRef ware;
  FIELDS(Shop, Shelf, open, rate, size, colour, metal, title, counter_, missing, shelves, prices, steps, ware)
};
class Ware : public Component {
 public:
  Ref<Shelf> tag;  // a price tag, not Object::tag
  FIELDS(Ware, Component, tag)
};
class Single : public Component {  // destroys every instance but the first
 public:
  void OnCreated() override {
    if (only) {
      object.DestroyNow();
    } else {
      only = this;
    }
  }
  static inline Ref<Single> only;
  FIELDS(Single, Component)
};
class Unlisted : public Shelf {};  // lacks FIELDS and COMPONENT, so it cannot be copied, and the log calls it Shelf
COMPONENT(Shelf)
COMPONENT(Shop)
COMPONENT(Ware)
COMPONENT(Single)

class TemplateFiles : public StageTest {
 public:
  std::map<std::string, std::string, std::less<>> files{
      {"Ware", "<Ware><Shelf name='tag' depth='7'/></Ware>"},
      {"Shop", R"(<Shop depth="500" open="true" rate="1.5" size="760 420" colour="ffcc00" metal="Silver" title="Quán"
      ware="Ware" steps="0.1, 0.25 1">
  <prices metal="Gold" amount="5000000000"/>
  <prices metal="Silver"/>
  <Shelf name="counter" at="0 20" turn="90" scale="2" tag="front"/>
  <Object name="shelves"><Shelf/><Object/><Shelf/></Object>
  <Ware name="first" tag.depth="3" active="false"/>
</Shop>)"}};
  TemplateFiles() {
    templates.readXmlFile = [this](std::string_view name) {
      auto found = files.find(name);
      return found == files.end() ? "" : found->second;
    };
  }
  void ExpectLoadError(const std::string& xml, std::string_view errorStart) {
    try {
      templates.Add("Bad", xml);
      ADD_FAILURE() << "no error for: " << xml;
    } catch (const BadFile& error) {
      EXPECT_TRUE(std::string_view(error.what()).starts_with(errorStart)) << error.what() << "\n  for " << xml;
    }
  }
};

TEST_F(TemplateFiles, EachCopyHasTheValuesOfTheTemplate) {
  for (int i = 0; i < 2; ++i) {
    Shop& shop = stage.Create<Shop>();
    EXPECT_EQ(shop.object.name, "Shop");
    EXPECT_EQ(shop.depth, 500);
    EXPECT_TRUE(shop.open);
    EXPECT_EQ(shop.rate, 1.5f);
    EXPECT_EQ(shop.size, (Vec2{760, 420}));
    EXPECT_EQ(shop.colour, (Colour{255, 204, 0, 255}));
    EXPECT_EQ(shop.metal, Metal::Silver);
    EXPECT_EQ(shop.title, "Quán");
    EXPECT_EQ(shop.steps, (std::vector<float>{0.1f, 0.25f, 1}));
    ASSERT_EQ(shop.prices.size(), 2u);
    EXPECT_EQ(shop.prices[0].amount, 5'000'000'000);
    EXPECT_EQ(shop.prices[1].metal, Metal::Silver);
    shop.depth = 9;  // must not change the next copy
    shop.object.DestroyNow();
  }
}

TEST_F(TemplateFiles, ACopyContainsTheObjectsOfTheTemplate) {
  Shop& shop = stage.Create<Shop>();
  const Object& counter = *shop.object.FindDescendant("counter");
  EXPECT_EQ(counter.scale, Vec3(2, 2, 1));
  EXPECT_EQ(counter.rotation.z, 90);
  EXPECT_EQ(counter.tag, "front");
  const Object& first = *shop.object.FindDescendant("first");
  EXPECT_FALSE(first.IsActive());
  EXPECT_EQ(first.Get<Ware>()->tag->depth, 3);
}

TEST_F(TemplateFiles, ACopyRefersToItsOwnParts) {
  Shop& prototype = *templates.Get("Shop").Get<Shop>();
  for (int i = 0; i < 2; ++i) {
    Shop& shop = stage.Create<Shop>();
    EXPECT_EQ(shop.counter_->object.Parent(), &shop.object);
    shop.counter_->depth = 9;
    EXPECT_EQ(prototype.counter_->depth, 0);  // the template does not change with its copy
    EXPECT_FALSE(shop.missing);
    EXPECT_EQ(shop.shelves.size(), 2u);
    EXPECT_EQ(CopyTree(*shop.ware.prototype, shop.object).Get<Ware>()->tag->depth, 7);
  }
}

TEST_F(TemplateFiles, MethodsListedInFIELDSCanBeCalledByName) {
  Shop& shop = stage.Create<Shop>();
  EXPECT_TRUE(CallMethod(shop, "Open"));
  EXPECT_EQ(shop.depth, 501);
  EXPECT_FALSE(CallMethod(shop, "Close"));
}

TEST_F(TemplateFiles, ErrorsNameTheirFileAndLine) {
  files["Inner"] = "<Object>\n <Shelf depht='1'/>\n</Object>";
  files["Ring"] = "<Object>\n <Link/>\n</Object>";
  files["Link"] = "<Object>\n\n <Ring/>\n</Object>";
  files["Empty"] = "<!-- nothing yet -->";
  const std::pair<std::string, const char*> mistakes[] = {
      {"<Shelf>\n <Shelf name='a'/>\n <Shelf nmae='b'/>\n</Shelf>", "Bad.xml:3: no field \"nmae\""},
      {"<Object>\n <Shlef/>\n</Object>", "Bad.xml:2: no component or template \"Shlef\""},
      {"<Object>\n <Shelf.Buton/>\n</Object>", "Bad.xml:2: no component or template \"Buton\""},
      {"<Object>\n <shelf depth='1'/>\n</Object>", "Bad.xml:2: no record \"shelf\"; an object begins with a capital"},
      {"<Object>\n <Shelf depth='1' depth='2'/>\n</Object>", "Bad.xml:2: \"depth\" is written twice"},
      {"<Object>\n <Shelf>Hello</Shelf>\n</Object>", "Bad.xml:2: \"Hello\" is outside of attributes"},
      {"<Object/>\n<Object/>", "Bad.xml:2: a file must have one object that contains all others"},
      {"<Shop>\n <Shelf name='a'>\n</Shop>", "Bad.xml:3: Start-end tags mismatch"},
      {"<Shop>\n <Shelf depth='1/>\n</Shop>", "Bad.xml:"},
      {"", "Bad.xml:1: No document element found"},
      {"<Shop counter='till'/>", "Bad.xml:1: no object \"till\""},
      {"<Shop counter='sign'>\n <Object name='sign'/>\n</Shop>", "Bad.xml:1: object \"sign\" has no "},
      {"<Shop till.depth='1'/>", "Bad.xml:1: no object \"till\" among its descendants"},
      {"<Shop ware='Waer'/>", "Bad.xml:1: no object or template \"Waer\""},
      {"<Shop depth='1.5'/>", "Bad.xml:1: \"1.5\" is not a whole number"},
      {"<Shop depth='99999999999'/>", "Bad.xml:1: \"99999999999\" is not a whole number"},
      {"<Shop rate='fast'/>", "Bad.xml:1: \"fast\" is not a number"},
      {"<Shop size='12 x'/>", "Bad.xml:1: \"x\" is not a number"},
      {"<Shop size='1 2 3'/>", "Bad.xml:1: \"1 2 3\" is not one to 2 numbers"},
      {"<Shop at=''/>", "Bad.xml:1: \"\" is not one to 3 numbers"},
      {"<Shop open='yes'/>", "Bad.xml:1: \"yes\" is neither true nor false"},
      {"<Shop colour='red'/>", "Bad.xml:1: \"red\" is not a colour: rrggbb or rrggbbaa"},
      {"<Shop metal='Tin'/>", "Bad.xml:1: \"Tin\" is none of Gold Silver"},
      {"<Shop prices='5'/>", "Bad.xml:1: \"5\" cannot set this field; use an element of its own"},
      {"<Shop>\n <prices metal='Gold' amuont='5'/>\n</Shop>", "Bad.xml:2: no field \"amuont\" in <prices>"},
      {"<Object>\n\n <Inner/>\n</Object>", "Inner.xml:2: no field \"depht\""},
      {"<Object>\n <Ring/>\n</Object>", "Link.xml:3: Ring.xml contains itself"},
      {"<Shop>\n <Empty/>\n</Shop>", "Empty.xml:1: No document element found"},
  };
  for (auto& [xml, errorStart] : mistakes) ExpectLoadError(xml, errorStart);
  EXPECT_EQ(stage.Create<Shop>().depth, 500) << "a failed load changed another template";
}

TEST_F(TemplateFiles, AMissingTemplateIsAnError) { EXPECT_THROW(templates.Get("Missing"), BadFile); }

TEST_F(TemplateFiles, TemplatesWithTooManyObjectsAreRejected) {
  files["Crowd0"] = "<Object/>";
  // Each crowd contains ten of the one before, so Crowd4 has more than 10,000 objects. The limit is 5,000.
  for (int i = 0; i < 4; ++i) {
    std::string children;
    for (int j = 0; j < 10; ++j) children += "<Crowd" + std::to_string(i) + "/>";
    files["Crowd" + std::to_string(i + 1)] = "<Object>" + children + "</Object>";
  }
  ExpectLoadError("<Object>\n <Crowd4/>\n</Object>", "Crowd4.xml:1: contains too many objects");

  std::string tooDeep = "<Object/>";  // the limit is a depth of 100
  for (int i = 0; i < 200; ++i) tooDeep = "<Object>" + tooDeep + "</Object>";
  ExpectLoadError(tooDeep, "Bad.xml:1: contains too many objects inside each other");
}

TEST_F(TemplateFiles, ACopyReportsComponentsThatItLeavesOut) {
  Object& object = NewObject(stage.SceneRoot(), "window");
  object.Add<Unlisted>();
  ExpectError("window/Shelf: left out of a copy; its class needs FIELDS and COMPONENT");
  EXPECT_EQ(CopyTree(object, stage.SceneRoot()).Components().size(), 0u);
}

TEST_F(TemplateFiles, AnObjectCannotContainACopyOfItself) {
  Object& object = NewObject(stage.SceneRoot(), "window");
  EXPECT_THROW(CopyTree(object, NewObject(object)), std::logic_error);
}

TEST_F(TemplateFiles, ATemplateNeedsTheComponentThatItIsNamedAfter) {
  files["Ware"] = "<Shelf/>";
  EXPECT_THROW(stage.Create<Ware>(), BadFile);
}

TEST_F(TemplateFiles, ARefToACopyThatDestroyedItselfIsNull) {
  files["Single"] = "<Single/>";
  Ref<Single> first = stage.Create<Single>(), second = stage.Create<Single>();
  EXPECT_TRUE(first);
  EXPECT_FALSE(second);
}

}  // namespace
}  // namespace engine
