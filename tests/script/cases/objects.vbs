'--- A class with properties, a default member and an end
Class Purse
    Public Coins
    Private Sub Class_Initialize : Coins = 3 : End Sub
    Private Sub Class_Terminate : Print "gone" : End Sub
    Public Property Get Twice : Twice = Coins * 2 : End Property
    Public Property Let Half(by, amount) : Coins = amount / by : End Property
    Public Default Function Show(before) : Show = before & Coins : End Function
End Class
Dim p
Set p = New Purse
Print p.Coins, p.Twice, p("c")          ' -> 3 6 c3
p.Half(2) = 10
Print p.Coins                           ' -> 5
Set p = Nothing                         ' -> gone
Print "after"                           ' -> after

'--- Host members are told apart by the host
Size = 4
Print Size, Host.Size                   ' -> 4 4
Host.Cell("a", "b") = "x"
Print Cell("a", "b"), Host("a", "b")    ' -> x x
Print Host.Names(1)                     ' -> b
Dim number, unit
If Measure(number, unit) Then Print number, unit ' -> 12 cm
For Each i In Host : Print i : Next     ' -> 1|2|3
Print IsEmpty(i)                        ' -> True
Print 1, , 2                            ' -> 1 <Missing> 2
On Error Resume Next
Refuse
Print Err.Number, Err.Source, Err.Description ' -> 1234 Host Not today

'--- A host object that has gone
Host.Die
Host.Size = 3                           ' !! 424

'--- A host object that goes while its items are walked
For Each i In Host                      ' !! 424
    Print i                             ' -> 1
    Host.Die
Next

'--- A long chain of dictionaries ends without using up the stack
Set chain = Nothing
For i = 1 To 100000
    Set link = CreateObject("Scripting.Dictionary")
    Set link("next") = chain
    Set chain = link
Next
Set link = Nothing
Set chain = Nothing
Print "gone"                           ' -> gone
