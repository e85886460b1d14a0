'--- Bounds
Dim a(3), b(2, 4), c()
Print UBound(a), LBound(a), UBound(b), UBound(b, 2), IsArray(c), UBound(Array()) ' -> 3 0 2 4 True -1
Print UBound(c)                       ' !! 9 Subscript out of range: 'UBound'

'--- Beyond the end
Dim a(3)
a(4) = 1                              ' !! 9 Subscript out of range: '[number: 4]'

'--- An array is copied when assigned
Dim a(1), b
a(0) = 1
b = a
b(0) = 2
Print a(0), b(0)                      ' -> 1 2
ReDim b(5)
Print UBound(b)                       ' -> 5

'--- ReDim
Dim a()
ReDim a(2)
a(1) = "x"
ReDim Preserve a(4)
Print UBound(a), a(1), IsEmpty(a(4))  ' -> 4 x True
ReDim a(1)
Print IsEmpty(a(1))                   ' -> True
ReDim m(1, 1)
m(1, 1) = 5
ReDim Preserve m(1, 3)
Print m(1, 1), UBound(m, 2)           ' -> 5 3
ReDim Preserve m(2, 3)                ' !! 9

'--- A fixed array stays as it is
Dim f(2)
ReDim f(3)                            ' !! 10 This array is fixed or temporarily locked

'--- Arrays in arrays
Dim a
a = Array(1, Array(2, 3), Array(Array(4)))
Print a(1)(0), a(2)(0)(0)             ' -> 2 4
a(1)(0) = 9
Print a(1)(0)                         ' -> 9
Function Make : Make = Array(5, 6) : End Function
Print Make()(1)                       ' -> 6

'--- Undeclared ones, too
list = Array(1, Array(2))
list(1)(0) = 7
Print list(1)(0)                      ' -> 7

'--- For Each runs the first index fastest, over copies
Dim g(1, 1)
g(0, 0) = 1 : g(1, 0) = 2 : g(0, 1) = 3 : g(1, 1) = 4
For Each x In g : Print x : x = 0 : Next ' -> 1|2|3|4
Print g(0, 0)                         ' -> 1

'--- While For Each runs, the array can't change its size
Dim a()
ReDim a(1)
For Each x In a
    ReDim a(3)                        ' !! 10
Next

'--- Erase
Dim a(1), b()
a(0) = 1
Erase a
Print IsEmpty(a(0)), UBound(a)        ' -> True 1
ReDim b(1)
Erase b
Print UBound(b)                       ' !! 9

'--- No array at all
Dim n : n = 5
Print n(0)                            ' !! 13 Type mismatch: 'n'

'--- Indices are rounded
Dim r : r = Array(1, 2, 3)
Print r(0.5), r(1.5), r("1")          ' -> 1 3 2

'--- An element by reference
Dim a(2)
Sub Raise(ByRef x) : x = x + 1 : End Sub
a(1) = 5
Raise a(1)
Call Raise(a(1))
Raise (a(1))
Raise(a(1))
Print a(1)                            ' -> 7

'--- An array by reference
Dim a(1)
Sub Fill(list) : list(0) = "full" : End Sub
Fill a
Print a(0)                            ' -> full
Sub Keep(ByVal list) : list(0) = "no" : End Sub
Keep a
Print a(0)                            ' -> full

'--- A huge array is an error
ReDim a(2000000000)                   ' !! 7
