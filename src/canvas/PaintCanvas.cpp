#include "canvas/PaintCanvas.h"

#include <QScopedValueRollback>

PaintCanvas::PaintCanvas(QWidget* parent)
    : QWidget(parent)
{
    m_layout.setContentsMargins(0, 0, 0, 0);
    m_layout.setSpacing(0);
    m_layout.addWidget(&m_tabBar);
    m_layout.addWidget(&m_scrollCanvas, 1);
    setLayout(&m_layout);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    connect(&m_tabBar, &QTabBar::currentChanged, this, &PaintCanvas::onChooseDocument);
    connect(&m_tabBar, &QTabBar::tabCloseRequested, this, &PaintCanvas::onCloseDocument);
    connect(this, &PaintCanvas::documentChanged, &m_scrollCanvas, &ScrollCanvas::documentChanged);
}

int PaintCanvas::indexOf(int id) const
{
    for (int i = 0; i < m_tabBar.count(); ++i)
        if (m_tabBar.tabData(i).toInt() == id) return i;
    return -1;
}

void PaintCanvas::addDocument(int id, QString title)
{
    {
        // The very first tab becomes current while it has no id yet.
        const QScopedValueRollback adding(m_addingTab, true);
        const int index = m_tabBar.addTab(QString());
        m_tabBar.setName(index, title);
        m_tabBar.setTabData(index, id);
        m_tabBar.setCurrentIndex(index);
    }
    m_tabBar.setTabsClosable(true);
    // The first tab takes room from the picture, which will be fitted next.
    m_layout.activate();
    emit documentChanged();
}

void PaintCanvas::removeDocument(int id)
{
    const int index = indexOf(id);
    if (index < 0) return;
    {
        // The current tab may only get another number: nothing is chosen then.
        const QScopedValueRollback renumbering(m_addingTab, index != m_tabBar.currentIndex());
        m_tabBar.removeTab(index);
    }
    if (m_tabBar.count() == 0) emit chooseDocument(-1);
}

void PaintCanvas::updateDocumectName(int index, QString name)
{
    for (int i = 0; i < m_tabBar.count(); ++i)
        if (m_tabBar.tabData(i).toInt() == index) m_tabBar.setName(i, name);
}

void PaintCanvas::selectDocument(int id)
{
    const QScopedValueRollback adding(m_addingTab, true);
    const int index = indexOf(id);
    if (index >= 0) m_tabBar.setCurrentIndex(index);
}

void PaintCanvas::onChooseDocument(int index)
{
    if (!m_addingTab && m_tabBar.count() >= 2)
        emit chooseDocument(index < 0 ? -1 : m_tabBar.tabData(index).toInt());
    emit documentChanged();
}

void PaintCanvas::onCloseDocument(int index)
{
    emit closeDocument(m_tabBar.tabData(index).toInt());
}
