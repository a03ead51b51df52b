#pragma once

#include "options/BoolOption.h"

#include <QMenu>

/// What attracts the pointer: guides, grid, the document's boundaries. Panel and menu show the
/// same.
class SnappingOption : public Option
{
    Q_OBJECT

public:
    explicit SnappingOption(const QString& name, QObject* parent = nullptr);

    QMenu* menu() { return &m_menu; }
    bool isSnapToGrid() const { return m_grid->value(); }
    bool isSnapToGuides() const { return m_guides->value(); }
    bool isSnapToBoundaries() const { return m_boundaries->value(); }

public slots:
    void setSnapToGrid(bool on) { m_grid->setValue(on); }
    void setSnapToGuides(bool on) { m_guides->setValue(on); }
    void setSnapToBoundaries(bool on) { m_boundaries->setValue(on); }

signals:
    void snapToGrid(bool on);
    void snapToGuides(bool on);
    void snapToBoundaries(bool on);

private:
    void addAction(BoolOption* option);

    BoolOption* m_guides;
    BoolOption* m_grid;
    BoolOption* m_boundaries;
    QMenu m_menu;
};
