#pragma once

#include "UserInput.h"
#include "widgets/WaitPanel.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QDoubleSpinBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QRandomGenerator>
#include <QScrollBar>
#include <QTimer>

/// Uses whatever dialog, menu or message opens, in any way that a user might: it tries some
/// controls, then accepts or cancels. Files come from one folder and go there.
class AnyAnswers : public QObject
{
public:
    explicit AnyAnswers(const QString& folder)
        : m_folder(folder)
    {
        answer();
    }
    void seed(quint32 seed) { m_random.seed(seed); }
    /// Whether to stop what takes long and can be stopped.
    void stopWork(bool stop) { m_stopsWork = stop; }
    /// The texts of messages since the last call.
    QStringList takeTexts() { return std::exchange(m_texts, {}); }

    /// Tries any control of a panel.
    void play(QWidget* panel)
    {
        QList<QWidget*> controls;
        for (QWidget* each : panel->findChildren<QWidget*>())
            if (isControl(each) && each->isEnabled() && each->isVisibleTo(panel)) controls += each;
        if (!controls.isEmpty()) use(controls.at(number(controls.size())));
    }

private:
    static constexpr const char* TURNS = "turnsLeft";

    int number(qsizetype end)
    {
        return int(m_random.bounded(quint32(std::max<qsizetype>(1, end))));
    }

    static bool isControl(const QWidget* widget)
    {
        const auto lies = [widget]<class T>(T*) {
            for (const QWidget* each = widget->parentWidget(); each; each = each->parentWidget())
                if (qobject_cast<const T*>(each)) return true;
            return false;
        };
        constexpr QDialogButtonBox* ENDS = nullptr;
        constexpr QAbstractSpinBox* FIELD = nullptr;
        constexpr QComboBox* CHOICE = nullptr;
        if (lies(ENDS) || lies(FIELD) || lies(CHOICE)) return false;
        if (qobject_cast<const QScrollBar*>(widget)) return false;
        const bool isOwn = qstrncmp(widget->metaObject()->className(), "Q", 1) != 0;
        return isOwn || qobject_cast<const QAbstractSpinBox*>(widget) ||
               qobject_cast<const QAbstractSlider*>(widget) ||
               qobject_cast<const QComboBox*>(widget) ||
               qobject_cast<const QAbstractButton*>(widget) ||
               qobject_cast<const QLineEdit*>(widget) ||
               qobject_cast<const QAbstractItemView*>(widget);
    }

    /// Small ranges whole; of large ones, such as those of sizes, what lies near.
    double valueFor(double value, double least, double most)
    {
        const double part = number(101) / 100.0;
        if (most - least > 2000) return qBound(least, value * (0.6 + 0.8 * part), most);
        return least + (most - least) * part;
    }

    void use(QWidget* control)
    {
        if (auto* spin = qobject_cast<QSpinBox*>(control)) {
            spin->setValue(int(valueFor(spin->value(), spin->minimum(), spin->maximum())));
        } else if (auto* real = qobject_cast<QDoubleSpinBox*>(control)) {
            real->setValue(valueFor(real->value(), real->minimum(), real->maximum()));
        } else if (auto* slider = qobject_cast<QAbstractSlider*>(control)) {
            slider->setValue(int(valueFor(slider->value(), slider->minimum(), slider->maximum())));
        } else if (auto* choice = qobject_cast<QComboBox*>(control)) {
            choice->setCurrentIndex(number(choice->count()));
            emit choice->activated(choice->currentIndex());
        } else if (auto* line = qobject_cast<QLineEdit*>(control)) {
            if (!line->isReadOnly()) line->setText(QString::number(number(300)));
        } else if (auto* view = qobject_cast<QAbstractItemView*>(control)) {
            if (view->model())
                view->setCurrentIndex(view->model()->index(number(view->model()->rowCount()), 0));
        } else if (auto* button = qobject_cast<QAbstractButton*>(control)) {
            button->click();
        } else {
            drag(control);
        }
    }

    /// What only this program has is made for the mouse.
    void drag(QWidget* widget)
    {
        const QPointer<QWidget> target = widget;
        const auto anywhere = [&] {
            return QPointF(number(target->width()), number(target->height()));
        };
        m_pressed = target;
        Mouse mouse;
        mouse.press(target, anywhere());
        for (int moves = number(4); moves > 0 && target; --moves) mouse.move(target, anywhere());
        if (target) mouse.release(target, anywhere());
        m_pressed = nullptr;
    }

    void answer()
    {
        // Before all else: what follows may open the next dialog and wait for it.
        QTimer::singleShot(1, this, &AnyAnswers::answer);
        if (QWidget* popup = QApplication::activePopupWidget()) {
            for (int i = number(5); qobject_cast<QMenu*>(popup) && i > 0; --i)
                pressKey(popup, Qt::Key_Down);
            const QPointer<QWidget> open = popup;
            if (qobject_cast<QMenu*>(popup)) pressKey(popup, Qt::Key_Return);
            if (open) open->close();
            return;
        }
        QWidget* window = QApplication::activeModalWidget();
        // Whether work takes long enough for one depends on the machine.
        const WaitPanel* panel = WaitPanel::current();
        if (panel && (!window || window == panel->window())) {
            auto* stop = panel->findChild<QPushButton*>();
            if (m_stopsWork && stop) stop->click();
            return;
        }
        if (!window) {
            // Something is being dragged, and nobody else would let it go.
            if (m_pressed) pressKey(m_pressed->window(), Qt::Key_Escape);
            return;
        }
        const QVariant known = window->property(TURNS);
        const int turns = known.isValid() ? known.toInt() : number(4);
        window->setProperty(TURNS, turns - 1);
        const bool isPlain =
            qobject_cast<QMessageBox*>(window) || qobject_cast<QFileDialog*>(window);
        // Some go on working once they are accepted, and some ask back.
        constexpr int PATIENCE = 100;
        if (turns > 0 && !isPlain) {
            play(window);
        } else if (turns < -10 * PATIENCE) {
            window->close();
        } else if (turns % PATIENCE == 0 || known.isNull()) {
            finish(window);
        }
    }

    void finish(QWidget* window)
    {
        auto* dialog = qobject_cast<QDialog*>(window);
        if (!dialog) {
            window->close();
        } else if (auto* files = qobject_cast<QFileDialog*>(dialog)) {
            chooseFile(files);
        } else if (auto* box = qobject_cast<QMessageBox*>(dialog)) {
            m_texts += box->text();
            box->buttons().at(number(box->buttons().size()))->click();
        } else if (number(5) == 0) {
            dialog->reject();
        } else if (QPushButton* button = acceptButton(dialog)) {
            button->click();
        } else {
            dialog->accept();
        }
    }

    static QPushButton* acceptButton(const QDialog* dialog)
    {
        if (const auto* box = dialog->findChild<QDialogButtonBox*>())
            for (QAbstractButton* button : box->buttons())
                if (box->buttonRole(button) == QDialogButtonBox::AcceptRole)
                    return qobject_cast<QPushButton*>(button);
        for (QPushButton* button : dialog->findChildren<QPushButton*>())
            if (button->isDefault() && button->isEnabled()) return button;
        return nullptr;
    }

    void chooseFile(QFileDialog* dialog)
    {
        QString name;
        if (dialog->acceptMode() == QFileDialog::AcceptSave) {
            dialog->selectNameFilter(dialog->nameFilters().value(number(4)));
            name = m_folder + QString("/saved%1").arg(number(3));
        } else {
            const QStringList files = QDir(m_folder).entryList(QDir::Files, QDir::Name);
            name = m_folder + '/' + files.value(number(files.size()));
        }
        if (auto* line = dialog->findChild<QLineEdit*>("fileNameEdit")) line->setText(name);
        static_cast<QDialog*>(dialog)->accept();
    }

    QString m_folder;
    QStringList m_texts;
    QRandomGenerator m_random;
    QPointer<QWidget> m_pressed;
    bool m_stopsWork = false;
};
