#include "filters/Int32GFLFilters.h"

#include "adjustments/FilterRun.h"
#include "files/GflAdapter.h"
#include "options/IntOption.h"
#include "options/SliderEx.h"
#include "widgets/DialogOwner.h"

#include <QAbstractSpinBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace {

struct FilterEntry
{
    const char* name;
    const char* description;
    QImage (*filter)(const QImage&, int strength);
    int maximum;
    int strength;
};

constexpr FilterEntry FILTERS[] = {
    {QT_TRANSLATE_NOOP("Int32GFLFilters", "Average"),
     QT_TRANSLATE_NOOP("Int32GFLFilters", "Smooths image data, thus eliminating noise"),
     &GflAdapter::average, 15, 7},
    {QT_TRANSLATE_NOOP("Int32GFLFilters", "Blur"),
     QT_TRANSLATE_NOOP("Int32GFLFilters",
                       "Blurring an image, reduce image noise and reduce detail"),
     &GflAdapter::blur, 100, 50},
    {QT_TRANSLATE_NOOP("Int32GFLFilters", "Gaussian Blur"),
     QT_TRANSLATE_NOOP("Int32GFLFilters", "Blurring an image by a Gaussian function"),
     &GflAdapter::gaussianBlur, 25, 12},
};

constexpr QSize PREVIEW_SIZE(320, 320);
/// How far the strongest of these filters looks.
constexpr int REACH = 50;

/// Asks for the strength while the preview follows; -1 when the user leaves the layer alone.
int askStrength(const FilterEntry& entry, const QString& title, const FilterPreview& preview)
{
    QDialog dialog(dialogOwner());
    dialog.setWindowTitle(title);
    auto* picture = new QLabel;
    picture->setAlignment(Qt::AlignCenter);
    picture->setAccessibleName(Int32GFLFilters::tr("Preview"));
    auto* strength = new IntOption(entry.strength, Int32GFLFilters::tr("Value"), &dialog);
    strength->setMaximum(entry.maximum);
    strength->setMiddle(entry.maximum / 2);
    strength->setValue(entry.strength);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel |
                                         QDialogButtonBox::Reset);
    auto* form = new Option(&dialog);
    form->addWidget(picture);
    form->addSuboption(strength);
    form->addWidget(buttons);
    (new QVBoxLayout(&dialog))->addWidget(form->widget());

    const auto show = [&] {
        const QImage filtered = entry.filter(preview.source(), strength->value());
        picture->setPixmap(QPixmap::fromImage(preview.result(filtered)));
    };
    QObject::connect(strength, &IntOption::endChange, &dialog, show);
    // Already while it is dragged.
    QObject::connect(strength->widget()->findChild<SliderEx*>(), &QSlider::valueChanged, &dialog,
                     show);
    QObject::connect(buttons->button(QDialogButtonBox::Reset), &QPushButton::clicked, &dialog,
                     [&] { strength->setValue(entry.strength); });
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    auto* number = strength->widget()->findChild<QAbstractSpinBox*>();
    number->setFocus();
    number->selectAll();
    show();
    return dialog.exec() == QDialog::Accepted ? strength->value() : -1;
}

} // namespace

Int32GFLFilters::Int32GFLFilters(QObject* parent)
    : GflFilters(parent)
{
    for (const FilterEntry& entry : FILTERS) {
        const QString name = tr(entry.name);
        const auto byDefault = [&entry](const QImage& image) {
            return entry.filter(image, entry.strength);
        };
        addFilter(name + "...", tr(entry.description), byDefault, [&entry, name](FilterRun& run) {
            const int strength = askStrength(entry, name, run.detail(PREVIEW_SIZE, REACH));
            if (strength < 0) return;
            run.apply([&](const QImage& source) { return entry.filter(source, strength); }, name);
        });
    }
}
