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

'--- A long list
a = Array(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 35, 36, 37, 38, 39, 40, 41, 42, 43, 44, 45, 46, 47, 48, 49, 50, 51, 52, 53, 54, 55, 56, 57, 58, 59, 60, 61, 62, 63, 64, 65, 66, 67, 68, 69, 70, 71, 72, 73, 74, 75, 76, 77, 78, 79, 80, 81, 82, 83, 84, 85, 86, 87, 88, 89, 90, 91, 92, 93, 94, 95, 96, 97, 98, 99, 100, _
    101, 102, 103, 104, 105, 106, 107, 108, 109, 110, 111, 112, 113, 114, 115, 116, 117, 118, 119, 120, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 131, 132, 133, 134, 135, 136, 137, 138, 139, 140, 141, 142, 143, 144, 145, 146, 147, 148, 149, 150, 151, 152, 153, 154, 155, 156, 157, 158, 159, 160, 161, 162, 163, 164, 165, 166, 167, 168, 169, 170, 171, 172, 173, 174, 175, 176, 177, 178, 179, 180, 181, 182, 183, 184, 185, 186, 187, 188, 189, 190, 191, 192, 193, 194, 195, 196, 197, 198, 199, 200, _
    201, 202, 203, 204, 205, 206, 207, 208, 209, 210, 211, 212, 213, 214, 215, 216, 217, 218, 219, 220, 221, 222, 223, 224, 225, 226, 227, 228, 229, 230, 231, 232, 233, 234, 235, 236, 237, 238, 239, 240, 241, 242, 243, 244, 245, 246, 247, 248, 249, 250, 251, 252, 253, 254, 255, 256, 257, 258, 259, 260, 261, 262, 263, 264, 265, 266, 267, 268, 269, 270, 271, 272, 273, 274, 275, 276, 277, 278, 279, 280, 281, 282, 283, 284, 285, 286, 287, 288, 289, 290, 291, 292, 293, 294, 295, 296, 297, 298, 299, 300)
Print UBound(a), a(299)                 ' -> 299 300

'--- A bound beyond all reason
Dim a(2147483647)                       ' !! 7

'--- The bounds of an object are those of its default member
Class Shelf
    Public Default Property Get Items : Items = Array(1, 2, 3) : End Property
End Class
Print UBound(New Shelf), LBound(New Shelf) ' -> 2 0

'--- ReDim declares, too
Option Explicit
ReDim all(2)
Sub Main
    ReDim own(3)
    Print UBound(own), UBound(all)      ' -> 3 2
End Sub
Main
Print own(1)                            ' !! 500 Variable is undefined: 'own'
