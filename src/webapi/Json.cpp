#include "webapi/Json.h"

namespace {

enum Token {
    TokenNone,
    TokenObjectOpen,
    TokenObjectClose,
    TokenArrayOpen,
    TokenArrayClose,
    TokenColon,
    TokenComma,
    TokenString,
    TokenNumber,
    TokenTrue,
    TokenFalse,
    TokenNull
};

constexpr struct
{
    QLatin1StringView text;
    Token token;
} WORDS[] = {
    {QLatin1StringView("true"), TokenTrue},
    {QLatin1StringView("false"), TokenFalse},
    {QLatin1StringView("null"), TokenNull},
};

/// Answers are a few levels deep; deeper ones than this would overflow the stack.
constexpr int DEEPEST = 256;

class Reader
{
public:
    explicit Reader(QStringView json)
        : m_json(json)
    {
    }

    bool isIntact() const { return m_isIntact; }

    QVariant parseValue()
    {
        switch (lookAhead()) {
        case TokenObjectOpen:
            return nested(&Reader::parseObject);
        case TokenArrayOpen:
            return nested(&Reader::parseArray);
        case TokenString:
            return parseString();
        case TokenNumber:
            return parseNumber();
        case TokenTrue:
            nextToken();
            return true;
        case TokenFalse:
            nextToken();
            return false;
        case TokenNull:
            nextToken();
            return {};
        default:
            return failed();
        }
    }

private:
    QVariant failed()
    {
        m_isIntact = false;
        return {};
    }

    QVariant nested(QVariant (Reader::*parse)())
    {
        if (m_depth == DEEPEST) return failed();
        ++m_depth;
        const QVariant value = (this->*parse)();
        --m_depth;
        return value;
    }

    QVariant parseObject()
    {
        QVariantMap map;
        nextToken();
        while (true) {
            const Token token = lookAhead();
            if (token == TokenObjectClose || token == TokenComma) nextToken();
            if (token == TokenObjectClose) return map;
            if (token == TokenComma) continue;
            if (token == TokenNone) break;
            const QString key = parseString().toString();
            if (!m_isIntact || nextToken() != TokenColon) break;
            const QVariant value = parseValue();
            if (!m_isIntact) break;
            map.insert(key, value);
        }
        failed();
        return QVariantMap();
    }

    QVariant parseArray()
    {
        QVariantList list;
        nextToken();
        while (true) {
            const Token token = lookAhead();
            if (token == TokenArrayClose || token == TokenComma) nextToken();
            if (token == TokenArrayClose) return list;
            if (token == TokenComma) continue;
            const QVariant value = parseValue();
            if (!m_isIntact) return QVariantList();
            list.append(value);
        }
    }

    QVariant parseString()
    {
        eatWhitespace();
        ++m_index;
        QString text;
        while (m_index < m_json.size()) {
            const qsizetype start = m_index;
            while (m_index < m_json.size() && m_json[m_index] != '"' && m_json[m_index] != '\\')
                ++m_index;
            // A text without characters stays a null one.
            if (m_index > start) text.append(m_json.sliced(start, m_index - start));
            if (m_index == m_json.size()) break;
            if (m_json[m_index++] == '"') return text;
            if (!parseEscape(&text)) break;
        }
        return failed();
    }

    bool parseEscape(QString* text)
    {
        constexpr QLatin1StringView NAMES("\"\\/bfnrt");
        constexpr QLatin1StringView MEANINGS("\"\\/\b\f\n\r\t");
        constexpr int DIGITS = 4;
        if (m_index == m_json.size()) return false;
        const QChar name = m_json[m_index++];
        if (name == 'u') {
            if (m_json.size() - m_index < DIGITS) return false;
            text->append(QChar(char16_t(m_json.sliced(m_index, DIGITS).toInt(nullptr, 16))));
            m_index += DIGITS;
        } else if (const qsizetype place = NAMES.indexOf(name); place >= 0) {
            text->append(MEANINGS[place]);
        }
        return true;
    }

    QVariant parseNumber()
    {
        eatWhitespace();
        const qsizetype start = m_index;
        while (m_index < m_json.size() &&
               QLatin1StringView("0123456789+-.eE").contains(m_json[m_index]))
            ++m_index;
        return m_json.sliced(start, m_index - start).toString();
    }

    Token lookAhead()
    {
        const qsizetype index = m_index;
        const Token token = nextToken();
        m_index = index;
        return token;
    }

    Token nextToken()
    {
        constexpr QLatin1StringView SIGNS("{}[]:,\"");
        eatWhitespace();
        if (m_index == m_json.size()) return TokenNone;
        const QChar sign = m_json[m_index];
        if (const qsizetype place = SIGNS.indexOf(sign); place >= 0) {
            ++m_index;
            return Token(TokenObjectOpen + place);
        }
        if (sign == '-' || (sign >= '0' && sign <= '9')) {
            ++m_index;
            return TokenNumber;
        }
        for (const auto& word : WORDS) {
            if (!m_json.sliced(m_index).startsWith(word.text)) continue;
            m_index += word.text.size();
            return word.token;
        }
        return TokenNone;
    }

    void eatWhitespace()
    {
        while (m_index < m_json.size() && QLatin1StringView(" \t\n\r").contains(m_json[m_index]))
            ++m_index;
    }

    QStringView m_json;
    qsizetype m_index = 0;
    int m_depth = 0;
    bool m_isIntact = true;
};

} // namespace

QVariant Json::parse(const QString& json)
{
    bool success;
    return parse(json, success);
}

QVariant Json::parse(const QString& json, bool& success)
{
    success = true;
    if (json.isNull()) return {};
    Reader reader(json);
    const QVariant value = reader.parseValue();
    success = reader.isIntact();
    return value;
}
