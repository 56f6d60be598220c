// Texts, comma-separated values and XML: what users type comes out whole.
#include "host/system/csv.h"
#include "host/system/numbers.h"
#include "host/system/ranges.h"
#include "host/system/text.h"
#include "host/system/xml.h"
#include <gtest/gtest.h>
#include <libxml/parser.h>

// Case is ignored beyond ASCII too. These tests give each function awkward input and compare the
// exact result, so a change in what is accepted, repaired or refused shows here.
TEST(Text, ComparesTheSameOnEveryMachine) {
    EXPECT_EQ(STR_compare_i("ÄRGER ÅNGSTRÖM Łódź", "ärger ångström łÓDŹ"), 0);
    EXPECT_LT(STR_compare_i("bead", "Beads"), 0);
    EXPECT_GT(STR_collate("bead", "BEAD"), 0); // alike but for the case: by bytes
    // A dictionary would put ä beside a; here it comes after Z.
    EXPECT_LT(STR_collate("Z", "ä"), 0);
    // A byte that is not valid UTF-8 passes unchanged instead of spoiling the rest.
    EXPECT_EQ(STR_make_uc("öse \xFF 1"), "ÖSE \xFF 1");
    // The first limit counts bytes, the second characters. Ö takes two bytes, so "Öse" has 4 bytes
    // and 3 characters, and exceeding either limit is enough.
    EXPECT_FALSE(STR_exceeds_limits("Öse", 4, 3));
    EXPECT_TRUE(STR_exceeds_limits("Öse", 3, 3));
    EXPECT_TRUE(STR_exceeds_limits("Öse", 4, 2));
}

TEST(Text, NamesThatCountOnBecomeARange) {
    // A range needs three names in a row, so SPW1 SPW2 stays. W10 follows W09, but W011 does not
    // follow W10, as its leading zero makes another name of it. The last case starts with the
    // largest 64-bit number: adding 1 would wrap to 0 and wrongly join it to T0.
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {{}, ""},
        {{"SPW1", "SPW2"}, "SPW1 SPW2"},
        {{"SPW8", "SPW9", "SPW10", "SPW12", "DAT13"}, "SPW8-SPW10 SPW12 DAT13"},
        {{"A", "A1", "A2", "A3", "B4"}, "A A1-A3 B4"},
        {{"W08", "W09", "W10", "W011", "W12"}, "W08-W10 W011 W12"},
        {{"3", "2", "1"}, "3 2 1"},
        {{"T18446744073709551615", "T0", "T1", "T2"}, "T18446744073709551615 T0-T2"},
    };
    for (const auto& [names, text] : cases) EXPECT_EQ(STR_join_ranges(names), text);
}

TEST(Text, NumbersAreReadAsPeopleWriteThem) {
    // An empty optional means that the text is refused. "plain" takes a bare number and nothing
    // around it, "written" also a plus sign, spaces, fractions and commas between groups of three
    // digits. "12,5" and "0,125" might mean decimals and are refused rather than guessed. The
    // minus of "-1-1/4" covers both parts: -(1 + 0.25) = -1.25. The last case, 1 with 400 zeros,
    // is beyond a double and must not become infinity.
    struct {
        std::string text;
        std::optional<double> plain, written;
    } const cases[] = {{"12.5", 12.5, 12.5},
                       {" +12.5 ", {}, 12.5},
                       {"-3", -3, -3},
                       {"1.2 mm", {}, {}},
                       {"12,5", {}, {}},
                       {"1,200", {}, 1200},
                       {"-12,345,678.5", {}, -12'345'678.5},
                       {"0,125", {}, {}},
                       {"1,2000", {}, {}},
                       {"5/16", {}, 0.3125},
                       {"-1-1/4", {}, -1.25},
                       {"1 3/8", {}, 1.375},
                       {"1-4", {}, {}},
                       {"1 4", {}, {}},
                       {"3/0", {}, {}},
                       {"1.5/2", {}, {}},
                       {"--3", {}, {}},
                       {"1e3", 1000, 1000},
                       {"mm", {}, {}},
                       {"", {}, {}},
                       {"inf", {}, {}},
                       {"1" + std::string(400, '0'), {}, {}}};
    for (const auto& c : cases) {
        EXPECT_EQ(KYR::PlainNumber(c.text), c.plain) << c.text;
        EXPECT_EQ(KYR::WrittenNumber(c.text), c.written) << c.text;
    }
    // The int ends at the point, and text left over means no number.
    EXPECT_EQ(KYR::PlainNumber<int>("2.5"), std::nullopt);
    EXPECT_EQ(KYR::WrittenInteger("1,200"), 1200);
    // Only differences as small as rounding leaves are removed: 25.0000001 and a third stay as
    // they are. 0.31496062992125956 is not round itself but is 8 mm in inches, so it becomes
    // exactly 8 / 25.4.
    for (const auto& [value, clean] : {std::pair{24.999999999999996, 25.},
                                       {0.18749999999999997, 0.1875},
                                       {25.0000000000018, 25.},
                                       {0.31496062992125956, 8 / 25.4},
                                       {-3.0000000000000004e6, -3e6},
                                       {1. / 3, 1. / 3},
                                       {25.0000001, 25.0000001},
                                       {0., 0.}})
        EXPECT_EQ(KYR::WithoutNoise(value), clean);
    // Too large for an int: the result is 0, not a number cut short.
    EXPECT_EQ(KYR::WrittenInteger("99999999999"), 0);
}

TEST(Text, TheTranslatorsMarkNeverReachesTheUser) {
    EXPECT_EQ(nat110("##46Fillet"), "Fillet");
    // The marks that are cut off have two digits after the signs; this has one and stays.
    EXPECT_EQ(nat110("##4"), "##4");
    EXPECT_EQ(KYR::System::L10N::Localize("bead", "##13Bead", "Weld"), "Bead");
}

TEST(Csv, EveryFieldComesBack) {
    // Quotes, commas, outer spaces and line breaks, each of which would change or split a field if
    // written bare.
    const std::vector<std::string> fields{"5\" pipe",         "a,b",  "", " outer ", "two\nlines", "\"",
                                          "\"quoted\" start", "ö\r\n"};
    const std::string text = CsvLine(fields) + CsvLine(std::vector<std::string>{"next"});
    std::size_t pos = 0;
    // pos moves on to the next record, although this one has line breaks inside its fields.
    EXPECT_EQ(CsvNext(text, pos), fields);
    EXPECT_EQ(CsvNext(text, pos), std::vector<std::string>{"next"});
    // The end is told apart from a record with one empty field.
    EXPECT_EQ(CsvNext(text, pos), std::nullopt);
}

TEST(Csv, ReadsWhatOtherProgramsWrite) {
    // A quote inside a bare field is an ordinary character. A space before an opening quote is
    // dropped, one after the closing quote is kept. A quote that is never closed ends with its
    // line, so it cannot swallow the next record. The last line has no line break.
    const std::string text = "5\" pipe, \"a,b\" ,\r\n1,\"never closed, 3\n4,\"x,y\"";
    std::size_t pos = 0;
    EXPECT_EQ(CsvNext(text, pos), (std::vector<std::string>{"5\" pipe", "a,b ", ""}));
    EXPECT_EQ(CsvNext(text, pos), (std::vector<std::string>{"1", "never closed, 3"}));
    EXPECT_EQ(CsvNext(text, pos), (std::vector<std::string>{"4", "x,y"}));
    EXPECT_EQ(CsvNext(text, pos), std::nullopt);
}

TEST(Xml, AwkwardNamesAndTextsGiveADocumentThatParses) {
    const char* const titles[] = {"a><evil/><b", "1st <x>&\"", "",        ":",          "a:b", "a:b:c",    "a:1",
                                  "xml:lang",    "xmlns",      "xmlns:q", "Länge (mm)", "-x",  "\x01\xFF", "weld id"};
    XmlWriter w("root");
    // Written as it is, the "?>" inside would end the instruction too early.
    w.Pi("xml-stylesheet", "type=\"text/xsl\" href=\"a?>b\"");
    for (const char* const t : titles) {
        w.Open(t);
        w.Attr(t, t);
        // The special characters have to be escaped, while the control character and the invalid
        // byte are left out, as the value read below shows.
        w.Attr("value", "\x02 <&\" \xFF ö");
        w.Close();
    }
    const std::string text = w.Finish();
    // No options, hence no recovery: a document that is not well-formed gives null.
    xmlDoc* const document = xmlReadMemory(text.data(), static_cast<int>(text.size()), nullptr, nullptr, 0);
    ASSERT_TRUE(document) << text;
    const xmlNode* const root = xmlDocGetRootElement(document);
    std::size_t count = 0;
    for (const xmlNode* n = root->children; n; n = n->next) {
        // The line breaks and indents between the elements are nodes too.
        if (n->type != XML_ELEMENT_NODE) continue;
        ++count;
        // Returns a copy that the caller has to free.
        xmlChar* const value = xmlGetNoNsProp(n, reinterpret_cast<const xmlChar*>("value"));
        EXPECT_STREQ(reinterpret_cast<const char*>(value), " <&\"  ö");
        xmlFree(value);
    }
    // Had the first title been written raw, it would have made more than one element.
    EXPECT_EQ(count, std::size(titles));
    xmlFreeDoc(document);
    // A digit may not begin a name, so an underscore goes before it. Spaces and angle brackets
    // become underscores, and the single colon stays as the sign of a prefix.
    EXPECT_EQ(XmlName("1st <x>:y z"), "_1st__x_:y_z");
}

TEST(Xml, APrefixIsDeclaredOnceAroundItsNames) {
    XmlWriter w("root");
    w.Open("weld");
    // Declared on weld, the element open now, so p:a and p:b need no declaration of their own.
    w.Declare("p");
    for (const char* name : {"p:a", "p:b"}) {
        w.Open(name);
        w.Attr("p:value", "1");
        w.Close();
    }
    w.Close();
    // weld is closed and its declaration with it, so this element has to declare the prefix
    // itself.
    w.Open("p:c");
    w.Close();
    EXPECT_EQ(w.Finish(), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<root>\n <weld xmlns:p=\"/\">\n"
                          "  <p:a p:value=\"1\"/>\n  <p:b p:value=\"1\"/>\n </weld>\n <p:c xmlns:p=\"/\"/>\n</root>\n");
}
