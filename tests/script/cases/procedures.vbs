'--- By reference and by value
Sub Change(a, ByVal b, ByRef c) : a = 1 : b = 2 : c = 3 : End Sub
Dim x, y, z
Change x, y, z
Print x, IsEmpty(y), z                  ' -> 1 True 3
Change (x), y, (z)
x = 5
Call Change((x), y, z)
Print x                                 ' -> 5

'--- f (2) * 8, 7 has two arguments
Sub Show(a, b) : Print a, b : End Sub
Show (2) * 8, 7                         ' -> 16 7
Show (1), 2                             ' -> 1 2
Show -1, -2                             ' -> -1 -2
Call Show(1, 2)                         ' -> 1 2

'--- One argument in parentheses is a copy
Sub One(a) : a = 9 : End Sub
x = 1
One(x) : Print x                        ' -> 1
One (x) : Print x                       ' -> 1
One x : Print x                         ' -> 9
x = 1 : Call One(x) : Print x           ' -> 9

'--- Functions give what was assigned to their name
Function F(n)
    F = n
    If n > 0 Then F = F + F(n - 1)
End Function
Print F(4)                              ' -> 10
Function Nothing1 : End Function
Print IsEmpty(Nothing1)                 ' -> True
Function Early(n)
    Early = 1
    If n Then Exit Function
    Early = 2
End Function
Print Early(True), Early(False)         ' -> 1 2
Function Make : Set Make = New RegExp : End Function
Print TypeName(Make), Make.Global, Make().Global ' -> IRegExp2 False False

'--- A later procedure replaces an earlier one
Sub S : Print "old" : End Sub
S                                       ' -> new
Sub S : Print "new" : End Sub

'--- Undeclared variables belong to the procedure
Sub Local : q = 5 : End Sub
Local
Print IsEmpty(q)                        ' -> True
q = 1
Sub Outer : q = q + 1 : End Sub
Outer
Print q                                 ' -> 2
Sub Hiding : Dim q : q = 100 : End Sub
Hiding
Print q                                 ' -> 2

'--- A variable filled by reference needs no Dim
Sub Fill(a) : a = "filled" : End Sub
Fill fresh
Print fresh                             ' -> filled

'--- GetRef
Function Twice(n) : Twice = n * 2 : End Function
Set r = GetRef("twice")
Print r(4), TypeName(r)                 ' -> 8 Object
Sub Apply(what, to1) : Print what(to1) : End Sub
Apply GetRef("Twice"), 21               ' -> 42

'--- Constants
Const a = 1, b = "x", c = -2.5, d = #1/2/2000#, e = &HFF
Print a, b, c, d, e                     ' -> 1 x -2.5 1/2/2000 255
Sub Inner
    Const a = 9
    Print a                             ' -> 9
End Sub
Inner
Print later                             ' -> 3
Const later = 3

'--- Execute works in the scope of its caller
x = 1
Sub Caller(p)
    Dim mine : mine = 2
    Execute "mine = mine + 1 : made = 4 : x = 5 : p = 6"
    Print mine, made                    ' -> 3 4
    Execute "other = 7"
    Execute "Print other"               ' -> 7
    Print Eval("mine * 10 + other")     ' -> 37
End Sub
v = 0
Caller v
Print x, v, IsEmpty(made), IsEmpty(other) ' -> 5 6 True True
Execute "Function Added(n) : Added = n + 1 : End Function"
Print Added(1)                          ' -> 2

'--- ExecuteGlobal works in the global scope
Sub Caller
    ExecuteGlobal "g = 5 : Sub Fresh : Print ""fresh"" : End Sub"
End Sub
Caller
Print g                                 ' -> 5
Fresh                                   ' -> fresh

'--- In Eval, = compares
x = 5
Print Eval("x = 5"), Eval("x = 6"), x, Eval(7) ' -> True False 5 7

'--- Errors in what Execute gets can be caught
On Error Resume Next
Execute "x = = 1"
Print Err.Number, Err.Description, Err.Source ' -> 1002 Syntax error Microsoft VBScript compilation error
Err.Clear
Print Eval("1 +")
Print Err.Number                        ' -> 1002

'--- Parentheses around the first argument may hold others
Print (Len("abc")) + 1, (Len("ab"))    ' -> 4 2
Print (Len("a") > 0) And (Len("b") < 5) ' -> True
Host.Print (CStr(1)) & CStr(2)         ' -> 12

'--- A function in parentheses takes the arguments behind them
Function Twice(n) : Twice = n * 2 : End Function
list = Array(4, 5)
x = (Twice)(4) : y = ((Twice))(1) + 1 : z = (list)(1)
Print x, y, z                         ' -> 8 3 5

'--- Parentheses behind a blank begin the first argument, with all that hangs on them
Class Named
    Public Name
    Public Sub Show(a, b) : Print a, b : End Sub
End Class
Function Pair(n) : Pair = Array(n, n + 1) : End Function
Set item = New Named : item.Name = "oak"
items = Array(item, Array(item))
Print (Pair(3))(1), 2                  ' -> 4 2
Print (Pair)(3)(1) * 2, 2              ' -> 8 2
Print (Pair)(3)(1)                     ' -> 4
Print (item).Name, 2                   ' -> oak 2
Print (item).Name & "s"                ' -> oaks
Host.Print (item).Name + "s", (1)      ' -> oaks 1
items (0).Show 1, 2                    ' -> 1 2
items(1)(0).Show (1), 2                ' -> 1 2
items (0).Show (3) * 2, 2              ' -> 6 2
