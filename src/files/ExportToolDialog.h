#pragma once

#include "documents/LayerAdapter.h"
#include "files/GflAdapter.h"

#include <QDialog>

class QHBoxLayout;
class QLabel;
class QListView;

/// Chooses the layers that go into an image file, with a small picture of them, and asks where it
/// goes. Save As uses its file dialog alone.
class ExportToolDialog : public QDialog
{
    Q_OBJECT

public:
    explicit ExportToolDialog(const QList<LayerAdapter>& layers, QWidget* parent = nullptr);

    /// The resolution that is stored in the file.
    void setDpi(int dpi) { m_dpi = dpi; }
    /// What the file is called unless the user says otherwise.
    void setName(const QString& name) { m_name = name; }
    /// Whether a typed suffix leaves a drawing a drawing: a picture would lose its layers.
    void setKeepsDrawing(bool keeps) { m_keepsDrawing = keeps; }
    /// See ExportTool::saveImage().
    QString saveImage(const QImage& image, const QString& projectFilter, const QString& name);

public slots:
    void accept() override;

private:
    struct Filter
    {
        QString text;
        /// Empty for the program's own drawings.
        QString format;
        QStringList suffixes;
    };

    static QString withoutSuffix(const QList<Filter>& choices, const QString& fileName);
    Filter chosenFilter(const QList<Filter>& choices, int chosen, const QString& fileName) const;
    QWidget* createPreviewColumn();
    QWidget* createLayerColumn();
    QHBoxLayout* createQualityRow();
    void selectVisibleLayers();
    void updatePreview();
    QList<int> selectedRows() const;
    /// The selected layers as the canvas shows them, also hidden ones, within `size`.
    QImage composite(const QSize& size) const;
    QList<Filter> filters(const QString& projectFilter) const;
    QString askForName(const QString& title, const QString& start, const QList<Filter>& choices,
                       int* chosen);
    static void tellOfDrawing(const QString& fileName);
    static bool mayReplace(const QString& fileName);
    bool write(const QImage& image, const QString& fileName, const QString& format);

    QList<LayerAdapter> m_layers;
    GflAdapter m_adapter;
    int m_dpi = 0;
    QString m_name;
    /// 0 to 100, for formats that lose something.
    int m_quality = GflAdapter::DEFAULT_QUALITY;
    bool m_keepsDrawing = true;
    QLabel* m_preview;
    QListView* m_list;
};
