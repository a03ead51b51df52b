#pragma once

#include "UserInput.h"
#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "canvas/PaintCanvas.h"
#include "documents/TEDocument.h"
#include "layers/LayerMgr.h"
#include "tools/view/Scale.h"
#include "tools/view/ToolGlobalSettings.h"

#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QDockWidget>
#include <QPushButton>
#include <QSpinBox>
#include <QTableWidget>
#include <QTimer>
#include <QToolButton>
#include <QVector3D>

/// The program's window with somebody who works in it.
class Studio
{
public:
    Studio()
    {
        m_window.skipWelcomeScreen();
        m_window.show();
    }
    ~Studio() { closeDocuments(); }

    PaintTool* host() { return m_window.paintTool(); }

    void open(const QImage& picture, const QString& name, const QSize& windowSize)
    {
        closeDocuments();
        m_window.resize(windowSize);
        QApplication::processEvents();
        host()->createNewDocument(picture);
        host()->layerManager()->currentDocument()->setName(name);
        emit host()->layerManager()->documentNameChanged(host()->currentDocumentId(), name);
        host()->tool<Scale>()->setScale(100);
        setColours(QColor(0x2f6ea5), Qt::white);
    }
    void setColours(const QColor& foreground, const QColor& background)
    {
        auto* colours = host()->tool<ToolGlobalSettings>();
        colours->setColorPen(foreground);
        colours->setColorBrush(background);
    }
    Tool* activate(const QString& name)
    {
        for (Tool* tool : host()->toolPlainList()) {
            if (tool->toolName() != name) continue;
            tool->activate();
            QApplication::processEvents();
            return tool;
        }
        qFatal("There is no tool \"%s\"", qPrintable(name));
    }
    void trigger(const QString& text)
    {
        for (QAction* action : m_window.findChildren<QAction*>(Qt::FindDirectChildrenOnly))
            if (action->text() == text) return action->trigger();
        qFatal("There is no action \"%s\"", qPrintable(text));
    }
    static void setNumber(Tool* tool, const QString& option, int value)
    {
        ::option<QSpinBox>(tool->toolSettings(), option)->setValue(value);
    }
    /// By its place in the grid of that name.
    static void choosePicture(Tool* tool, const QString& grid, int index)
    {
        auto* table = option<QTableWidget>(tool->toolSettings(), grid);
        table->setCurrentCell(index / table->columnCount(), index % table->columnCount());
    }
    static void tick(Tool* tool, const QString& option, bool on)
    {
        ::option<QCheckBox>(tool->toolSettings(), option)->setChecked(on);
    }
    static void push(Tool* tool, const QString& button)
    {
        option<QPushButton>(tool->toolSettings(), button)->click();
    }
    static void choose(Tool* tool, const QString& entry)
    {
        for (QComboBox* box : tool->toolSettings()->findChildren<QComboBox*>())
            if (const int index = box->findText(entry); index >= 0) box->setCurrentIndex(index);
    }

    /// Without the release when the tool shows something only until then.
    void drag(const QList<QPointF>& way, bool release = true)
    {
        m_mouse.press(pad(), way.first());
        for (const QPointF& pos : way.mid(1)) m_mouse.move(pad(), pos);
        if (release) m_mouse.release(pad(), way.last());
        QApplication::processEvents();
    }
    /// With a pen on a tablet: x, y and how hard it presses, 0 to 1.
    void stroke(const QList<QVector3D>& way)
    {
        const auto touch = [this](QEvent::Type type, const QVector3D& at) {
            sendPen(type, pad(), at.toPointF(), at.z());
        };
        touch(QEvent::TabletPress, way.first());
        for (const QVector3D& at : way.mid(1)) touch(QEvent::TabletMove, at);
        touch(QEvent::TabletRelease, way.last());
        QApplication::processEvents();
    }
    void type(const QString& text)
    {
        typeText(pad(), text);
        QApplication::processEvents();
    }
    void controlClick(const QPointF& pos) { m_mouse.drag(pad(), {pos}, Qt::ControlModifier); }

    /// The settings bar with the canvas below it.
    QPixmap canvas() { return grab(m_window.centralWidget()); }
    /// What is painted, without anything around it.
    QPixmap picture() { return grab(pad()); }
    QPixmap window() { return grab(&m_window); }
    QPixmap settings()
    {
        auto* button = m_window.findChild<QToolButton*>("toolSettings");
        button->click();
        QApplication::processEvents();
        QWidget* popup = QApplication::activePopupWidget();
        if (!popup) qFatal("The tool has no settings");
        const QPixmap picture = grab(popup);
        popup->close();
        return picture;
    }
    QPixmap page(const QString& title)
    {
        for (auto* dock : m_window.findChildren<QDockWidget*>())
            if (dock->windowTitle() == title) return grab(dock);
        qFatal("There is no page \"%s\"", qPrintable(title));
    }

private:
    /// What the picture is painted on.
    QWidget* pad() { return host()->viewport()->canvas(); }
    /// Small previews follow their pictures after a moment.
    static QPixmap grab(QWidget* widget)
    {
        QEventLoop loop;
        QTimer::singleShot(500, &loop, &QEventLoop::quit);
        loop.exec();
        return widget->grab();
    }
    void closeDocuments()
    {
        host()->finishEdits();
        for (TEDocument* document : host()->layerManager()->documents()) {
            document->setChanged(false);
            m_window.closeDocument(document->id());
        }
    }

    MainWindow m_window;
    Mouse m_mouse;
};
