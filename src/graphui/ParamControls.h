#pragma once

#include "hv_utils/hvu_params.h"

#include <QObject>
#include <QPointer>

#include <functional>

class KDSynchronizedFormLayout;
class QLabel;

/// The row of one parameter: a label and the controls that suit its kind. They show the value and
/// write back what the user sets; what else happens then is up to the panel that has the row.
class ParamControls : public QObject
{
    Q_OBJECT

public:
    explicit ParamControls(HVUtils::Parameter* parameter, QObject* parent = nullptr);

    HVUtils::Parameter* parameter() const { return m_parameter; }
    /// The label, then the controls.
    QList<QWidget*> widgets() const;
    /// Replaces the text that the label has from the parameter.
    void setLabel(const QString& text);
    /// Whether a colour can be translucent; it becomes opaque with the next edit otherwise.
    void setShowsAlpha(bool showsAlpha);

    /// Appends the row to a form, whose widget takes the label and the controls.
    void addTo(KDSynchronizedFormLayout* form);

    /// Shows the value again, and whether it can be edited.
    void refresh();
    void setVisible(bool isVisible);
    /// The controls stay as they are from now on: the parameter may go.
    void detach();

    /// Lets the user choose a file, starting where the last one was; empty if none was chosen.
    static QString chooseFile(QWidget* parent, const QString& title, const QString& filter);

signals:
    /// The user sets the value, which is still the old one.
    void changing();
    /// The value was set, unless the parameter refused it.
    void changed();
    /// The user wants to choose a file for the parameter.
    void fileWanted();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    template <class T>
    void addNumbers(HVUtils::NumGroupParameter<T>* group);
    template <class T>
    void addSlider(HVUtils::NumGroupParameter<T>* group, int index, class ValueField* field);
    void addCheckBox(HVUtils::NumGroupParameter<int>* value);
    void addColorField(HVUtils::ColorParameter* color);
    void addComboBox(HVUtils::ListParameter* list);
    void addTextField(HVUtils::StringParameter* text);
    void addControl(QWidget* control, std::function<void()> show = {});
    void change(const std::function<void()>& write);

    struct Control
    {
        QPointer<QWidget> widget;
        std::function<void()> show; ///< the value
    };

    HVUtils::Parameter* m_parameter;
    QPointer<QLabel> m_label;
    QList<Control> m_controls;
    bool m_showsAlpha = false;
};
