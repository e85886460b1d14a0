'--- Whole parts
Print Int(2.7), Int(-2.7), Fix(-2.7), Fix(2.7), Int("3.9"), TypeName(Int(2.7)), TypeName(Int(2)) ' -> 2 -3 -2 2 3 Double Integer
Print Round(2.5), Round(3.5), Round(-2.5), Round(2.25, 1), Round(1.005, 2), Round(1234.567, 1), TypeName(Round(2.5)) ' -> 2 4 -2 2.2 1 1234.6 Double
Print Abs(-5), Abs("-5"), Abs(True), Sgn(-3), Sgn(0), Sgn(2.5), TypeName(Abs(-5)) ' -> 5 5 1 -1 0 1 Integer
Print IsNull(Abs(Null)), IsNull(Int(Null)) ' -> True True

'--- Functions
Print Sqr(16), Exp(0), Log(1), Sin(0), Cos(0), Tan(0), Atn(1) * 4 ' -> 4 1 0 0 1 0 3.14159265358979
Print RGB(255, 0, 0), RGB(0, 0, 1), RGB(300, 0, 0) ' -> 255 65536 255
Print Sqr(-1)                         ' !! 5

'--- Logarithm of nought
Print Log(0)                          ' !! 5

'--- Random numbers repeat with their seed
Rnd -1
Randomize 5
Dim a, b : a = Rnd
Rnd -1
Randomize 5
b = Rnd
Print a = b, a >= 0 And a < 1, Rnd(0) = b, TypeName(a) ' -> True True True Single

'--- The first random number is always the same
Print Rnd                             ' -> 0.7055475

'--- Formats
Print FormatNumber(1234.567), FormatNumber(1234.567, 1), FormatNumber(0.5, 2, 0), FormatNumber(-5, 0, -1, -1) ' -> 1,234.57 1,234.6 .50 (5)
Print FormatNumber(1234567.891, 2, , , 0), FormatNumber(2.5, 0), FormatNumber(3.5, 0), FormatNumber(1.005, 2) ' -> 1234567.89 3 4 1.01
Print FormatNumber(999.999, 2), FormatNumber(0), FormatNumber(-0.001, 2), FormatNumber(1000000, 0) ' -> 1,000.00 0.00 0.00 1,000,000
Print FormatCurrency(1234.5), FormatCurrency(-1), FormatPercent(0.1234), FormatPercent(-0.5, 0) ' -> $1,234.50 ($1.00) 12.34% -50%
