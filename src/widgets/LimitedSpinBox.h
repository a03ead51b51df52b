#pragma once

#include <QCoreApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QSpinBox>
#include <QTimer>
#include <QToolTip>

/// A spin box that takes every number as it is typed, with a point or a comma before its decimals.
/// One beyond the limits becomes the limit when the field is left or Return is pressed, and a tip
/// says why.
template <class SpinBox>
class LimitedSpinBox : public SpinBox
{
public:
    using SpinBox::SpinBox;

    /// Takes what is typed. False when it had to be corrected: the user should see that first.
    bool takeTyped()
    {
        const bool isWithin = isWithinLimits(typedNumber(this->lineEdit()->text()));
        this->interpretText();
        if (!isWithin) this->selectAll();
        return isWithin;
    }

    QValidator::State validate(QString& text, int& pos) const override
    {
        // The other one would part thousands, and "8,5" be 85.
        if constexpr (std::is_base_of_v<QDoubleSpinBox, SpinBox>) {
            const QString point = this->locale().decimalPoint();
            if (this->decimals() > 0) text.replace(point == "." ? "," : ".", point);
        }
        const QValidator::State state = SpinBox::validate(text, pos);
        const bool isNumber = state == QValidator::Invalid && !isWithinLimits(typedNumber(text));
        return isNumber ? QValidator::Intermediate : state;
    }

    void fixup(QString& text) const override
    {
        const std::optional<double> number = typedNumber(text);
        if (isWithinLimits(number)) {
            SpinBox::fixup(text);
            return;
        }
        const bool isLarge = *number > this->maximum();
        const QString limit = this->textFromValue(isLarge ? this->maximum() : this->minimum());
        text = this->prefix() + limit + this->suffix();
        tell((isLarge ? QCoreApplication::translate("LimitedSpinBox", "The largest number is %1")
                      : QCoreApplication::translate("LimitedSpinBox", "The smallest number is %1"))
                 .arg(limit));
    }

    void stepBy(int steps) override
    {
        SpinBox::stepBy(steps);
        // It would look as if the next keys were for the number.
        if (!this->hasFocus()) this->lineEdit()->deselect();
    }

    /// A double click takes the number alone: on "100%" the next digits would go before the sign.
    bool eventFilter(QObject* line, QEvent* event) override
    {
        if (event->type() != QEvent::MouseButtonDblClick) return SpinBox::eventFilter(line, event);
        // Told of it, the line takes all with a third click, too, instead of placing the caret.
        line->event(event);
        this->selectAll();
        return true;
    }

protected:
    bool event(QEvent* event) override
    {
        if (event->type() == QEvent::Polish) this->lineEdit()->installEventFilter(this);
        // No number has a blank: the window may have a use for the key.
        const bool isBlank = event->type() == QEvent::ShortcutOverride &&
                             static_cast<QKeyEvent*>(event)->key() == Qt::Key_Space;
        if (!isBlank) return SpinBox::event(event);
        event->ignore();
        return false;
    }

    void keyPressEvent(QKeyEvent* event) override
    {
        const bool isEnd = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
        // A dialog would close with a number that nobody has typed.
        if (isEnd && !takeTyped()) return event->accept();
        SpinBox::keyPressEvent(event);
    }

private:
    std::optional<double> typedNumber(QString text) const
    {
        if (text.startsWith(this->prefix())) text.remove(0, this->prefix().size());
        if (text.endsWith(this->suffix())) text.chop(this->suffix().size());
        bool isNumber = false;
        const double number = this->locale().toDouble(text.trimmed(), &isNumber);
        return isNumber ? std::optional(number) : std::nullopt;
    }
    bool isWithinLimits(const std::optional<double>& number) const
    {
        return !number || (*number >= this->minimum() && *number <= this->maximum());
    }
    /// Once the focus has moved on, which would hide the tip.
    void tell(const QString& text) const
    {
        auto* box = const_cast<LimitedSpinBox*>(this);
        if (!this->isVisible()) return;
        QTimer::singleShot(0, box, [box, text] {
            QToolTip::showText(box->mapToGlobal(QPoint(0, box->height())), text, box);
        });
    }
};
