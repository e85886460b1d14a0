#pragma once

#include <QStringView>

#include <algorithm>

// What the control words of a rich text belong to. A word that is in none of the tables belongs to its characters.

namespace RichWords {

// clang-format off
/// Groups that hold something other than running text.
constexpr QStringView skippedGroups[] = {
    u"annotation", u"atnauthor", u"atndate", u"atnid", u"author", u"bkmkend", u"bkmkstart", u"comment", u"company",
    u"creatim", u"filetbl", u"fldinst", u"footer", u"footerf", u"footerl", u"footerr", u"footnote", u"header",
    u"headerf", u"headerl", u"headerr", u"info", u"listoverridetable", u"listtable", u"nonesttables", u"nonshppict",
    u"object", u"operator", u"pict", u"printim", u"revtbl", u"revtim", u"shp", u"stylesheet", u"subject", u"tc",
    u"title", u"xe",
};
// clang-format on

/// Those of them that are seen in the text.
constexpr QStringView drawnGroups[] = {u"object", u"pict", u"shp", u"shppict"};

/// Written anew, or of no use to another program.
constexpr QStringView droppedGroups[] = {
    u"generator", u"listoverridetable", u"listtable", u"nesttableprops", u"nonesttables",
    u"pn",        u"pnseclvl",          u"rsidtbl",   u"updnprop",
};

/// They stay with their paragraph until the next \pard.
constexpr QStringView paragraphWords[] = {
    u"adjustright", u"aspalpha",  u"aspnum",      u"cfpat",        u"contextualspace",
    u"faauto",      u"hyphpar",   u"keep",        u"keepn",        u"level",
    u"ltrpar",      u"noline",    u"nowidctlpar", u"outlinelevel", u"pagebb",
    u"rtlpar",      u"s",         u"saauto",      u"sbauto",       u"shading",
    u"tb",          u"tldot",     u"tleq",        u"tlhyph",       u"tlmdot",
    u"tlth",        u"tlul",      u"tqc",         u"tqdec",        u"tqr",
    u"tx",          u"widctlpar",
};

/// Of no meaning for the text: which font serves which script, who edited it when, what is told in another way.
constexpr QStringView droppedWords[] = {
    u"ab",      u"af",   u"afs",     u"ai",       u"alang",    u"ansi",       u"ansicpg",  u"charrsid",
    u"dbch",    u"deff", u"fcs",     u"field",    u"flddirty", u"fldedit",    u"fldlock",  u"fldpriv",
    u"fldrslt", u"hich", u"insrsid", u"intbl",    u"irow",     u"irowband",   u"itap",     u"lastrow",
    u"lin",     u"loch", u"ltrch",   u"mac",      u"noproof",  u"nouicompat", u"pararsid", u"pc",
    u"rin",     u"rtf",  u"rtlch",   u"sectrsid", u"tblrsid",  u"uc",
};

/// They put something into the text.
constexpr QStringView contentWords[] = {u"chdate", u"chdpa",  u"chdpl", u"chftn",  u"chpgn",
                                        u"chtime", u"column", u"page",  u"sectnum"};

/// Their number is a place in the colour table.
constexpr QStringView colorWords[] = {u"brdrcf",  u"cbpat",   u"cfpat",   u"chcfpat", u"clcbpat",
                                      u"clcfpat", u"trcbpat", u"trcfpat", u"ulc"};

template<size_t count>
constexpr bool has(const QStringView (&words)[count], QStringView word)
{
    return std::ranges::find(words, word) != std::end(words);
}

struct NamedCharacter
{
    QStringView word;
    char16_t character;
};
constexpr NamedCharacter namedCharacters[] = {
    {u"bullet", 0x2022},  {u"emdash", 0x2014},    {u"emspace", 0x2003}, {u"endash", 0x2013},
    {u"enspace", 0x2002}, {u"ldblquote", 0x201C}, {u"lquote", 0x2018},  {u"ltrmark", 0x200E},
    {u"qmspace", 0x2005}, {u"rdblquote", 0x201D}, {u"rquote", 0x2019},  {u"rtlmark", 0x200F},
    {u"tab", u'\t'},      {u"zwbo", 0x200B},      {u"zwj", 0x200D},     {u"zwnj", 0x200C},
};

} // namespace RichWords
