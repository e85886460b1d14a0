'--- Literals
Print TypeName(32767), TypeName(32768), TypeName(2147483648) ' -> Integer Long Double
Print TypeName(1.0), TypeName(1E2), TypeName("a"), TypeName(True), TypeName(Empty), TypeName(Null) ' -> Double Double String Boolean Empty Null
Print &HFFFF, &HFFFF&, &H10, &O17, &HFFFFFFFF, &H7FFFFFFF ' -> -1 65535 16 15 -1 2147483647
Print TypeName(&H8000), TypeName(&H7FFF), TypeName(&H10000), TypeName(&HFFFF&), &H8000 ' -> Long Integer Long Long -32768
Print .5, 5., 1e3, 1.5E-3             ' -> 0.5 5 1000 0.0015
Print TypeName(#1/2/2003#), #1/2/2003#, #2003-01-02#, #13:45:00# ' -> Date 1/2/2003 1/2/2003 1:45:00 PM
Print "a""b"                          ' -> a"b
Print TypeName(Nothing), TypeName(New RegExp), TypeName(Array()) ' -> Nothing IRegExp2 Variant()

'--- VarType
Print VarType(Empty), VarType(Null), VarType(1), VarType(CLng(1)), VarType(CSng(1)), VarType(1.5) ' -> 0 1 2 3 4 5
Print VarType(CCur(1)), VarType(Now), VarType(""), VarType(Nothing), VarType(True), VarType(CByte(1)), VarType(Array()) ' -> 6 7 8 9 11 17 8204

'--- Numbers as texts
Print 1E15, 123456789012345, 1E14, 1234567890123456 ' -> 1E+15 123456789012345 100000000000000 1.23456789012346E+15
Print 0.1 + 0.2, 1/3*3, 100/3         ' -> 0.3 1 33.3333333333333
Print 0.0001, 0.00001, 1E-10, 1E100   ' -> 0.0001 1E-05 1E-10 1E+100
Print CSng(0.1), CSng(1)/3, CSng(3.14159265) ' -> 0.1 0.3333333 3.141593
Print CStr(5.0), CStr(-0.5), CStr(True) ' -> 5 -0.5 True

'--- Halves go to the even neighbour
Print CInt(0.5), CInt(1.5), CInt(2.5), CInt(-0.5), CInt(-1.5), CLng(2.5), CInt(2.51) ' -> 0 2 2 0 -2 2 3
Print CInt("2.5"), CByte(254.5)       ' -> 2 254

'--- Texts as numbers
Print CDbl("1,234.5"), CDbl(" 5 "), CDbl("1E3"), CDbl("$5"), CDbl("(5)"), CDbl("&HFF"), CDbl("-5") ' -> 1234.5 5 1000 5 -5 255 -5
Print IsNumeric("5"), IsNumeric("5x"), IsNumeric(""), IsNumeric(Empty), IsNumeric(Null), IsNumeric("1e5"), IsNumeric(True), IsNumeric(Now) ' -> True False False True False True True False

'--- Booleans
Print CBool("true"), CBool("False"), CBool("5"), CBool(0), CBool(0.1), CInt(True), CDbl("-0") ' -> True False True False True -1 0
Print CBool("yes")                    ' !! 13

'--- CInt overflows
Print CInt(40000)                     ' !! 6 Overflow: 'CInt'
'--- CByte overflows
Print CByte(256)                      ' !! 6
'--- CByte of a negative number
Print CByte(-1)                       ' !! 6
'--- CLng overflows
Print CLng(3000000000)                ' !! 6
'--- Null can't be converted
Print CStr(Null)                      ' !! 94 Invalid use of Null: 'CStr'
'--- Nor can an empty text
Print CInt("")                        ' !! 13
'--- Nor text that is no number
Print CDbl("abc")                     ' !! 13 Type mismatch: 'CDbl'

'--- Dates
Print CDate("1/2/2003"), CDate("2 Jan 2003 14:05"), CDate(0), CDate(1.5) ' -> 1/2/2003 1/2/2003 2:05:00 PM 12:00:00 AM 12/31/1899 12:00:00 PM
Print CDbl(#1/1/2000#), CDate("13/1/2003"), CDate("3:04 PM") ' -> 36526 1/13/2003 3:04:00 PM
Print IsDate("1/2/2003"), IsDate("abc"), IsDate("30/30/2003"), IsDate(5), IsDate(Now), IsDate("12:61") ' -> True False False False True False
Print CDate("abc")                    ' !! 13

'--- The sign at the end makes a hexadecimal text a Long
Print CLng("&HFFFF"), CLng("&HFFFF&")  ' -> -1 65535

'--- Sub-types stay where nothing asks for another
Print TypeName(Round(True)), TypeName(Abs(CByte(1))), TypeName(Int(CByte(1))), TypeName(Abs(True)), TypeName(Fix(Empty)), TypeName(vbMsgBoxHelpButton) ' -> Boolean Byte Byte Integer Integer Long
Print CByte(True), TypeName(CByte(True)), CByte(False) ' -> 255 Byte 0
