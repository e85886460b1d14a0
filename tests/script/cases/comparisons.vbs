'--- A literal number turns the text into a number
Print "10" > 9, "10" = 10, "abc" > "abd" ' -> True True False
Dim s : s = "10"
Print s > 9, s = 10, 10 = s           ' -> True True True
Print s = "10", s = " 10"             ' -> True False

'--- Two variables are compared as they are: a text is above any number
Dim t, n
t = "5" : n = 5
Print t = n, t > n, t < n, n < t      ' -> False True False True
t = "abc"
Print t = n, t > n                    ' -> False True

'--- Text that is no number against a literal
Dim u : u = "abc"
Print u = 5                           ' !! 13 Type mismatch: '[string: "abc"]'

'--- A literal text against a number variable
Dim m : m = 5
Print m = "5", m = "5.0", "5" = m     ' -> True False True

'--- Booleans
Dim b : b = True
Print b = -1, b = 1, True = -1        ' -> True False True
Print "True" = True, "true" = True    ' -> True False

'--- Empty equals nought and no text
Dim e
Print e = 0, e = "", e = False, e = Empty, IsEmpty(e) ' -> True True True True True
Print e < 1, e < "a"                  ' -> True True

'--- Texts by their character codes
Print "a" > "B", "a" = "A", "Z" < "a", "" < "a" ' -> True False True True

'--- Objects compare by their default member
Class C
    Public Default Property Get V : V = 7 : End Property
End Class
Dim o : Set o = New C
Print o = 7, o > 8, o & "x", o + 1    ' -> True False 7x 8

'--- Nothing has no value to compare
Print Nothing = Nothing               ' !! 91

'--- Arrays can't be compared
Print Array(1) = 1                    ' !! 13

'--- Null is no match
Select Case Null
    Case Null : Print "null"
    Case Else : Print "else"          ' -> else
End Select

'--- Dates
Print #1/1/2000# < #1/2/2000#, #1/1/2000# = 36526 ' -> True True

'--- Numbers of all sub-types
Print CByte(5) = 5.0, CLng(5) = CCur(5), CSng(0.5) = 0.5, 1 = 1.0000001 ' -> True True True False

'--- A Single is compared as precisely as it is
Dim half : half = CSng(1.1)
Print half = 1.1, half > 1.1, 1.1 < half, half < 1.2, CSng(0.7) = 0.7, half = CLng(1) ' -> True False False True True False
Select Case half
    Case 1.1 : Print "found"          ' -> found
End Select

'--- Constants and negative numbers are no literals
Const none = -1, five = 5, word = "5"
Dim s, n : s = "abc" : n = 5
Print s = -1, s = none, s = vbYes, -1 = s, s = +1, s = (-1) ' -> False False False False False False
s = "-1"
Print s = -1, s = none, word = n, word = 5 ' -> False False False True
Select Case 3
    Case "test" : Print "never"
    Case "3" : Print "three"          ' -> three
End Select
