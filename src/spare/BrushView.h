#pragma once

#include <QImage>
#include <QWidget>

class QLabel;

/// One texture in a list: its picture and its name. A click on it chooses it. The program's tools
/// offer textures by TexturesOption.
class BrushView : public QWidget
{
    Q_OBJECT

public:
    /// A shape mask is painted in a colour of the user's choice, an image as it is.
    enum Type { ShapeMask, Image };

    BrushView(const QString& fileName, Type type, QWidget* parent = nullptr);
    BrushView(const QImage& image, const QString& name, const QString& uuid,
              QWidget* parent = nullptr);

    QBrush brush() const { return QBrush(m_image); }
    Type type() const { return m_type; }
    QString uuid() const { return m_uuid; }
    QString name() const { return m_name; }
    bool isActivate() const { return m_active; }
    void setActivate(bool active);

signals:
    void brushActivate(QBrush brush);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    void createUi(const QPixmap& picture, const QString& text);

    QImage m_image;
    Type m_type;
    QString m_uuid;
    QString m_name;
    bool m_active = false;
};
