'--- Parts of a date
Dim d : d = #2/29/2004 14:05:09#
Print Year(d), Month(d), Day(d), Hour(d), Minute(d), Second(d), Weekday(d) ' -> 2004 2 29 14 5 9 1
Print WeekdayName(1), WeekdayName(2, True), MonthName(2), MonthName(12, True), Weekday(d, vbMonday) ' -> Sunday Mon February Dec 7
Print d, CDate(Int(CDbl(d)))          ' -> 2/29/2004 2:05:09 PM 2/29/2004

'--- DateAdd
Print DateAdd("m", 1, #1/31/2003#), DateAdd("m", 1, #1/31/2004#), DateAdd("yyyy", 1, #2/29/2004#) ' -> 2/28/2003 2/29/2004 2/28/2005
Print DateAdd("d", 1, #12/31/1999#), DateAdd("ww", 2, #1/1/2000#), DateAdd("q", -1, #1/1/2000#) ' -> 1/1/2000 1/15/2000 10/1/1999
Print DateAdd("h", 25, #1/1/2000#), DateAdd("n", -1, #1/1/2000#), DateAdd("s", 61, #1/1/2000#) ' -> 1/2/2000 1:00:00 AM 12/31/1999 11:59:00 PM 1/1/2000 12:01:01 AM

'--- DateDiff counts boundaries
Print DateDiff("yyyy", #12/31/1999#, #1/1/2000#), DateDiff("m", #1/31/2000#, #2/1/2000#), DateDiff("d", #1/1/2000 23:59#, #1/2/2000#) ' -> 1 1 1
Print DateDiff("h", #1:59#, #2:00#), DateDiff("n", #1:00#, #2:00#), DateDiff("s", #1/1/2000#, #1/2/2000#) ' -> 1 60 86400
Print DateDiff("ww", #1/1/2000#, #1/2/2000#), DateDiff("w", #1/1/2000#, #1/14/2000#), DateDiff("q", #3/31/2000#, #4/1/2000#) ' -> 1 1 1
Print DateDiff("d", #1/2/2000#, #1/1/2000#) ' -> -1

'--- DatePart
Print DatePart("q", #5/1/2000#), DatePart("y", #2/1/2000#), DatePart("ww", #1/1/2000#), DatePart("ww", #1/2/2000#), DatePart("w", #1/1/2000#) ' -> 2 32 1 2 7
Print DatePart("ww", #1/1/2005#, vbMonday, vbFirstFourDays), DatePart("ww", #1/3/2005#, vbMonday, vbFirstFourDays) ' -> 53 1

'--- Making dates
Print DateSerial(2000, 14, 1), DateSerial(2000, 1, 0), DateSerial(99, 1, 1), DateSerial(5, 1, 1) ' -> 2/1/2001 12/31/1999 1/1/1999 1/1/2005
Print TimeSerial(1, 2, 3), TimeSerial(0, 90, 0), DateValue("1/2/2003 5:00"), TimeValue("1/2/2003 5:00") ' -> 1:02:03 AM 1:30:00 AM 1/2/2003 5:00:00 AM

'--- Formats
Print FormatDateTime(#1/2/2003 14:05#, 0), FormatDateTime(#1/2/2003#, 1) ' -> 1/2/2003 2:05:00 PM Thursday, January 2, 2003
Print FormatDateTime(#1/2/2003 14:05#, 2), FormatDateTime(#1/2/2003 14:05#, 3), FormatDateTime(#1/2/2003 14:05#, 4) ' -> 1/2/2003 2:05:00 PM 14:05

'--- Before day zero
Print CDbl(#12/29/1899 6:00#), CDate(-1.25), DateAdd("h", 18, #12/29/1899 6:00#) ' -> -1.25 12/29/1899 6:00:00 AM 12:00:00 AM
Print IsNull(Year(Null))              ' -> True
Print DateAdd("x", 1, Now)            ' !! 5
