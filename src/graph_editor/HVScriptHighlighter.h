#pragma once

#include <QFont>
#include <QRegularExpression>
#include <QSyntaxHighlighter>

/// Colours the words of a script. The colours and the font can be kept in the settings.
class HVScriptHighlighter : public QSyntaxHighlighter
{
public:
    /// Takes its looks from the settings if they are there.
    explicit HVScriptHighlighter(QTextDocument* document);
    /// Takes over the looks of another one. What is coloured already stays until it changes.
    HVScriptHighlighter& operator=(const HVScriptHighlighter& other);

    /// Back to the looks that it comes with.
    void reset();
    /// To be called after a change of the formats.
    void buildSyntaxList();
    void saveToSettings() const;
    void loadFromSettings();

    /// Copies colours, weight and slant, and nothing else.
    static void copyTextCharFormat(QTextCharFormat& target, const QTextCharFormat& source);

    // Text and font are those of the editor around the coloured words.
    QTextCharFormat textFormat;
    QTextCharFormat selectionFormat;
    QTextCharFormat keywordFormat;
    QTextCharFormat quotationFormat;
    QTextCharFormat classFormat;
    QTextCharFormat commentFormat;
    QTextCharFormat functionFormat;
    QFont font;

protected:
    void highlightBlock(const QString& text) override;

private:
    struct HighlightingRule
    {
        QRegularExpression pattern;
        QTextCharFormat format;
    };

    QList<HighlightingRule> m_rules; ///< later ones colour over earlier ones
};
