'--- Parts
Print Left("hello", 2), Right("hello", 3), Mid("hello", 2, 3), Mid("hello", 4), Left("ab", 9), Mid("ab", 5) & "." ' -> he llo ell lo ab .
Print Len("abc"), Len(""), Len(123), LenB("ab"), IsNull(Len(Null)), IsNull(Left(Null, 1)) ' -> 3 0 3 4 True True

'--- Left takes no negative length
Print Left("a", -1)                   ' !! 5 Invalid procedure call or argument: 'Left'
'--- Mid starts at 1
Print Mid("a", 0)                     ' !! 5
'--- Null as a length
Print Left("a", Null)                 ' !! 94

'--- InStr
Print InStr("hello", "l"), InStr(4, "hello", "l"), InStr("hello", "x"), InStr("hello", ""), InStr(3, "hello", ""), InStr("", "a") ' -> 3 4 0 1 3 0
Print InStr(1, "HELLO", "l", 1), InStr(1, "HELLO", "l", 0), InStr(9, "abc", "a") ' -> 3 0 0
Print InStrRev("hello", "l"), InStrRev("hello", "l", 3), InStrRev("hello", "x"), InStrRev("hello", ""), InStrRev("a/b/c", "/", -1) ' -> 4 3 0 5 4
Print IsNull(InStr(Null, "a"))        ' -> True

'--- Replace
Print Replace("aXbXc", "X", "-"), Replace("aXbXc", "X", "-", 3), Replace("aXbXc", "X", "-", 1, 1), Replace("axbXc", "X", "-", 1, -1, 1) ' -> a-b-c b-c a-bXc a-b-c
Print Replace("abc", "", "x"), Replace("", "a", "b") & ".", Replace("aaa", "a", "aa") ' -> abc . aaaaaa

'--- Split, Join and Filter
Dim parts : parts = Split("a,b,,c", ",")
Print UBound(parts), parts(0), parts(3), Join(parts, "|") = "a|b||c" ' -> 3 a c True
Print UBound(Split("")), UBound(Split("a b c")), UBound(Split("a b c", " ", 2)), Split("a b c", " ", 2)(1) ' -> -1 2 1 b c
Print Join(Array(1, 2.5, "x")), Join(Array(), ",") & "." ' -> 1 2.5 x .
Print Join(Filter(Array("one", "two", "three"), "t")), Join(Filter(Array("one", "two"), "t", False)) ' -> two three one
Print UBound(Filter(Array("a"), "b"))  ' -> -1
Print Split("aXbxc", "x", -1, 1)(2)   ' -> c

'--- Case and blanks
Print UCase("abc"), LCase("ABC"), "[" & Trim("  a b  ") & "]", "[" & LTrim("  a ") & "]", "[" & RTrim(" a  ") & "]" ' -> ABC abc [a b] [a ] [ a]
Print "[" & Trim(vbTab & "a") & "]" = "[" & vbTab & "a]" ' -> True

'--- Characters
Print Asc("A"), Chr(65), AscW("A"), ChrW(8364) = Chr(128), Asc(Chr(128)), AscW(Chr(128)) ' -> 65 A 65 True 128 8364
Print String(3, "ab"), String(3, 65), "[" & Space(2) & "]", StrReverse("abc") ' -> aaa AAA [  ] cba
Print Hex(255), Hex(-1), Hex(CLng(-1)), Oct(8), Hex(65536), Hex(Empty) ' -> FF FFFF FFFFFFFF 10 10000 0
Print Escape("a b+ü€"), Unescape("a%20b%u20AC") ' -> a%20b+%FC%u20AC a b€

'--- No character to ask for
Print Asc("")                         ' !! 5
'--- Chr knows 256 characters
Print Chr(256)                        ' !! 5

'--- StrComp
Print StrComp("a", "b"), StrComp("b", "a"), StrComp("a", "a"), StrComp("a", "A", 1), StrComp("a", "A") ' -> -1 1 0 0 1

'--- A text grows in place, also from itself
Dim t, i
t = "ab"
t = t & t
t = t & t & "c"
Print t                               ' -> ababababc
Dim u : u = t
t = t & "!"
Print u, t                            ' -> ababababc ababababc!
Function Spoil : t = "x" : Spoil = "y" : End Function
t = t & Spoil()
Print t                               ' -> ababababc!y

'--- A huge text is an error
Print Len(String(1000000000, "a"))    ' !! 7 Out of memory: 'String'

'--- A text that doubles for ever is one, too
Dim w : w = "0123456789"
Do : w = w & w : Loop                 ' !! 7

'--- Parts of a text by bytes may end in half a character
Print LenB("abc"), LenB(LeftB("abc", 3)), Len(LeftB("abc", 3)), LenB(RightB("abc", 3)), LenB(ChrB(65)), AscB(ChrB(65)) ' -> 6 3 1 3 1 65
Print MidB("abc", 3, 2), LeftB("abc", 4), RightB("abc", 2), AscB(RightB("abc", 1)), AscB(MidB("abc", 2, 1)) ' -> b ab c 0 0
s = ChrB(65) & "x" : s = s & "y"
Print LenB(s), Mid("abc", 2), MidB("abc", 9) & "." ' -> 6 bc .
