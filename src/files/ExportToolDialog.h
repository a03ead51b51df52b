#pragma once

#include "documents/LayerAdapter.h"
#include "files/PictureSaver.h"

#include <QDialog>

class QLabel;
class QListView;

/// Chooses the layers that go into an image file, with a small picture of them.
class ExportToolDialog : public QDialog
{
    Q_OBJECT

public:
    explicit ExportToolDialog(const QList<LayerAdapter>& layers, QWidget* parent = nullptr);

    /// The resolution that is stored in the file.
    void setDpi(int dpi) { m_saver.setDpi(dpi); }
    /// What the file is called unless the user says otherwise.
    void setName(const QString& name) { m_name = name; }

public slots:
    /// Asks for the file and writes it.
    void accept() override;

private:
    QWidget* createPreviewColumn();
    QWidget* createLayerColumn();
    void selectVisibleLayers();
    void updatePreview();
    QList<int> selectedRows() const;
    /// The selected layers as the canvas shows them, also hidden ones, within `size`.
    QImage composite(const QSize& size) const;

    QList<LayerAdapter> m_layers;
    PictureSaver m_saver;
    QString m_name;
    QLabel* m_preview;
    QListView* m_list;
};
