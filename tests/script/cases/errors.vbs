'--- Going on after an error
On Error Resume Next
x = 5
x = 1 / 0
Print x, Err.Number, Err.Description, Err.Source ' -> 5 11 Division by zero Microsoft VBScript runtime error
Print Err                              ' -> 11
y = 1
Print Err.Number                       ' -> 11
On Error Resume Next
Print Err.Number                       ' -> 0

'--- A failing condition enters the branch
On Error Resume Next
If 1 / 0 Then
    Print "then"                       ' -> then
Else
    Print "else"
End If
If False Then
    Print "no"
ElseIf 1 / 0 Then
    Print "elseif"                     ' -> elseif
End If
If 1 / 0 Then Print "short" Else Print "other" ' -> short
i = 0
Do While 1 / 0
    i = i + 1
    If i = 3 Then Exit Do
Loop
Print i                                ' -> 3

'--- Wend is left by no Exit Do
Do
    While True
        Exit Do
    Wend
Loop
Print "out"                            ' -> out

'--- At the foot of a loop, a failing condition ends it
On Error Resume Next
i = 0
Do
    i = i + 1
Loop While 1 / 0
Print i                                ' -> 1
Do
    i = i + 1
Loop Until 1 / 0
Print i                                ' -> 2

'--- A failing For runs its body once
On Error Resume Next
For i = 1 To 1 / 0
    Print "once"                       ' -> once
Next
Print Err.Number                       ' -> 92
Err.Clear
For Each i In 5
    Print "each"                       ' -> each
Next
Print Err.Number                       ' -> 451

'--- A failing Select Case is skipped, a failing Case is entered
On Error Resume Next
Select Case 1 / 0
    Case 1 : Print "one"
    Case Else : Print "else"
End Select
Select Case 1
    Case 1 / 0 : Print "entered"       ' -> entered
    Case 1 : Print "one"
End Select

'--- A failing With
On Error Resume Next
With 5
    Print "inside"                     ' -> inside
    .x = 1
    Print Err.Number                   ' -> 424
End With

'--- The caller goes on after the call
On Error Resume Next
Sub Fails
    Print "start"                      ' -> start
    x = 1 / 0
    Print "never"
End Sub
Fails
Print "after", Err.Number              ' -> after 11
Function Half(n)
    Half = 1
    Half = n / 0
End Function
v = 7
v = Half(3)
Print v                                ' -> 7

'--- Each procedure has its own On Error
Sub Careful
    On Error Resume Next
    x = 1 / 0
    Print "careful", Err.Number        ' -> careful 11
End Sub
Careful
x = 1 / 0                              ' !! 11

'--- On Error GoTo 0
On Error Resume Next
x = 1 / 0
On Error GoTo 0
Print Err.Number                       ' -> 0
x = CInt("a")                          ' !! 13

'--- Raise
On Error Resume Next
Err.Raise 5
Print Err.Number, Err.Description      ' -> 5 Invalid procedure call or argument
Err.Raise 6
Print Err.Number, Err.Description      ' -> 6 Invalid procedure call or argument
Err.Clear
Err.Raise vbObjectError + 7, "Mine", "Broken"
Print Err.Number, Err.Source, Err.Description ' -> -2147221497 Mine Broken
Err.Raise 1000
Print Err.Source                       ' -> Mine
Err.Clear
Print Err.Number, Err.Source & "."     ' -> 0 .

'--- Raise without anybody to catch it
Err.Raise 1000, "Here", "My own words"  ' !! 1000 My own words

'--- An undeclared variable
Option Explicit
Dim a
a = 1
On Error Resume Next
b = 1
Print Err.Number, Err.Description      ' -> 500 Variable is undefined
On Error GoTo 0
Print c                                ' !! 500 Variable is undefined: 'c'

'--- An unknown function, with and without Option Explicit
Print Foo(1)                           ' !! 13 Type mismatch: 'Foo'
'--- Explicitly
Option Explicit
Print Foo(1)                           ' !! 500 Variable is undefined: 'Foo'
'--- An unknown Sub
Foo 1                                  ' !! 13 Type mismatch: 'Foo'

'--- Objects
Dim o
o.x = 1                                ' !! 424 Object required: 'o'
'--- Nothing
Dim o : Set o = Nothing
o.x = 1                                ' !! 424 Object required: 'o'
'--- Assigning Nothing without Set
x = Nothing                            ' !! 91 Object variable not set
'--- Set wants an object
Set x = 5                              ' !! 424 Object required
'--- A member that isn't there
Set r = New RegExp
r.Foo                                  ' !! 438 Object doesn't support this property or method: 'Foo'
'--- A class that isn't there
Set r = New Foo                        ' !! 506 Class not defined: 'Foo'
'--- No other components
Set r = CreateObject("Scripting.FileSystemObject") ' !! 429 ActiveX component can't create object: 'Scripting.FileSystemObject'
'--- Too many arguments
Sub S(a) : End Sub
S 1, 2                                 ' !! 450 Wrong number of arguments or invalid property assignment: 'S'
'--- Constants stay
Const k = 5
k = 6                                  ' !! 501 Illegal assignment: 'k'
'--- A dot without With
.x = 5                                 ' !! 505 Invalid or unqualified reference

'--- Endless recursion ends
Sub Again(n) : Again n + 1 : End Sub   ' !! 28 Out of stack space
Again 1

'--- Endless recursion through a default member, too
Class Loop1
    Public Default Property Get V : V = "" & Me : End Property ' !! 28
End Class
Print "" & New Loop1

'--- Endless loops end
Do : Loop                              ' !! -2147467260

'--- The line of an error inside a call
Sub S
    x = 1
    x = CInt("x")                      ' !! 13
End Sub
S

'--- A default member that changes what is being read
Class Trap
    Public Default Property Get D
        ReDim a(0)
        x = "gone"
        D = 5
    End Property
End Class
Dim a() : ReDim a(10)
Set t = New Trap
x = String(10, "a")
Print Len(x & t & x)                    ' -> 15
ReDim a(10)
Print a(t)                              ' !! 9

'--- Finding the loop's step that fails
On Error Resume Next
For i = 1 To 3
    x = 1 / (i - 2)
    If Err Then Print "step " & i : Err.Clear ' -> step 2
Next

'--- Assigning to a procedure
Sub S : End Sub
S = 5                                   ' !! 501 Illegal assignment: 'S'

'--- The system's result codes show as the numbers that scripts know
On Error Resume Next
For Each code In Array(&H80004001, &H80020005, &H8002000A, &H80030005, &H80040154, &H8007000E, &H80070057, &H800A000D)
    Err.Raise code
    Print Err.Number, Err.Description  ' -> 445 Object doesn't support this action|13 Type mismatch|6 Overflow|70 Permission denied|429 ActiveX component can't create object|7 Out of memory|5 Invalid procedure call or argument|13 Type mismatch
    Err.Clear
Next

'--- What single functions say to wrong arguments
Class Plain
    Public field, list(1), thing
End Class
Set o = New Plain : Set o.thing = New RegExp
Set gone = Nothing
Dim grid(1, 1), free() : a = Array(1)
Function Twice(n) : Twice = n * 2 : End Function
Function Number(expression)
    On Error Resume Next
    ignored = Eval(expression)
    Number = Err.Number
End Function
Print Number("Sgn(Null)"), Number("InStrRev(Null, 1)"), Number("InStrRev(1, Null)"), Number("DateDiff(""d"", 1, 2, 1, Null)"), Number("SetLocale(Null)") ' -> 94 94 94 94 94
Print Number("Mid(""a"", 0, Null)"), Number("Mid(Null, 1, Null)"), Number("MonthName(13, Null)"), Number("WeekdayName(8, Null)") ' -> 94 94 94 94
Print Number("FormatDateTime(Null)"), Number("FormatNumber(Null)"), Number("FormatCurrency(Null)"), Number("FormatPercent(Null)") ' -> 13 13 13 13
Print Number("UBound(o)"), Number("LBound(Nothing)"), Number("UBound(5)"), Number("Join(o)"), Number("Join(grid)"), Number("Join(Array(Null))") ' -> 438 91 13 438 13 13
Print Number("o.field(1)"), Number("o.field()"), Number("o.list(0)"), Number("o.list(5)"), Number("a()"), Number("free()"), Number("gone(1)") ' -> 438 5 0 9 9 9 13
Print Number("GetRef(5)"), Number("GetRef(""none"")"), Number("Eval(o)"), Number("Execute(5)"), Number("ExecuteGlobal(Null)"), Number("Randomize(1)") ' -> 13 5 438 13 13 13
Print Number("Split(1, 2, 3, 2)"), Number("ChrB(256)"), Number("Chr(256)"), Number("DateValue(5)"), Number("DateValue(""15.03.2026"")"), Number("SetLocale(99999)") ' -> 5 6 5 13 13 447
On Error Resume Next
o.field(1) = 2                         ' and the same when assigning
Print Err.Number                       ' -> 438
Err.Clear
o.field() = 2
Set o.thing() = o
Print Err.Number, o.field, TypeName(o.thing) ' -> 0 2 Plain
ReDim grid(-5)
Print Err.Number                       ' -> 10

'--- A class that isn't there, with Option Explicit
Option Explicit
Dim o : Set o = New Missing            ' !! 500 Variable is undefined: 'Missing'

'--- An array stays when another script declares it again
ExecuteGlobal "Dim list()"
ExecuteGlobal "ReDim list(2)"
Sub Again
    Dim own(3)
    On Error Resume Next
    Execute "Dim own()"
    Print Err.Number, UBound(own)      ' -> 13 3
End Sub
Again
On Error Resume Next
ExecuteGlobal "Dim list()"
Print Err.Number, UBound(list)         ' -> 13 2
Err.Clear
ExecuteGlobal "Dim list"
Print Err.Number, UBound(list)         ' -> 0 2

'--- Execute declares an array that the procedure names
Sub Main
    Execute "Dim row(2), free() : row(0) = 7 : ReDim free(1)"
    Print row(0), UBound(free)         ' -> 7 1
End Sub
Main
Dim rows : rows = "text"
ExecuteGlobal "Dim rows(2) : rows(1) = 4"
Print rows(1)                          ' -> 4

'--- An object gives the text to execute by its default member
Class Source
    Public Default Property Get Text : Text = "x = x + 1" : End Property
End Class
x = 1 : Execute New Source : ExecuteGlobal New Source
Print x                                ' -> 3
Execute New RegExp                     ' !! 438
