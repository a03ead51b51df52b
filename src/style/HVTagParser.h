#pragma once

#include <QColor>
#include <QVariant>

class HVStyleConfig;
class XmlStanza;

/// Turns one kind of value element of a style file into its value; an invalid variant when the
/// element makes no sense. The table is there to look up earlier values.
class HVTagParser
{
public:
    virtual ~HVTagParser() = default;
    virtual QVariant parse(const XmlStanza& element, const HVStyleConfig& config) = 0;
};

/// <prefix path="images/"/>: a folder below the resources.
class HVTagPrefixParser : public HVTagParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;
};

/// <size width="10" height="20"/>
class HVTagSizeParser : public HVTagParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;
};

/// <font name="Geneva" size="11" type="biu"/>: pixels; bold, italic, underlined.
class HVTagFontParser : public HVTagParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;
};

/// <color rgb="#333333"/>, <color type="dec" rgba="255, 0, 0, 128"/>
class HVTagColorParser : public HVTagParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;

    QColor parseRgbaDec(const QString& text) const;
    QColor parseRgbDec(const QString& text) const;
};

/// A colour element with style="dash" and width="2".
class HVTagPenParser : public HVTagColorParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;
};

/// Colour elements as stops, each with at="0.5"; defined="key" takes an earlier colour.
class HVTagLinearGradientParser : public HVTagParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;
};

/// <image prefix="images_folder" name="brush.png"/>
class HVTagImageParser : public HVTagParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;
};

/// <connect_line arc_radius="20" topbottom="yes"> with pens named "pen_line" and "pen_arrow".
class HVTagConnectingLineParser : public HVTagParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;
};

/// <bool value="yes"/>
class HVTagBoolParser : public HVTagParser
{
public:
    QVariant parse(const XmlStanza& element, const HVStyleConfig& config) override;
};
