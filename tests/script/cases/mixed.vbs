'--- Dictionaries in dictionaries
Set d = CreateObject("Scripting.Dictionary")
Set d("in") = CreateObject("Scripting.Dictionary")
d("in")("x") = 5
d("in").Add "y", 6
d("list") = Array(1, 2)
Print d("in")("x"), d("in").Item("y"), d("in").Count, d("list")(1) ' -> 5 6 2 2
For Each k In d("in").Keys : Print k : Next ' -> x|y

'--- Objects in arrays
Class P : Public N : Public Sub Up : N = N + 1 : End Sub : End Class
Dim a(1)
Set a(0) = New P
a(0).N = 4
a(0).Up
a(0).N = a(0).N & "!"
Print a(0).N                            ' -> 5!
With a(0) : .N = 1 : .Up : Print .N : End With ' -> 2
Set b = a(0) : b.N = 9 : Print a(0).N   ' -> 9

'--- A property that gives an array
Class L
    Private v
    Private Sub Class_Initialize : v = Array(1, 2, 3) : End Sub
    Public Property Get Items : Items = v : End Property
    Public Property Get At(i) : At = v(i) : End Property
    Public Property Let At(i, x) : v(i) = x : End Property
End Class
Set l1 = New L
l1.At(1) = 20
Print l1.Items(1), l1.Items()(2), l1.At(0), UBound(l1.Items) ' -> 20 3 1 2
For Each x In l1.Items : Print x : Next ' -> 1|20|3

'--- Text building in a loop with function calls
Function Word(n) : Word = Chr(64 + n) : End Function
For i = 1 To 5 : s = s & Word(i) & "," : Next
Print s                                 ' -> A,B,C,D,E,
s = "x" & s & s
Print s                                 ' -> xA,B,C,D,E,A,B,C,D,E,

'--- Recursion with arrays
Function Sum(list, i)
    If i > UBound(list) Then Sum = 0 Else Sum = list(i) + Sum(list, i + 1)
End Function
Print Sum(Array(1, 2, 3, 4), 0)         ' -> 10

'--- Sorting in place by reference
Sub Sort(ByRef a)
    Dim i, j, t
    For i = 0 To UBound(a) - 1
        For j = i + 1 To UBound(a)
            If a(j) < a(i) Then t = a(i) : a(i) = a(j) : a(j) = t
        Next
    Next
End Sub
v = Array(3, 1, 2)
Sort v
Print Join(v)                           ' -> 1 2 3

'--- The operands are taken from left to right
Function Bump : x = x + 1 : Bump = x : End Function
x = 1
Print x + Bump() * 10                   ' -> 21
x = 1
Print x & Bump & x                      ' -> 122

'--- If with a colon behind Then
If True Then : Print "yes" : End If     ' -> yes

'--- Statements on one line
x = 0 : Do : x = x + 1 : Loop Until x > 3 : Print x ' -> 4
For Each c In Array(1, 2) : For d = 1 To 2 : Print c * d : Next : Next ' -> 1|2|2|4

'--- Leaving blocks inside blocks
Function Find(wanted)
    For Each x In Array(1, 2, 3)
        With New RegExp
            Select Case x
                Case wanted
                    Find = "found " & x
                    Exit Function
            End Select
        End With
    Next
    Find = "none"
End Function
Print Find(2), Find(5)                  ' -> found 2 none

'--- An array assigned to its own element
a = Array(1, 2)
a(0) = a
Print a(0)(1), a(1)                     ' -> 2 2

'--- Arrays nest only so deep
a = Array(1)
For i = 1 To 100000
    a = Array(a)                        ' !! 28
Next

'--- Passing on a parameter by reference
Sub Inner(x) : x = x * 2 : End Sub
Sub Outer(x) : Inner x : Inner x : End Sub
n = 3 : Outer n : Print n               ' -> 12

'--- The same variable twice by reference
Sub Both(a, b) : a = 1 : b = b + 1 : Print a, b : End Sub
z = 5 : Both z, z : Print z             ' -> 2 2|2

'--- Members of the host inside expressions
Size = 3
Size = Size + 1
Print Size * 2 + Host.Size              ' -> 12
With Host : .Size = 7 : Print .Size, .Cell("q") & "." : End With ' -> 7 .

'--- A function whose name a caller uses as a variable
Function Total(list)
    For Each x In list
        Total = Total + x
    Next
End Function
Print Total(Array(1, 2, 3))             ' -> 6

'--- Wrong index counts
Dim g(1, 1)
Print g(0)                              ' !! 9

'--- Err.Number in a failing function call inside an expression
On Error Resume Next
Function Bad : Err.Raise 77, "src", "desc" : End Function
x = "kept" & Bad()
Print IsEmpty(x), Err.Number, Err.Description ' -> True 77 desc

'--- Empty texts in sums
Print "" & 1 + 1                        ' -> 2
Print IsEmpty(Empty & Empty), TypeName(Empty & Empty) ' -> False String

'--- Comparison chains and Not
Print Not Empty, Not 0 = 1, Not "0"     ' -> -1 True -1
Print 3 > 2 > 1                         ' -> False
