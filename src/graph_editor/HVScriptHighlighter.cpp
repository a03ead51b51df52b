#include "graph_editor/HVScriptHighlighter.h"

#include <QSettings>

namespace {

/// A format with its key in the settings and its colours at first.
struct Format
{
    const char* key;
    QTextCharFormat HVScriptHighlighter::*format;
    const char* foreground;
    const char* background;
};

constexpr Format FORMATS[] = {
    {"textFormat", &HVScriptHighlighter::textFormat, "#8fa7b8", "#131313"},
    {"selectionFormat", &HVScriptHighlighter::selectionFormat, "#7a8386", "#464649"},
    {"keywordFormat", &HVScriptHighlighter::keywordFormat, "#c89c1a", "transparent"},
    {"quotationFormat", &HVScriptHighlighter::quotationFormat, "#885397", nullptr},
    {"classFormat", &HVScriptHighlighter::classFormat, "#1eb44e", nullptr},
    {"commentFormat", &HVScriptHighlighter::commentFormat, "#917a4d", nullptr},
    {"functionFormat", &HVScriptHighlighter::functionFormat, "#8fa7b8", "#131313"},
};

constexpr const char* FONT_KEY = "HVScriptHighlighter::font";

QString keyOf(const Format& format)
{
    return QString("HVScriptHighlighter::") + format.key;
}

} // namespace

HVScriptHighlighter::HVScriptHighlighter(QTextDocument* document)
    : QSyntaxHighlighter(document)
{
    reset();
    loadFromSettings();
}

HVScriptHighlighter& HVScriptHighlighter::operator=(const HVScriptHighlighter& other)
{
    if (this == &other) return *this;
    font = other.font;
    for (const Format& format : FORMATS) this->*format.format = other.*format.format;
    buildSyntaxList();
    return *this;
}

void HVScriptHighlighter::reset()
{
    font = QFont("Monaco", 11);
    font.setStyleHint(QFont::Monospace); // where there is no such font
    for (const Format& format : FORMATS) {
        QTextCharFormat fresh;
        fresh.setForeground(QColor(format.foreground));
        if (format.background) fresh.setBackground(QColor(format.background));
        fresh.setFontWeight(QFont::Normal);
        fresh.setFontItalic(false);
        this->*format.format = fresh;
    }
    buildSyntaxList();
}

void HVScriptHighlighter::buildSyntaxList()
{
    m_rules = {
        {QRegularExpression("\".*\""), quotationFormat},
        {QRegularExpression("\\b[A-Za-z0-9_]+(?=\\()"), functionFormat},
        {QRegularExpression("\\bNX[A-Za-z0-9]+\\b"), classFormat}, // names with the class prefix
        {QRegularExpression("//[^\n]*"), commentFormat},
        {QRegularExpression("class [^\n]*"), functionFormat},
        {QRegularExpression(
             "\\b(?:char|class|const|double|enum|explicit|friend|inline|int|long|bool|"
             "operator|private|protected|public|short|signals|signed|slots|static|"
             "struct|return|typedef|typename|unsigned|virtual|void|volatile|Noun|"
             "BBox|float|true|false)\\b"),
         keywordFormat},
    };
    // The ground of the text is there anyway, and may be lighter in the line of the cursor.
    for (HighlightingRule& rule : m_rules)
        if (rule.format.background() == textFormat.background()) rule.format.clearBackground();
}

void HVScriptHighlighter::highlightBlock(const QString& text)
{
    for (const HighlightingRule& rule : std::as_const(m_rules)) {
        QRegularExpressionMatchIterator matches = rule.pattern.globalMatch(text);
        while (matches.hasNext()) {
            const QRegularExpressionMatch match = matches.next();
            setFormat(int(match.capturedStart()), int(match.capturedLength()), rule.format);
        }
    }

    enum State { Outside = 0, InsideComment = 1 };
    setCurrentBlockState(Outside);
    qsizetype start = previousBlockState() == InsideComment ? 0 : text.indexOf("/*");
    while (start >= 0) {
        const qsizetype last = text.indexOf("*/", start);
        const qsizetype end = last < 0 ? text.size() : last + 2;
        if (last < 0) setCurrentBlockState(InsideComment);
        setFormat(int(start), int(end - start), commentFormat);
        start = text.indexOf("/*", end);
    }
}

void HVScriptHighlighter::copyTextCharFormat(QTextCharFormat& target, const QTextCharFormat& source)
{
    target.setForeground(source.foreground());
    target.setBackground(source.background());
    target.setFontWeight(source.hasProperty(QTextFormat::FontWeight) ? source.fontWeight()
                                                                     : int(QFont::Normal));
    target.setFontItalic(source.fontItalic());
}

void HVScriptHighlighter::saveToSettings() const
{
    QSettings settings;
    settings.setValue(FONT_KEY, font);
    for (const Format& format : FORMATS)
        settings.setValue(keyOf(format), QVariant::fromValue<QTextFormat>(this->*format.format));
}

void HVScriptHighlighter::loadFromSettings()
{
    const QSettings settings;
    if (!settings.contains(FONT_KEY)) return;
    font = settings.value(FONT_KEY).value<QFont>();
    for (const Format& format : FORMATS) {
        const auto stored = settings.value(keyOf(format)).value<QTextFormat>();
        copyTextCharFormat(this->*format.format, stored.toCharFormat());
    }
    buildSyntaxList();
}
