/*
 * Checks the editing model behind a text field without a window: each test fills an EditText,
 * places the selection, edits and reads back the outcome. Offsets count wchar_t units, each a full
 * code point here, and a TextRange excludes its end. Set replaces the whole text and clears the
 * undo history, while ReplaceSelection acts as the user's edit and so obeys the limit and can be
 * undone.
 */
#include "platform/comctl/edit-text.h"

#include <gtest/gtest.h>

using namespace TmsControls;

namespace {

// Sends one letter per call, as a keyboard does; the Typing kind lets a run of letters become one
// undo step.
void Type(EditText& text, std::wstring_view letters) {
    for (const wchar_t c : letters) text.ReplaceSelection({&c, 1}, EditText::Kind::Typing);
}

}  // namespace

TEST(EditText, UndoRemovesTypedTextAtOnce) {
    EditText text;
    text.Set(L"one");
    text.Select(3, 3);
    Type(text, L" two");
    text.Select(0, 3);
    Type(text, L"1");
    EXPECT_EQ(text.Get(), L"1 two");

    // Moving the selection ended the first run, so there are two steps. Undo also brings back the
    // selection 0 to 3 that "1" had replaced.
    EXPECT_TRUE(text.Undo());
    EXPECT_EQ(text.Get(), L"one two");
    EXPECT_EQ(text.Selection(), (TextRange{0, 3}));
    EXPECT_TRUE(text.Undo());
    EXPECT_EQ(text.Get(), L"one");
    EXPECT_FALSE(text.Undo());
    EXPECT_TRUE(text.Redo());
    EXPECT_TRUE(text.Redo());
    EXPECT_EQ(text.Get(), L"1 two");

    text.Set(L"by program");
    EXPECT_FALSE(text.CanUndo());
    EXPECT_FALSE(text.isModified);
}

TEST(EditText, LimitAppliesOnlyToTextThatTheUserAdds) {
    EditText text;
    text.limit = 4;
    text.Set(L"longer than that");
    EXPECT_EQ(text.Length(), 16u);
    text.Select(0, 16);
    // All 16 characters go, which leaves room for 4 of the 6 new ones; a shortened insertion still
    // counts as success.
    EXPECT_TRUE(text.ReplaceSelection(L"abcdef"));
    EXPECT_EQ(text.Get(), L"abcd");
    EXPECT_TRUE(text.wasTruncated);
    EXPECT_FALSE(text.ReplaceSelection(L"x"));
}

TEST(EditText, TypingSplitsNoCharacterOfAnotherText) {
    for (const auto& [next, expected] :
         {std::pair(L"ab\r\ncd", L"abx\r\ncd"), {L"ab\U0001F44D\U0001F3FD", L"abx\U0001F44D\U0001F3FD"}}) {
        EditText text;
        text.Set(L"abc");
        text.Select(3, 3);
        text.Set(next);
        // Set kept the caret at 3, now between \r and \n or between the emoji and its skin color,
        // so it must step back to 2.
        Type(text, L"x");
        EXPECT_EQ(text.Get(), expected);
    }
}

TEST(EditText, FindsWordsAndLineEnds) {
    EditText text;
    text.Set(L"max. size (mm)\r\ne\u0301t");
    const struct {
        size_t from, next, nextWord, previousWord;
    } cases[] = {{0, 1, 3, 0},     {3, 4, 5, 0},     {5, 6, 10, 3},   {12, 13, 13, 11},
                 {14, 16, 16, 13}, {16, 18, 19, 14}, {19, 19, 19, 16}};
    for (const auto& [from, next, nextWord, previousWord] : cases) {
        EXPECT_EQ(text.Next(from), next) << from;
        EXPECT_EQ(text.NextWord(from), nextWord) << from;
        EXPECT_EQ(text.PreviousWord(from), previousWord) << from;
    }
    EXPECT_EQ(text.Previous(16), 14u);
    EXPECT_EQ(text.WordAt(6), (TextRange{5, 9}));
    EXPECT_EQ(text.WordAt(14), (TextRange{13, 14}));
    EXPECT_EQ(text.ParagraphAt(17), (TextRange{16, 19}));

    // An emoji with a skin color, and "fish sauce" in Thai.
    text.Set(L"\U0001F44D\U0001F3FD \u0E19\u0E49\u0E33\u0E1B\u0E25\u0E32");
    EXPECT_EQ(text.Next(0), 2u);
    EXPECT_EQ(text.Next(3), 6u);
    EXPECT_EQ(text.Previous(6), 3u);
    EXPECT_EQ(text.NextWord(0), 3u);

    // "The Thai language": two words without a blank.
    text.Set(L"\u0E20\u0E32\u0E29\u0E32\u0E44\u0E17\u0E22");
    EXPECT_EQ(text.WordAt(5), (TextRange{4, 7}));
    EXPECT_EQ(text.NextWord(0), 4u);
    EXPECT_EQ(text.PreviousWord(7), 4u);

    text.Set(L"78.1 mm, 5.");
    // A point between digits belongs to the number, but the final one after 5 does not.
    EXPECT_EQ(text.WordAt(0), (TextRange{0, 4}));
    EXPECT_EQ(text.WordAt(2), (TextRange{0, 4}));
    EXPECT_EQ(text.WordAt(9), (TextRange{9, 10}));
}
