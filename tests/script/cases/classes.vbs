'--- Ends come at once
Class Talker
    Public Name
    Private Sub Class_Terminate : Print "end " & Name : End Sub
End Class
Function Make(n) : Set Make = New Talker : Make.Name = n : End Function
Sub Short : Dim t : Set t = Make("local") : Print "in" : End Sub ' -> in|end local
Short
Make "unused"                           ' -> end unused
Set a = Make("a")
Set b = a
Set a = Nothing
Print "still there"                     ' -> still there
Set b = Nothing                         ' -> end a
Set c = Make("c")
Set c = Make("d")                       ' -> end c
c = Empty                               ' -> end d
Print Make("temp").Name                 ' -> temp|end temp
Dim list(1)
Set list(0) = Make("item")
Erase list                              ' -> end item
Set z = Make("last")
Print "finished"                        ' -> finished|end last

'--- Properties with arguments
Class Grid
    Private cells
    Private Sub Class_Initialize : Set cells = CreateObject("Scripting.Dictionary") : End Sub
    Public Default Property Get Item(x, y) : Item = cells(x & "/" & y) : End Property
    Public Property Let Item(x, y, v) : cells(x & "/" & y) = v : End Property
End Class
Set g = New Grid
g.Item(1, 2) = "a"
g(3, 4) = "b"
Print g(1, 2), g.Item(3, 4)             ' -> a b

'--- Let and Set
Class Holder
    Private held
    Public Property Let Value(v) : held = "let " & TypeName(v) : End Property
    Public Property Set Value(v) : held = "set " & TypeName(v) : End Property
    Public Property Get Value : Value = held : End Property
End Class
Set h = New Holder
h.Value = 5 : Print h.Value             ' -> let Integer
Set h.Value = New RegExp : Print h.Value ' -> set IRegExp2
h.Value = New RegExp : Print h.Value    ' -> let IRegExp2

'--- Set without Property Set
Class Plain
    Public Property Let P(v) : End Property
End Class
Set p = New Plain
Set p.P = New RegExp                    ' !! 438

'--- Private members
Class Secret
    Private x
    Public Sub Go : x = 5 : Hidden : Me.Show : End Sub
    Private Sub Hidden : Print "hidden", x : End Sub
    Public Sub Show : Print "shown", x : End Sub
End Class
Set s = New Secret
s.Go                                    ' -> hidden 5|shown 5
s.x = 1                                 ' !! 438

'--- The default value is stored without Set
Class D
    Public Default Function V : V = 42 : End Function
End Class
Set d1 = New D
x = d1
Print x, TypeName(x), d1 & "!", d1 + 1  ' -> 42 Integer 42! 43

'--- No default value
Set r = New RegExp
x = r                                   ' !! 438

'--- Calls in a row
Class Node
    Public Nxt, Items
    Public Function Self : Set Self = Me : End Function
    Public Function Add(n) : Set Nxt = New Node : Nxt.Items = Array(n, n + 1) : Set Add = Nxt : End Function
End Class
Set n = New Node
Print n.Self().Self.Add(5).Items(1)     ' -> 6
Print n.Nxt.Items(0)                    ' -> 5
n.Self.Nxt.Items(0) = 8
Print n.Nxt.Items(0)                    ' -> 8

'--- Array fields
Class Rows
    Public Data(2)
    Public Free()
    Public Sub Grow : ReDim Free(3) : Free(3) = "x" : Data(1) = 5 : End Sub
End Class
Set r = New Rows
r.Grow
Print r.Free(3), r.Data(1), UBound(r.Data) ' -> x 5 2

'--- New with a method
Class M
    Public Sub Say(x) : Print x : End Sub
End Class
Call New M.Say("hi")                    ' -> hi

'--- A long chain ends without harm
Class Link
    Public Nxt
End Class
Set first = New Link
Set last1 = first
For i = 1 To 100000
    Set last1.Nxt = New Link
    Set last1 = last1.Nxt
Next
Set last1 = Nothing
Set first = Nothing
Print "done"                            ' -> done

'--- Objects in a circle
Set a = New Link1
Set a.Me1 = a
Class Link1
    Public Me1
End Class
Print TypeName(a.Me1.Me1)               ' -> Link1

'--- Errors in Class_Initialize reach the caller
Class Bad
    Private Sub Class_Initialize : x = 1 / 0 : End Sub
End Class
On Error Resume Next
Set b = New Bad
Print Err.Number                        ' -> 11

'--- Values on the way end when they are used up
Class A
    Public N
    Private Sub Class_Terminate : Print "end " & N : End Sub
    Public Function Self : Set Self = Me : End Function
End Class
Function Make(n) : Set Make = New A : Make.N = n : End Function
Print TypeName(Make(1))                 ' -> end 1|A
With Make("with") : Print "in" : End With ' -> in|end with
Print "out"                             ' -> out
For i = 1 To 2 : Set t = Make(i) : Next ' -> end 1
Make(5).Self.Self.N = 6                 ' -> end 6
Set d = CreateObject("Scripting.Dictionary")
d.Add 1, Make("item")
Set d = Nothing                         ' -> end item
t = 0                                   ' -> end 2

'--- An error in Class_Terminate is nobody's
Class A
    Private Sub Class_Terminate : x = 1 / 0 : Print "never" : End Sub
End Class
Set x = New A
Set x = Nothing
Print "fine"                            ' -> fine

'--- A list class with a default member
Class List
    Private d
    Private Sub Class_Initialize : Set d = CreateObject("Scripting.Dictionary") : End Sub
    Public Sub Add(k, v) : d.Add k, v : End Sub
    Public Default Property Get Item(k)
        If IsObject(d(k)) Then Set Item = d(k) Else Item = d(k)
    End Property
    Public Function Keys : Keys = d.Keys : End Function
End Class
Set l = New List
l.Add "a", 1
l.Add "b", New List
l("b").Add "c", 5
Print l("a"), l("b")("c"), l.Keys()(1), l.Item("b").Item("c") ' -> 1 5 b 5
