#include "syntax.h"

#include "lexer.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace {

/// Deeper nesting than any person writes, and little enough for the stack.
constexpr int deepest = 400;

struct BinaryLevel
{
    Keyword keyword;
    char16_t sign;
    Operator operation;
    int level; ///< higher binds tighter
};

constexpr int notLevel = 6;
constexpr BinaryLevel binaryLevels[] = {
    {Keyword::Imp, 0, Operator::Imp, 1},
    {Keyword::Eqv, 0, Operator::Eqv, 2},
    {Keyword::Xor, 0, Operator::Xor, 3},
    {Keyword::Or, 0, Operator::Or, 4},
    {Keyword::And, 0, Operator::And, 5},
    {Keyword::Is, 0, Operator::Is, 7},
    {Keyword::None, u'=', Operator::Equal, 7},
    {Keyword::None, signNotEqual, Operator::NotEqual, 7},
    {Keyword::None, u'<', Operator::Less, 7},
    {Keyword::None, signLessEqual, Operator::LessEqual, 7},
    {Keyword::None, u'>', Operator::Greater, 7},
    {Keyword::None, signGreaterEqual, Operator::GreaterEqual, 7},
    {Keyword::None, u'&', Operator::Concat, 8},
    {Keyword::None, u'+', Operator::Add, 9},
    {Keyword::None, u'-', Operator::Subtract, 9},
    {Keyword::Mod, 0, Operator::Modulo, 10},
    {Keyword::None, u'\\', Operator::WholeDivide, 11},
    {Keyword::None, u'*', Operator::Multiply, 12},
    {Keyword::None, u'/', Operator::Divide, 12},
    {Keyword::None, u'^', Operator::Power, 13},
};

const BinaryLevel *binaryLevel(const Token &token)
{
    for (const BinaryLevel &level : binaryLevels) {
        if (token.kind == Token::Sign ? token.sign == level.sign && level.sign : token == level.keyword) {
            return &level;
        }
    }
    return nullptr;
}

/// The error that says what should have stood there.
int errorWithout(Keyword word)
{
    constexpr std::pair<Keyword, int> errors[] = {
        {Keyword::Case, ScriptError::ExpectedCase},
        {Keyword::Class, ScriptError::ExpectedClass},
        {Keyword::Function, ScriptError::ExpectedFunction},
        {Keyword::If, ScriptError::ExpectedIf},
        {Keyword::In, ScriptError::ExpectedIn},
        {Keyword::Loop, ScriptError::ExpectedLoop},
        {Keyword::Next, ScriptError::ExpectedNext},
        {Keyword::Property, ScriptError::ExpectedProperty},
        {Keyword::Select, ScriptError::ExpectedSelect},
        {Keyword::Sub, ScriptError::ExpectedSub},
        {Keyword::Then, ScriptError::ExpectedThen},
        {Keyword::To, ScriptError::ExpectedTo},
        {Keyword::Wend, ScriptError::ExpectedWend},
        {Keyword::With, ScriptError::ExpectedWith},
    };
    const auto found = std::ranges::find(errors, word, &std::pair<Keyword, int>::first);
    return found == std::end(errors) ? ScriptError::SyntaxError : found->second;
}
int errorWithout(char16_t sign)
{
    return sign == u'=' ? ScriptError::ExpectedEqualSign : ScriptError::ExpectedClosingParenthesis;
}

class Parser
{
public:
    Parser(const QString &source, Names &names) : m_tokens(tokensOf(source, names)), m_names(names)
    {
        m_module.statements = std::make_unique<Procedure>();
        m_procedure = m_module.statements.get();
        skipSeparators();
    }

    ModuleSyntax module()
    {
        if (take(Keyword::Option)) {
            expect(Keyword::Explicit);
            m_module.isExplicit = true;
            expectEnd();
        }
        m_procedure->block = block();
        if (peek() != Token::End)
            failAtBlockEnd(ScriptError::ExpectedStatement);
        return std::move(m_module);
    }

    ModuleSyntax single()
    {
        Statement statement = start(Statement::Call);
        statement.expressions.push_back(expression());
        skipSeparators();
        if (peek() != Token::End)
            fail(ScriptError::ExpectedEndOfStatement);
        m_procedure->block.push_back(std::move(statement));
        return std::move(m_module);
    }

private:
    struct Guard
    {
        Guard(Parser &parser) : parser(parser)
        {
            if (++parser.m_depth > deepest)
                parser.fail(ScriptError::CompilerOutOfMemory);
        }
        ~Guard() { --parser.m_depth; }
        Parser &parser;
    };

    // Tokens

    const Token &peek(int offset = 0) const { return m_tokens[std::min(m_next + offset, m_tokens.size() - 1)]; }

    [[noreturn]] void fail(int number) const { failAt(number, positionOf(peek())); }
    [[noreturn]] static void failAt(int number, Position position)
    {
        ScriptError error(number);
        error.line = position.line;
        error.column = position.column;
        throw error;
    }
    static Position positionOf(const Token &token) { return {token.line, token.column}; }

    const Token &advance() { return m_tokens[m_next < m_tokens.size() - 1 ? m_next++ : m_next]; }

    /// \a wanted is a keyword, a sign or a kind of token.
    template<class Wanted>
    bool take(Wanted wanted)
    {
        if (!(peek() == wanted))
            return false;
        advance();
        return true;
    }

    template<class Wanted>
    void expect(Wanted wanted)
    {
        if (!take(wanted))
            fail(errorWithout(wanted));
    }

    int expectName()
    {
        if (!peek().isName())
            fail(ScriptError::ExpectedIdentifier);
        return advance().name;
    }

    void skipSeparators()
    {
        while (peek() == Token::LineEnd || peek() == Token::Colon)
            advance();
    }

    /// `Else x = 3 End If` needs nothing between its statements.
    bool atStatementEnd() const
    {
        return peek().isSeparator() || peek() == Keyword::Else || peek() == Keyword::ElseIf || peek() == Keyword::End
            || peek() == Keyword::Case;
    }

    void expectEnd()
    {
        if (!atStatementEnd())
            fail(ScriptError::ExpectedEndOfStatement);
    }

    // Expressions

    ExpressionPointer node(Expression::Kind kind, Position position)
    {
        auto expression = std::make_unique<Expression>();
        expression->kind = kind;
        expression->position = position;
        return expression;
    }

    void adopt(Expression &parent, ExpressionPointer child)
    {
        if (child) {
            parent.depth = std::max(parent.depth, child->depth + 1);
            if (parent.depth > deepest)
                fail(ScriptError::CompilerOutOfMemory);
        }
        parent.children.push_back(std::move(child));
    }

    void use(int name)
    {
        if (m_used.insert(name).second)
            m_procedure->names.push_back(name);
    }

    ExpressionPointer expression(int lowest = 1)
    {
        const Guard guard(*this);
        const Position position = positionOf(peek());
        ExpressionPointer left;
        if (peek() == Keyword::Not) {
            advance();
            left = unary(Operator::Not, expression(notLevel), position);
        } else {
            left = signedOperand();
        }
        // One pass for each level that occurs, tightest first, would recurse; climbing does not.
        while (const BinaryLevel *next = binaryLevel(peek())) {
            if (next->level < lowest)
                break;
            ExpressionPointer chain = node(Expression::Chain, position);
            const int level = next->level;
            adopt(*chain, std::move(left));
            while ((next = binaryLevel(peek())) && next->level == level) {
                advance();
                chain->operators.push_back(next->operation);
                adopt(*chain, expression(level + 1));
            }
            left = std::move(chain);
        }
        return left;
    }

    ExpressionPointer unary(Operator operation, ExpressionPointer operand, Position position)
    {
        ExpressionPointer result = node(Expression::Unary, position);
        result->operators.push_back(operation);
        adopt(*result, std::move(operand));
        return result;
    }

    /// A sign binds tighter than any other operator: -3^2 is 9.
    ExpressionPointer signedOperand()
    {
        const Position position = positionOf(peek());
        if (peek() == u'-' || peek() == u'+') {
            const Guard guard(*this);
            const Operator operation = advance() == u'-' ? Operator::Negate : Operator::Plus;
            ExpressionPointer operand = signedOperand();
            if (operand->kind != Expression::Literal || !operand->literal.isNumber())
                return unary(operation, std::move(operand), position);
            if (operation == Operator::Negate)
                operand->literal = negated(operand->literal);
            operand->operators = {operation};
            return operand;
        }
        return postfix(operand());
    }

    ExpressionPointer literal(const Value &value)
    {
        ExpressionPointer result = node(Expression::Literal, positionOf(peek()));
        result->literal = value;
        advance();
        return result;
    }

    ExpressionPointer operand()
    {
        const Token &token = peek();
        const Position position = positionOf(token);
        if (token.kind == Token::Literal)
            return literal(token.literal);
        if (token == u'(') {
            advance();
            ExpressionPointer group = node(Expression::Grouped, position);
            adopt(*group, expression());
            expect(u')');
            return group;
        }
        if (token == u'.') {
            ExpressionPointer member = node(Expression::Member, position);
            advance();
            if (peek() != Token::Name)
                fail(ScriptError::ExpectedIdentifier);
            member->name = advance().name;
            adopt(*member, nullptr);
            return member;
        }
        if (token.isName()) {
            ExpressionPointer name = node(Expression::Name, position);
            name->name = advance().name;
            use(name->name);
            return name;
        }
        switch (token.keyword) {
        case Keyword::True: return literal(Value(true));
        case Keyword::False: return literal(Value(false));
        case Keyword::Empty: return literal(Value());
        case Keyword::Null: return literal(Value::null());
        case Keyword::Nothing: return literal(Value::nothing());
        case Keyword::Me:
            if (!m_class)
                fail(ScriptError::InvalidMe);
            advance();
            return node(Expression::Me, position);
        case Keyword::New: {
            advance();
            ExpressionPointer fresh = node(Expression::New, position);
            fresh->name = expectName();
            return fresh;
        }
        default: fail(ScriptError::SyntaxError);
        }
    }

    /// `a.b(c)(d)`; in a statement, the last group in parentheses may turn out to be an argument.
    ExpressionPointer postfix(ExpressionPointer expression)
    {
        while (m_next != m_firstArgument) {
            if (peek() == u'.') {
                if (peek().isSpaced && m_isCallStatement)
                    return expression; // `f .x`: an argument from the With
                if (m_isCallStatement)
                    m_lastMember = m_next;
                advance();
                if (peek() != Token::Name)
                    fail(ScriptError::ExpectedIdentifier);
                ExpressionPointer member = node(Expression::Member, expression->position);
                member->name = advance().name;
                adopt(*member, std::move(expression));
                expression = std::move(member);
            } else if (peek() == u'(' && expression->kind != Expression::Literal) {
                const size_t group = m_next;
                advance();
                ExpressionPointer call = node(Expression::Call, expression->position);
                adopt(*call, std::move(expression));
                arguments(*call, true);
                m_lastGroup = group; // after those within it
                if (m_isCallStatement && m_tokens[group].isSpaced)
                    m_lastSpacedGroup = group;
                expression = std::move(call);
            } else {
                break;
            }
        }
        return expression;
    }

    void arguments(Expression &call, bool isInParentheses)
    {
        const bool isStatement = std::exchange(m_isCallStatement, false);
        const auto atEnd = [&] { return isInParentheses ? peek() == u')' : atStatementEnd(); };
        if (!atEnd()) {
            do {
                if (peek() == u',' || atEnd())
                    adopt(call, nullptr);
                else
                    adopt(call, expression());
            } while (take(u','));
        }
        if (isInParentheses)
            expect(u')');
        m_isCallStatement = isStatement;
    }

    // Statements

    Statement start(Statement::Kind kind) const
    {
        Statement statement;
        statement.kind = kind;
        statement.position = positionOf(peek());
        return statement;
    }

    bool atBlockEnd() const
    {
        switch (peek().keyword) {
        case Keyword::End:
        case Keyword::Else:
        case Keyword::ElseIf:
        case Keyword::Case:
        case Keyword::Next:
        case Keyword::Loop:
        case Keyword::Wend: return true;
        default: return peek() == Token::End;
        }
    }

    Block block()
    {
        const Guard guard(*this);
        Block statements;
        while (skipSeparators(), !atBlockEnd()) {
            statement(statements);
            expectEnd();
        }
        return statements;
    }

    /// A loop's last line where no loop is open, mostly for want of an End If above it.
    [[noreturn]] void failAtBlockEnd(int errorNumber) const
    {
        fail(peek() == Keyword::Loop       ? ScriptError::LoopWithoutDo
                 : peek() == Keyword::Next ? ScriptError::UnexpectedNext
                                           : errorNumber);
    }

    void endBlock(Keyword word)
    {
        if (!take(Keyword::End))
            failAtBlockEnd(ScriptError::ExpectedEnd);
        expect(word);
    }

    void statement(Block &block)
    {
        switch (peek().keyword) {
        case Keyword::Dim: advance(); return dim(block);
        case Keyword::Public:
        case Keyword::Private: return declaration(block);
        case Keyword::Const: advance(); return constants();
        case Keyword::Sub:
        case Keyword::Function: return procedure(false, false);
        case Keyword::Class: return classDeclaration();
        case Keyword::ReDim: return reDim(block);
        default: break;
        }
        block.push_back(plainStatement());
    }

    /// `Property Get x`, not a variable of that name.
    bool atProperty() const
    {
        const Token &next = peek(1);
        return peek() == Keyword::Property
            && (next.isName() || next == Keyword::Get || next == Keyword::Let || next == Keyword::Set);
    }

    Statement plainStatement()
    {
        Statement statement = start(Statement::Nothing);
        switch (peek().keyword) {
        case Keyword::Set: return assignment(Statement::Set);
        case Keyword::Let: return assignment(Statement::Let);
        case Keyword::Call:
            advance();
            statement.kind = Statement::Call;
            if (!peek().isName() && peek() != u'.' && peek() != Keyword::Me && peek() != Keyword::New && peek() != u'(')
                fail(ScriptError::ExpectedIdentifier);
            statement.expressions.push_back(postfix(operand()));
            return statement;
        case Keyword::If: return ifStatement();
        case Keyword::Select: return selectStatement();
        case Keyword::For: return forStatement();
        case Keyword::Do: return doStatement();
        case Keyword::While: return whileStatement();
        case Keyword::With:
            advance();
            statement.kind = Statement::With;
            statement.expressions.push_back(expression());
            expectEnd();
            body(statement);
            endBlock(Keyword::With);
            return statement;
        case Keyword::Erase:
            advance();
            statement.kind = Statement::Erase;
            statement.expressions.push_back(postfix(operand()));
            return statement;
        case Keyword::Exit: return exitStatement();
        case Keyword::On: return onError();
        case Keyword::Stop: advance(); return statement;
        case Keyword::Property:
            if (atProperty())
                fail(ScriptError::MustBeInClass);
            break;
        case Keyword::None:
        case Keyword::Default:
        case Keyword::Error:
        case Keyword::Explicit:
        case Keyword::Step:
        case Keyword::Me:
        case Keyword::New: break;
        default: fail(ScriptError::ExpectedStatement);
        }
        if (!peek().isName() && peek() != Keyword::Me && peek() != u'.')
            fail(ScriptError::ExpectedStatement);
        return callOrAssignment();
    }

    /// What is called or assigned to: everything up to the first argument, if that is known.
    ExpressionPointer statementTarget(size_t firstArgument = 0)
    {
        m_lastGroup = m_lastSpacedGroup = m_lastMember = 0;
        m_firstArgument = firstArgument;
        const bool wasCallStatement = std::exchange(m_isCallStatement, true);
        ExpressionPointer target = postfix(operand());
        m_isCallStatement = wasCallStatement;
        m_firstArgument = 0;
        return target;
    }

    /// `f (2) * 8, 7` calls f with 16 and 7: only what follows tells whose the parentheses are.
    Statement callOrAssignment()
    {
        Statement statement = start(Statement::Call);
        const size_t begin = m_next;
        ExpressionPointer target = statementTarget();
        if (take(u'=')) {
            statement.kind = Statement::Let;
            statement.expressions.push_back(std::move(target));
            statement.expressions.push_back(expression());
            return statement;
        }
        const bool endsWithGroup = target->kind == Expression::Call && m_tokens[m_next - 1] == u')';
        const bool beginsWithGroup = m_lastSpacedGroup > m_lastMember && m_lastSpacedGroup < m_lastGroup; // `f (g)(1)`
        if (atStatementEnd() && !beginsWithGroup) {
            if (endsWithGroup)
                copyOnlyArgument(*target);
            statement.expressions.push_back(std::move(target));
            return statement;
        }
        // `f (o).x, 2` and `f (o).x + 1`, but not `o (1).f , 2` and `o (1).f -1`
        const bool isWithinArgument = peek() == u',' ? !peek().isSpaced : binaryLevel(peek()) && peek(1).isSpaced;
        if (endsWithGroup || (m_lastSpacedGroup && isWithinArgument)) {
            // The last group belongs to the first argument, or that begins with the group behind a blank: `f (g)(1), 2`.
            m_next = begin;
            target = statementTarget(m_lastSpacedGroup ? m_lastSpacedGroup : m_lastGroup);
        } else if (binaryLevel(peek()) && peek() != u'-' && peek() != u'+') {
            fail(ScriptError::ExpectedEndOfStatement);
        }
        ExpressionPointer call = node(Expression::Call, target->position);
        adopt(*call, std::move(target));
        arguments(*call, false);
        statement.expressions.push_back(std::move(call));
        return statement;
    }

    /// In `f(x)` the parentheses are the argument's own.
    void copyOnlyArgument(Expression &call)
    {
        if (call.children.size() > 2)
            failAt(ScriptError::ParenthesesInSubCall, call.position);
        if (call.children.size() == 2 && call.children[1]) {
            ExpressionPointer group = node(Expression::Grouped, call.children[1]->position);
            adopt(*group, std::move(call.children[1]));
            call.children[1] = std::move(group);
        }
    }

    Statement assignment(Statement::Kind kind)
    {
        Statement statement = start(kind);
        advance();
        if (!peek().isName() && peek() != Keyword::Me && peek() != u'.')
            fail(ScriptError::ExpectedIdentifier);
        statement.expressions.push_back(postfix(operand()));
        expect(u'=');
        statement.expressions.push_back(expression());
        return statement;
    }

    void body(Statement &statement)
    {
        const Position position = positionOf(peek());
        statement.branches.push_back({{}, position, block()});
        statement.footPosition = positionOf(peek());
    }

    Branch condition()
    {
        Branch branch{{}, positionOf(advance()), {}};
        branch.conditions.push_back(expression());
        expect(Keyword::Then);
        return branch;
    }

    Statement ifStatement()
    {
        Statement statement = start(Statement::If);
        Branch first = condition();
        while (take(Token::Colon)) { }
        const bool isShort = peek() != Token::LineEnd; // all on one line, with or without End If
        const auto add = [&](Branch branch) {
            branch.block = isShort ? lineBlock() : block();
            statement.branches.push_back(std::move(branch));
        };
        add(std::move(first));
        while (peek() == Keyword::ElseIf)
            add(condition());
        if (peek() == Keyword::Else)
            add({{}, positionOf(advance()), {}});
        if (!isShort || (peek() == Keyword::End && peek(1) == Keyword::If))
            endBlock(Keyword::If);
        return statement;
    }

    Block lineBlock()
    {
        const Guard guard(*this);
        Block statements;
        while (true) {
            while (take(Token::Colon)) { }
            if (peek() == Token::LineEnd || atBlockEnd())
                return statements;
            statement(statements);
            expectEnd();
            if (peek() != Token::Colon)
                return statements;
        }
    }

    Statement selectStatement()
    {
        Statement statement = start(Statement::Select);
        advance();
        expect(Keyword::Case);
        statement.expressions.push_back(expression());
        skipSeparators();
        bool hasElse = false;
        while (peek() == Keyword::Case) {
            Branch branch{{}, positionOf(advance()), {}};
            if (hasElse)
                fail(ScriptError::SyntaxError);
            if (take(Keyword::Else)) {
                hasElse = true;
            } else {
                do {
                    branch.conditions.push_back(expression());
                } while (take(u','));
            }
            branch.block = block();
            statement.branches.push_back(std::move(branch));
        }
        endBlock(Keyword::Select);
        return statement;
    }

    Statement forStatement()
    {
        Statement statement = start(Statement::For);
        advance();
        if (take(Keyword::Each)) {
            statement.kind = Statement::ForEach;
            statement.expressions.push_back(loopVariable());
            expect(Keyword::In);
            statement.expressions.push_back(expression());
        } else {
            statement.expressions.push_back(loopVariable());
            expect(u'=');
            statement.expressions.push_back(expression());
            expect(Keyword::To);
            statement.expressions.push_back(expression());
            statement.expressions.push_back(take(Keyword::Step) ? expression() : nullptr);
        }
        expectEnd();
        loopBody(statement, m_forDepth);
        expect(Keyword::Next);
        return statement;
    }

    ExpressionPointer loopVariable()
    {
        const Position position = positionOf(peek());
        ExpressionPointer variable = node(Expression::Name, position);
        variable->name = expectName();
        use(variable->name);
        if (peek() == u'.' || peek() == u'(')
            fail(ScriptError::InvalidLoopVariable);
        return variable;
    }

    void loopBody(Statement &statement, int &depth)
    {
        ++depth;
        body(statement);
        --depth;
    }

    /// Reads `While x` or `Until x`, if it stands here.
    bool loopCondition(Statement &statement)
    {
        statement.isUntil = peek() == Keyword::Until;
        if (!take(Keyword::While) && !take(Keyword::Until))
            return false;
        statement.expressions.push_back(expression());
        return true;
    }

    Statement doStatement()
    {
        Statement statement = start(Statement::Do);
        advance();
        const bool hasHead = loopCondition(statement);
        if (!atStatementEnd())
            fail(hasHead ? ScriptError::ExpectedEndOfStatement : ScriptError::ExpectedLoopCondition);
        loopBody(statement, m_doDepth);
        expect(Keyword::Loop);
        if (!hasHead)
            statement.isAtFoot = loopCondition(statement);
        if (!hasHead && !statement.isAtFoot && !atStatementEnd())
            fail(ScriptError::ExpectedLoopCondition);
        if (statement.expressions.empty())
            statement.expressions.push_back(nullptr);
        return statement;
    }

    Statement whileStatement()
    {
        Statement statement = start(Statement::Do);
        statement.isWend = true;
        loopCondition(statement);
        expectEnd();
        body(statement);
        expect(Keyword::Wend);
        return statement;
    }

    Statement exitStatement()
    {
        Statement statement = start(Statement::ExitProcedure);
        advance();
        const Procedure::Kind kind = m_procedure->kind;
        bool isValid = false;
        switch (peek().keyword) {
        case Keyword::Do:
            statement.kind = Statement::ExitDo;
            isValid = m_doDepth > 0;
            break;
        case Keyword::For:
            statement.kind = Statement::ExitFor;
            isValid = m_forDepth > 0;
            break;
        case Keyword::Sub: isValid = kind == Procedure::Sub; break;
        case Keyword::Function: isValid = kind == Procedure::Function; break;
        case Keyword::Property: isValid = kind >= Procedure::Get; break;
        default: break;
        }
        if (!isValid)
            fail(ScriptError::InvalidExit);
        advance();
        return statement;
    }

    Statement onError()
    {
        Statement statement = start(Statement::ResumeNext);
        advance();
        expect(Keyword::Error);
        if (take(Keyword::Resume)) {
            expect(Keyword::Next);
            return statement;
        }
        expect(Keyword::GoTo);
        if (peek() != Token::Literal || peek().literal.type() != Value::Integer || peek().literal.rawLong() != 0)
            fail(ScriptError::SyntaxError);
        advance();
        statement.kind = Statement::ResumeOff;
        return statement;
    }

    // Declarations

    void declare(int name, Position position)
    {
        Procedure &procedure = *m_procedure;
        const auto isTaken = [&](const auto &list, auto nameOf) { return std::ranges::find(list, name, nameOf) != list.end(); };
        if (isTaken(procedure.parameters, &Parameter::name) || isTaken(procedure.variables, std::identity())
            || isTaken(procedure.constants, &std::pair<int, Value>::first)) {
            failAt(ScriptError::NameRedefined, position);
        }
        if (procedure.kind == Procedure::Module)
            declareGlobally(name, position, false);
    }

    /// A later procedure replaces an earlier one; any other second use of a name is an error.
    void declareGlobally(int name, Position position, bool isProcedure)
    {
        const auto [known, isNew] = m_globals.emplace(name, isProcedure);
        if (!isNew && !(known->second && isProcedure))
            failAt(ScriptError::NameRedefined, position);
    }

    void dim(Block &block)
    {
        do {
            Statement statement = start(Statement::Dim);
            statement.name = expectName();
            declare(statement.name, statement.position);
            m_procedure->variables.push_back(statement.name);
            use(statement.name);
            if (take(u'(')) {
                statement.isArray = true;
                m_procedure->arrays.push_back(statement.name);
                for (const int extent : extents()) {
                    ExpressionPointer expression = node(Expression::Literal, statement.position);
                    expression->literal = Value(extent - 1);
                    statement.expressions.push_back(std::move(expression));
                }
            }
            block.push_back(std::move(statement));
        } while (take(u','));
    }

    /// The bounds of a fixed array, each one more than written.
    std::vector<int> extents()
    {
        std::vector<int> extents;
        if (take(u')'))
            return extents;
        do {
            const Value &bound = peek().literal;
            if (peek() != Token::Literal || !bound.isNumber() || bound.type() > Value::Long)
                fail(ScriptError::ExpectedIntegerConstant);
            if (bound.rawLong() >= 1 << 30)
                fail(ScriptError::OutOfMemory);
            extents.push_back(bound.rawLong() + 1);
            advance();
        } while (take(u','));
        expect(u')');
        return extents;
    }

    void constants()
    {
        do {
            const Position position = positionOf(peek());
            const int name = expectName();
            declare(name, position);
            expect(u'=');
            m_procedure->constants.emplace_back(name, constant());
            use(name);
        } while (take(u','));
    }

    Value constant()
    {
        const bool isSigned = peek() == u'-' || peek() == u'+';
        const Token &token = peek(isSigned);
        const bool isLiteral = token.kind == Token::Literal || token == Keyword::True || token == Keyword::False
            || token == Keyword::Empty || token == Keyword::Null || token == Keyword::Nothing;
        if (!isLiteral)
            fail(ScriptError::ExpectedLiteral);
        ExpressionPointer value = signedOperand();
        if (value->isUnary(Operator::Plus))
            value = std::move(value->children[0]);
        if (value->kind != Expression::Literal)
            fail(ScriptError::ExpectedLiteral);
        return value->literal;
    }

    /// What follows Public or Private outside classes.
    void declaration(Block &block)
    {
        advance();
        if (peek() == Keyword::Sub || peek() == Keyword::Function)
            return procedure(false, false);
        if (take(Keyword::Const))
            return constants();
        if (peek() == Keyword::Default || atProperty())
            fail(ScriptError::MustBeInClass);
        if (m_procedure->kind != Procedure::Module)
            fail(ScriptError::SyntaxError);
        dim(block);
    }

    void reDim(Block &block)
    {
        advance();
        const bool preserves = peek().keyword == Keyword::Preserve && advance().keyword == Keyword::Preserve;
        do {
            Statement statement = start(Statement::ReDim);
            statement.preserves = preserves;
            ExpressionPointer target = postfix(operand());
            if (target->kind != Expression::Call || target->children.size() < 2)
                fail(ScriptError::ExpectedOpeningParenthesis);
            if (target->children[0]->kind != Expression::Name)
                fail(ScriptError::ExpectedIdentifier);
            m_procedure->reDimmed.push_back(target->children[0]->name);
            for (ExpressionPointer &part : target->children) {
                if (!part)
                    fail(ScriptError::SyntaxError);
                statement.expressions.push_back(std::move(part));
            }
            block.push_back(std::move(statement));
        } while (take(u','));
    }

    void procedure(bool isPrivate, bool isDefault)
    {
        if (m_procedure != m_module.statements.get())
            fail(ScriptError::SyntaxError);
        auto procedure = std::make_unique<Procedure>();
        procedure->isPrivate = isPrivate;
        procedure->isDefault = isDefault;
        procedure->position = positionOf(peek());
        const Keyword word = advance().keyword;
        procedure->kind = word == Keyword::Sub ? Procedure::Sub : Procedure::Function;
        if (word == Keyword::Property) {
            const Keyword access = peek().keyword;
            if (access != Keyword::Get && access != Keyword::Let && access != Keyword::Set)
                fail(ScriptError::ExpectedPropertyAccess);
            advance();
            procedure->kind = access == Keyword::Get ? Procedure::Get : access == Keyword::Let ? Procedure::Let : Procedure::Set;
        }
        const Position namePosition = positionOf(peek());
        procedure->name = expectName();
        if (!m_class)
            declareGlobally(procedure->name, namePosition, true);

        Procedure *outer = std::exchange(m_procedure, procedure.get());
        std::unordered_set<int> outerNames = std::exchange(m_used, {});
        const int forDepth = std::exchange(m_forDepth, 0), doDepth = std::exchange(m_doDepth, 0);
        use(procedure->name);
        parameters(*procedure);
        // Statements may follow a closing parenthesis directly, but not a name; and results have no types.
        if (m_tokens[m_next - 1] != u')' || (peek().isName() && m_names.lowerCase(peek().name) == u"as"))
            expectEnd();
        if (procedure->kind >= Procedure::Let && procedure->parameters.empty())
            fail(ScriptError::PropertyWithoutArgument);
        procedure->block = block();
        procedure->endPosition = positionOf(peek());
        endBlock(word);
        m_forDepth = forDepth;
        m_doDepth = doDepth;
        m_used = std::move(outerNames);
        m_procedure = outer;
        (m_class ? m_class->procedures : m_module.procedures).push_back(std::move(procedure));
    }

    void parameters(Procedure &procedure)
    {
        if (!take(u'(') || take(u')'))
            return;
        do {
            const bool isByVal = take(Keyword::ByVal);
            if (!isByVal)
                take(Keyword::ByRef);
            const Position position = positionOf(peek());
            const int name = expectName();
            declare(name, position);
            procedure.parameters.push_back({name, !isByVal});
            use(name);
            if (take(u'('))
                expect(u')');
        } while (take(u','));
        expect(u')');
    }

    void classDeclaration()
    {
        if (m_procedure != m_module.statements.get() || m_class)
            fail(ScriptError::SyntaxError);
        auto declared = std::make_unique<ClassSyntax>();
        declared->position = positionOf(peek());
        advance();
        const Position namePosition = positionOf(peek());
        declared->name = expectName();
        declareGlobally(declared->name, namePosition, false);
        expectEnd();
        m_class = declared.get();
        while (skipSeparators(), peek() != Keyword::End) {
            classMember();
            expectEnd();
        }
        m_class = nullptr;
        endBlock(Keyword::Class);
        checkClass(*declared);
        m_module.classes.push_back(std::move(declared));
    }

    void classMember()
    {
        const bool isPublic = take(Keyword::Public);
        const bool isPrivate = !isPublic && take(Keyword::Private);
        const auto isWord = [&](Keyword word) { // and not a field of that name
            return peek() == word && !peek(1).isSeparator() && peek(1) != u',' && peek(1) != u'(';
        };
        const bool isDefault = isWord(Keyword::Default);
        if (isDefault) {
            if (!isPublic)
                fail(ScriptError::DefaultNotPublic);
            advance();
        }
        const bool isProperty = isWord(Keyword::Property);
        if (peek() == Keyword::Sub || peek() == Keyword::Function || isProperty) {
            if (isDefault && isProperty && peek(1) != Keyword::Get)
                fail(ScriptError::DefaultNotGet);
            return procedure(isPrivate, isDefault);
        }
        if (isDefault)
            fail(ScriptError::MisplacedDefault);
        if (!isPublic && !isPrivate && !take(Keyword::Dim))
            fail(peek() == Token::End ? ScriptError::ExpectedEnd : ScriptError::SyntaxError);
        do {
            const Position position = positionOf(peek());
            Field field{expectName(), isPrivate, false, {}, position};
            if (take(u'(')) {
                field.isArray = true;
                field.extents = extents();
            }
            m_class->fields.push_back(std::move(field));
        } while (take(u','));
    }

    void checkClass(const ClassSyntax &declared)
    {
        std::unordered_map<int, Position> fields;
        bool hasDefault = false;
        for (const Field &field : declared.fields) {
            if (!fields.emplace(field.name, field.position).second)
                failAt(ScriptError::NameRedefined, field.position);
        }
        for (const auto &procedure : declared.procedures) {
            const QString &name = m_names.lowerCase(procedure->name);
            if (const auto field = fields.find(procedure->name); field != fields.end())
                failAt(ScriptError::NameRedefined,
                       field->second.line > procedure->position.line ? field->second : procedure->position);
            if (procedure->isDefault && std::exchange(hasDefault, true))
                failAt(ScriptError::SeveralDefaults, procedure->position);
            if ((name == u"class_initialize" || name == u"class_terminate") && !procedure->parameters.empty())
                failAt(ScriptError::ClassEventWithArguments, procedure->position);
            for (const auto &other : declared.procedures) {
                if (other == procedure)
                    break;
                if (other->name != procedure->name)
                    continue;
                const bool areProperties = other->kind >= Procedure::Get && procedure->kind >= Procedure::Get;
                if (!areProperties || other->kind == procedure->kind)
                    failAt(ScriptError::NameRedefined, procedure->position);
                const auto arguments = [](const Procedure &p) {
                    return p.parameters.size() - (p.kind == Procedure::Get ? 0 : 1);
                };
                if (arguments(*other) != arguments(*procedure))
                    failAt(ScriptError::InconsistentArguments, procedure->position);
            }
        }
    }

    std::vector<Token> m_tokens;
    Names &m_names;
    size_t m_next = 0;
    size_t m_lastGroup = 0; ///< the token that opened the latest group of arguments
    size_t m_lastSpacedGroup = 0; ///< the same, of those behind a blank in the target of a statement
    size_t m_lastMember = 0; ///< the last dot there
    size_t m_firstArgument = 0; ///< where the target of the current statement ends, or 0
    bool m_isCallStatement = false;
    int m_depth = 0;
    int m_forDepth = 0;
    int m_doDepth = 0;
    ModuleSyntax m_module;
    Procedure *m_procedure = nullptr;
    ClassSyntax *m_class = nullptr;
    std::unordered_map<int, bool> m_globals; ///< names outside procedures, and whether each is a procedure's
    std::unordered_set<int> m_used; ///< names of the current procedure
};

template<class Read>
ModuleSyntax withErrorLines(const QString &source, Read read)
{
    try {
        return read();
    } catch (ScriptError &error) {
        error.lineText = sourceLine(source, error.line);
        throw;
    }
}

} // namespace

QString sourceLine(const QString &source, int line)
{
    qsizetype start = 0;
    const auto endOf = [&](qsizetype position) {
        while (position < source.size() && source[position] != u'\n' && source[position] != u'\r')
            ++position;
        return position;
    };
    for (int current = 1; current < line; ++current) {
        start = endOf(start);
        start += source.mid(start, 2) == u"\r\n" ? 2 : 1;
    }
    return start < source.size() ? source.mid(start, endOf(start) - start) : QString();
}

ModuleSyntax parseModule(const QString &source, Names &names)
{
    return withErrorLines(source, [&] { return Parser(source, names).module(); });
}

ModuleSyntax parseExpression(const QString &source, Names &names)
{
    return withErrorLines(source, [&] { return Parser(source, names).single(); });
}
