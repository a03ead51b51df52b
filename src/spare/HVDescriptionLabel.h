#pragma once

#include <QWidget>

class HVNodeDescriptionEdit;
class QLabel;

namespace HVUtils {
struct HelpItem;
}

/// A help text under the heading "Description", with a picture at its left.
/// Diagrams show the text alone, in HVNodeDescription.
class HVDescriptionLabel : public QWidget
{
    Q_OBJECT

public:
    explicit HVDescriptionLabel(QWidget* parent = nullptr);

    /// Null changes nothing.
    void displayHelpItem(const HVUtils::HelpItem* item);
    void setImage(const QImage* image);
    /// The picture stays.
    void clear();

private:
    QLabel* m_picture;
    HVNodeDescriptionEdit* m_text;
};
