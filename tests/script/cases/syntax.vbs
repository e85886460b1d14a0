'--- No expression
x =                                     ' !! 1002 Syntax error
'--- An operator too many
x = 1 + * 2                             ' !! 1002
'--- If without Then
If x                                    ' !! 1017 Expected 'Then'
'--- If without End If
If x Then
    y = 1
' nothing more
Rem                                     ' !! 1014 Expected 'End'
'--- End of something else
If x Then
End Sub                                 ' !! 1012 Expected 'If'
'--- For without a limit
For i = 1                               ' !! 1013 Expected 'To'
'--- For without a start
For i                                   ' !! 1011 Expected '='
'--- For without Next
For i = 1 To 3
Loop                                    ' !! 1020 Expected 'Next'
'--- Next takes no variable
For i = 1 To 3
Next i                                  ' !! 1025 Expected end of statement
'--- Do without Loop
Do
Wend                                    ' !! 1019 Expected 'Loop'
'--- While without Wend
While x
Loop                                    ' !! 1018 Expected 'Wend'
'--- Loop without Do
Loop                                    ' !! 1038 'loop' without 'do'
'--- Select without Case
Select x                                ' !! 1021 Expected 'Case'
'--- Sub ended as a function
Sub S
End Function                            ' !! 1016 Expected 'Sub'
'--- Function ended as a Sub
Function F
End Sub                                 ' !! 1015 Expected 'Function'
'--- With ended by If
With x
End If                                  ' !! 1029 Expected 'With'
'--- Dim without a name
Dim 5                                   ' !! 1010 Expected identifier
'--- Dim with a value
Dim a = 5                               ' !! 1025 Expected end of statement
'--- Dim with a variable bound
Dim a(b)                                ' !! 1026 Expected integer constant
'--- Twice the same name
Dim a, a                                ' !! 1041 Name redefined
'--- A Sub named like a variable
Dim a
Sub a : End Sub                         ' !! 1041
'--- A parameter declared again
Sub S(a)
    Dim a                               ' !! 1041
End Sub
'--- Parentheses right behind the name
Print(1, 2)                             ' !! 1044 Cannot use parentheses when calling a Sub
'--- An open parenthesis
x = (5 + 3                              ' !! 1006 Expected ')'
'--- An open text
x = "abc                                ' !! 1033 Unterminated string constant
'--- Two values
x = 5 6                                 ' !! 1025 Expected end of statement
'--- A strange character
x = 5 ? 6                               ' !! 1032 Invalid character
'--- Exit from nothing
Exit For                                ' !! 1039 Invalid 'exit' statement
'--- Exit Function in a Sub
Sub S
    Exit Function                       ' !! 1039
End Sub
'--- Me outside a class
x = Me                                  ' !! 1037 Invalid use of 'Me' keyword
'--- A constant must be literal
Const a = b                             ' !! 1045 Expected literal constant
'--- End If alone
End If                                  ' !! 1024 Expected statement
'--- A number is no statement
5 = x                                   ' !! 1024 Expected statement
'--- Set without =
Set x                                   ' !! 1011 Expected '='
'--- For Each without In
For Each x Of y                         ' !! 1046 Expected 'In'
'--- Property outside a class
Property Get P                          ' !! 1048 Must be defined inside a Class
'--- Two defaults
Class C
    Public Default Function A : End Function
    Public Default Function B : End Function ' !! 1052
End Class
'--- Two members of one name
Class C
    Public A
    Public Sub A : End Sub              ' !! 1041
End Class
'--- Class_Initialize takes nothing
Class C
    Private Sub Class_Initialize(x) : End Sub ' !! 1053
End Class
'--- Nothing runs before a syntax error further down
Print "never"
x = = 2                                 ' !! 1002
'--- Too deep
x = ((((((((((((((((((((((((((((((((1))))))))))))))))))))))))))))))))
Print x                                 ' -> 1

'--- Next without For
Next                                    ' !! 1055 Unexpected 'Next'

'--- A number may touch the next word
Print &h01or&h02, 5Mod 3                ' -> 3 2
hi = "y"
Print "x" &hi                          ' -> xy

'--- A colon after Then may end the line
If True Then :
    Print "block"                      ' -> block
End If
If False Then : Print "no"
Print "after"                          ' -> after

'--- A name used twice is reported where it comes again
x = 1
Sub Twin : End Sub
Dim Twin                               ' !! 1041 Name redefined

'--- So is one of a class
Class Pair
    Public a
    Public b
    Private a                          ' !! 1041
End Class

'--- No number is that large
x = 1E999                              ' !! 1031 Invalid number

'--- Nor has a hexadecimal one more than 32 bits
x = &HFFFFFFFFF                        ' !! 1031

'--- An End If that is missing in a loop shows at the loop's end
For i = 1 To 3
    If i = 2 Then
Next                                   ' !! 1055 Unexpected 'Next'
'--- In the other loop, too
Do While x
    If y Then
        z = 1
Loop                                   ' !! 1038 'loop' without 'do'
'--- Loop takes a condition or nothing
Do
Loop x                                 ' !! 1028 Expected 'While', 'Until' or end of statement
'--- Results have no types
Function Size() As Integer             ' !! 1025 Expected end of statement
End Function
'--- Parameters stand in parentheses
Sub Size a                             ' !! 1025
End Sub
'--- A public property outside a class
Public Property Get Size               ' !! 1048 Must be defined inside a Class
