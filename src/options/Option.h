#pragma once

#include "options/ToolWidget.h"

#include <QList>
#include <QMargins>
#include <QObject>
#include <QPointer>
#include <QString>

class BoolOption;
class QDataStream;
class QFormLayout;
class QHBoxLayout;

/// One setting of a tool, or a group of them: it owns the widget that shows it and writes its value
/// to a stream. A group keeps the leaves of whatever is added to it, shows their widgets in one
/// panel and streams them one after the other.
class Option : public QObject
{
    Q_OBJECT

public:
    /// Form: a row for each widget, its label in front; Horizontal: all in one row.
    enum Layout { Form = 0, Horizontal = 1 };

    explicit Option(QObject* parent = nullptr);
    Option(const QString& name, QObject* parent);
    Option(Layout layout, const QString& name, QObject* parent);
    ~Option() override;

    QString name() const { return m_name; }
    void setName(const QString& name) { m_name = name; }

    /// The control; for a group its panel, which exists once it holds something.
    virtual QWidget* widget() const;
    virtual void serialize(QDataStream* stream) const;
    virtual void deserialize(QDataStream* stream);

    /// The leaves added so far; an option without any is its own leaf.
    QList<Option*> suboptions() const;
    /// Adds the leaves that `option` has now. With an enabler they follow its check box.
    void addSuboption(Option* option, BoolOption* enabler = nullptr, bool enableWhenChecked = true);
    void addWidget(QWidget* widget, const QString& label = QString());
    void setSuboptionVisible(Option* option, bool visible);
    /// For the panel that exists: add something first.
    void setLayoutMargins(const QMargins& margins);
    void setWidgetViewMode(ToolWidget::ViewMode mode);

public slots:
    virtual void setEnabled(bool enabled);
    virtual void setDisabled(bool disabled);

protected:
    /// For options that draw their own title: a form then adds them without a label.
    void setOwnLabel(bool own) { m_hasOwnLabel = own; }

private:
    QList<Option*> leaves() const;
    void createPanel();
    QWidget* labelOf(QWidget* widget) const;

    QString m_name;
    QList<QPointer<Option>> m_suboptions;
    QPointer<ToolWidget> m_panel;
    QPointer<QFormLayout> m_formLayout;
    QPointer<QHBoxLayout> m_rowLayout;
    bool m_hasOwnLabel = false;
    Layout m_layout = Form;
    ToolWidget::ViewMode m_viewMode = ToolWidget::Transparent;
};
