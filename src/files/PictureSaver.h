#pragma once

#include "files/GflAdapter.h"

class QFileDialog;
class QHBoxLayout;

/// Asks where a picture goes, by which name and as which type of file, and writes it there.
class PictureSaver : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// The resolution that is stored in the file.
    void setDpi(int dpi) { m_dpi = dpi; }
    /// Whether a typed suffix leaves a drawing a drawing: a picture would lose its layers.
    void setKeepsDrawing(bool keeps) { m_keepsDrawing = keeps; }
    /// A slider and a number for the quality of the file.
    QHBoxLayout* createQualityRow();
    /// Whether the file dialog has such a row; it does unless the user has been asked before.
    void setAsksQuality(bool asks) { m_asksQuality = asks; }
    /// The name of the file, with its suffix. A picture is written by then; a drawing, which
    /// `projectFilter` offers unless it is empty, is left to the caller. Empty when nothing was
    /// chosen or written. `name`, which the user may change, is a path where there is a file
    /// already.
    QString saveImage(const QImage& image, const QString& projectFilter, const QString& name);

private:
    struct Filter
    {
        QString text;
        /// Empty for the program's own drawings.
        QString format;
        QStringList suffixes;
    };

    QList<Filter> filters(const QString& projectFilter) const;
    static int typeOf(const QList<Filter>& choices, const QString& fileName);
    QString askForName(const QString& title, const QString& start, const QList<Filter>& choices,
                       int* chosen);
    QWidgetList addQuality(QFileDialog* dialog);
    QString withoutSuffix(const QList<Filter>& choices, const QString& fileName) const;
    Filter chosenFilter(const QList<Filter>& choices, int chosen, const QString& fileName) const;
    static void tellOfDrawing(const QString& fileName);
    bool write(const QImage& image, const QString& fileName, const QString& format);

    GflAdapter m_adapter;
    int m_dpi = 0;
    /// 0 to 100, for formats that lose something.
    int m_quality = GflAdapter::DEFAULT_QUALITY;
    bool m_asksQuality = true;
    bool m_keepsDrawing = true;
};
