#pragma once

#include "tools/paint/PopupPanel.h"

#include <QImage>
#include <QMap>

class QLabel;
class QLineEdit;
class QListWidget;
class QListWidgetItem;

/// The saved brush presets with their pictures, to choose and to delete.
class BrushTemplatesWidget : public PopupPanel
{
    Q_OBJECT

public:
    explicit BrushTemplatesWidget(QWidget* parent);

    void setVisible(bool visible) override;

signals:
    void selectedTemplate(QString name);
    void saveCurrentBrush(QString name);

private:
    void createControls();
    /// Other brushes may have saved and deleted presets since the last time.
    void refill();
    void notify(const QListWidgetItem* item);
    void saveBrush();
    /// The preset whose name has been typed, or null.
    QListWidgetItem* namedItem() const;
    void loadOrSaveBrush();
    void updatePreview(const QListWidgetItem* item);
    void deleteItem();
    void deleteAllItems();

    QLineEdit* m_name;
    QListWidget* m_list;
    QLabel* m_preview;
    QMap<QString, QImage> m_previews;
};
