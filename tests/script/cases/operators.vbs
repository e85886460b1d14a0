'--- Order of operators
Print 1 + 2 * 3 ^ 2             ' -> 19
Print -3 ^ 2                    ' -> 9
Print 2 ^ 3 ^ 2                 ' -> 64
Print 2 ^ -1                    ' -> 0.5
Print 7 \ 2 * 2                 ' -> 1
Print 10 Mod 4 \ 3              ' -> 0
Print 1 + 2 & 3 + 4             ' -> 37
Print Not 1 = 2                 ' -> True
Print 1 = 1 = True              ' -> True
Print 5 - 3 - 1                 ' -> 1
Print 100 / 10 / 2              ' -> 5
Print 2 * 3 Mod 4               ' -> 2
Print Not True And False        ' -> False
Print True Or False And False   ' -> True
Print 1 Or 2 Xor 3              ' -> 0
Print - - 5                     ' -> 5
Print 1 = 2 Eqv 3 = 4           ' -> True
Print 5 > 3 And 2 > 1           ' -> True
Print 2 + 3 = 5                 ' -> True

'--- Spellings of comparisons
Print 1 =< 2, 2 => 2, 1 >< 2, 1 <= 1, 1 >= 2, 1 <> 1 ' -> True True True True False False

'--- Sums widen
Print TypeName(32767 + 1), 32767 + 1 ' -> Long 32768
Print TypeName(1 + 1)                ' -> Integer
Print TypeName(2147483647 + 1)       ' -> Double
Print TypeName(200 * 200)            ' -> Long
Print TypeName(100000 * 100000), 100000 * 100000 ' -> Double 10000000000
Print TypeName(CByte(200) + CByte(100)), CByte(200) + CByte(100) ' -> Integer 300
Print TypeName(CByte(2) + CByte(1))  ' -> Byte
Print TypeName(CByte(2) - CByte(3))  ' -> Integer
Print TypeName(1 + 1.5)              ' -> Double
Print TypeName(CSng(1) + 1)          ' -> Single
Print TypeName(CSng(1) + CLng(1))    ' -> Double
Print TypeName(CCur(1) + 1.5)        ' -> Currency
Print TypeName(CCur(2) * 1.5)        ' -> Double
Print TypeName(CCur(2) * 2)          ' -> Currency
Print TypeName(True + 1), True + 1   ' -> Integer 0
Print TypeName(True + True), True + True ' -> Integer -2
Print TypeName(Empty + Empty)        ' -> Integer
Print TypeName(CLng(5) - CLng(3))    ' -> Long
Print TypeName(-(-32768))            ' -> Long

'--- Division
Print TypeName(4 / 2), 4 / 2         ' -> Double 2
Print 7 \ 2, -7 \ 2, 7.5 \ 2, 2.5 \ 1 ' -> 3 -3 4 2
Print 7 Mod 3, -7 Mod 3, 7 Mod -3    ' -> 1 -1 1
Print 5.5 Mod 2, 6.5 Mod 4           ' -> 0 2
Print TypeName(7 \ 2), TypeName(7.5 \ 2) ' -> Integer Long
Print TypeName(7 Mod 2), TypeName(7.5 Mod 2) ' -> Integer Long
Print 1 / 3                          ' -> 0.333333333333333

'--- Division by zero
Print 1 / 0                          ' !! 11 Division by zero
'--- Whole division by zero
Print 1 \ 0.4                        ' !! 11
'--- Remainder by zero
Print 1 Mod 0                        ' !! 11

'--- Plus with texts
Print "1" + "2"                      ' -> 12
Print 1 + "2", TypeName(1 + "2")     ' -> 3 Double
Print "a" + Empty                    ' -> a
Print TypeName(Empty + "a")          ' -> String
Print 1 & 2, TypeName(1 & 2)         ' -> 12 String
Print "x" + 1                        ' !! 13 Type mismatch: '[string: "x"]'

'--- Null spreads
Print IsNull(Null + 1), IsNull(Null = Null), IsNull(Null & Null), Null & "a", "a" & Null ' -> True True True a a
Print False And Null, True Or Null   ' -> False True
Print IsNull(True And Null), IsNull(False Or Null), IsNull(Not Null), IsNull(-Null) ' -> True True True True
Print IsNull(Null Imp True), IsNull(True Imp Null), Null Imp True, False Imp Null ' -> False True True True
If Null Then Print "no" Else Print "false" ' -> false
If Not Null Then Print "no" Else Print "false" ' -> false

'--- Logic on numbers is bitwise
Print 6 And 3, 6 Or 3, 6 Xor 3, Not 5 ' -> 2 7 5 -6
Print 6 Eqv 3, 6 Imp 3                ' -> -6 -5
Print TypeName(True And 5), True And 5 ' -> Integer 5
Print TypeName(True And False)        ' -> Boolean
Print TypeName(1.5 And 1), 2.5 And 3  ' -> Long 2
Print Not True, Not 0, Not -1         ' -> False -1 0
Print "5" And 4                       ' -> 4
Print TypeName(Not CByte(1)), Not CByte(1) ' -> Byte 254

'--- Both sides are evaluated
Function Noisy(x)
    Print "asked"
    Noisy = x
End Function
If False And Noisy(True) Then Print "never" ' -> asked

'--- Is
Dim a, b
Set a = New RegExp
Set b = a
Print a Is b, a Is Nothing, Nothing Is Nothing, Not a Is Nothing ' -> True False True True
Print 1 Is 2                          ' !! 424

'--- Power
Print 2 ^ 10, TypeName(2 ^ 2), (-8) ^ 3, 4 ^ 0.5, 0 ^ 0 ' -> 1024 Double -512 2 1
Print (-8) ^ 0.5                      ' !! 5 Invalid procedure call or argument
'--- Power overflows
Print 10 ^ 400                        ' !! 6 Overflow
'--- Doubles overflow
Print 1E308 * 10                      ' !! 6 Overflow

'--- Dates in sums
Print TypeName(#1/1/2000# + 1), #1/31/2000# + 1 ' -> Date 2/1/2000
Print TypeName(#1/2/2000# - #1/1/2000#), #1/3/2000# - #1/1/2000# ' -> Double 2

'--- Currency is exact
Print CCur("0.1") + CCur("0.2") = CCur("0.3") ' -> True
Print CCur(1.23456), CCur("922337203685477.5807") ' -> 1.2346 922337203685477.5807
Print CCur("1.5") * CCur("1.5")       ' -> 2.25
Print CCur(2.00005), CCur(2.00015)    ' -> 2 2.0002
Print CCur(922337203685478)           ' !! 6

'--- Empty counts as a Long in logic
Print TypeName(Empty And True), TypeName(1 Or Empty), TypeName(Empty Xor CByte(1)), TypeName(Empty Eqv Empty), TypeName(Empty Imp 1), TypeName(Not Empty), TypeName(Empty And Null) ' -> Long Long Long Long Long Long Long

'--- A plus sign leaves an object as it is
Set r = New RegExp
Set same = +r
Print same Is r                       ' -> True
