'--- For
For i = 1 To 3 : Print i : Next         ' -> 1|2|3
Print i                                 ' -> 4
For i = 3 To 1 Step -1 : Print i : Next ' -> 3|2|1
Print i                                 ' -> 0
For i = 1 To 2 Step 0.5 : Print i : Next ' -> 1|1.5|2
For i = 2 To 1 : Print "never" : Next
Print i                                 ' -> 2
For i = 0 To 1 Step 0.1 : n = n + 1 : Next
Print n                                 ' -> 11
m = 2
For i = 1 To m : m = 5 : Print i : Next ' -> 1|2
For i = 1 To 5 : i = i + 1 : Print i : Next ' -> 2|4|6
For i = "1" To "2" : Print i : Next     ' -> 1|2
For i = 32766 To 32768 : Next
Print i, TypeName(i)                    ' -> 32769 Long

'--- Exit
For i = 1 To 10
    For j = 1 To 10
        If j = 2 Then Exit For
    Next
    If i = 3 Then Exit For
Next
Print i, j                              ' -> 3 2
Do
    k = k + 1
    If k > 4 Then Exit Do
Loop
Print k                                 ' -> 5

'--- The four forms of Do
i = 0 : Do While i < 2 : i = i + 1 : Loop : Print i ' -> 2
i = 0 : Do Until i = 2 : i = i + 1 : Loop : Print i ' -> 2
i = 5 : Do : i = i + 1 : Loop While i < 2 : Print i ' -> 6
i = 5 : Do : i = i + 1 : Loop Until i > 2 : Print i ' -> 6
i = 0 : While i < 3 : i = i + 1 : Wend : Print i    ' -> 3

'--- If
If 1 Then Print "a"                     ' -> a
If 0 Then Print "a" Else Print "b"      ' -> b
If 0 Then
    Print 1
ElseIf 2 Then
    Print 2                             ' -> 2
Else
    Print 3
End If
If True Then If False Then Print "x" Else Print "inner" ' -> inner
If False Then Print 1 : Print 2
If True Then Print 1 : Print 2          ' -> 1|2
If False Then x = 1 Else x = 3 End If
Print x                                 ' -> 3
If False Then
    x = 1
Else x = 4 End If
Print x                                 ' -> 4
If "True" Then Print "text"             ' -> text

'--- Select Case
Function Kind(x)
    Select Case x
        Case 1, 2 : Kind = "few"
        Case 3 Kind = "three"
        Case 5, 6, _
             7
            Kind = "some"
        Case Else
            Kind = "many"
    End Select
End Function
Print Kind(1), Kind(2), Kind(3), Kind(7), Kind(9) ' -> few few three some many
Select Case True
    Case 1 > 2 : Print "no"
    Case 2 > 1 : Print "yes"            ' -> yes
End Select
Select Case 5 : End Select

'--- With
Class Box
    Public Size, Inner
End Class
Dim b : Set b = New Box
With b
    .Size = 3
    Set .Inner = New Box
    With .Inner
        .Size = 4
        Print .Size                     ' -> 4
    End With
    Print .Size, .Inner.Size            ' -> 3 4
End With

'--- Colons, continuations and comments
:: x = 1 : : Print x                    ' -> 1
Print 1 + _
      2                                 ' -> 3
Rem Print "no"
x = 2 : Rem nothing
Print x ' -> 2
Print "a" _
  , "b"                                 ' -> a b

'--- Names
[any text] = 5
Print [any text], [Any Text]            ' -> 5 5
step = 1 : default = 2 : property = 3 : error = 4 : explicit = 5
Print step, default, property, error, explicit ' -> 1 2 3 4 5
STEP = 6 : Print Step                   ' -> 6
Class Words
    Public [End], [Next]
End Class
Set w = New Words
w.End = 1 : w.Next = 2
Print w.End, w.Next                     ' -> 1 2
Stop

'--- Procedures may stand anywhere, End behind the last statement
If False Then
Sub Inside() found = True End Sub
End If
Function Plus(a, b) Plus = a + b End Function
found = False
Inside
Print found, Plus(1, 2)                 ' -> True 3
Class Tight
    Public x End Class
Class Tighter
    Function F(ByVal x)
        F = x End Function End Class
Print New Tighter.F(4)                  ' -> 4
x = 1
Select Case x Case 1 Print "one" Case Else Print "else" End Select ' -> one
If x=1Then Print "close"                ' -> close
If x Then End If
For Each y In Array(1):Print y:Next     ' -> 1

'--- Every word is a name after a dot
Class Dots
    Public [If], [Rem], [New], [Me], [True], [And]
End Class
Set d = New Dots
d.If = 1 : d.Rem = 2 : d.New = 3 : d.Me = 4 : d.True = 5 : d.And = 6
Print d.If, d.Rem, d.New, d.Me, d.True, d.And ' -> 1 2 3 4 5 6
