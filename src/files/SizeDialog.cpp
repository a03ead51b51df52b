#include "files/SizeDialog.h"

#include "hv_utils/UnitsOperation.h"
#include "hv_utils/hvu_limits.h"

#include <QComboBox>
#include <QMessageBox>

void SizeDialog::listPresets(QComboBox* box)
{
    box->clear();
    box->addItem(CUSTOM);
    const QMap<QString, QStringList> categories = DocumentPresets::instance()->allPresets();
    for (auto category = categories.cbegin(); category != categories.cend(); ++category) {
        if (category != categories.cbegin()) box->insertSeparator(box->count());
        box->addItems(category.value());
    }
}

void SizeDialog::savePreset(const QSizeF& typed, const QString& unit, const QString& title,
                            QWidget* dialog)
{
    // An empty size is refused.
    const QSize whole = typed.toSize();
    const QSize size = QSizeF(whole) == typed ? whole : QSize(0, 0);
    DocumentPresets* presets = DocumentPresets::instance();
    QString name = QString("%1 x %2, Custom Preset").arg(size.width()).arg(size.height());
    // Presets are found by their names: the same numbers in another unit need another one.
    if (presets->sizeTemplateAt(name).isValid())
        name = QString("%1 x %2 %3, Custom Preset").arg(size.width()).arg(size.height()).arg(unit);
    presets->addCustomPreset(name, size, unit);
    const auto status = DocumentPresets::Status(presets->statusOperation());
    QMessageBox(QMessageBox::Information, title, messageStatus(status), QMessageBox::Ok, dialog)
        .exec();
}

QString SizeDialog::messageStatus(DocumentPresets::Status status)
{
    switch (status) {
    case DocumentPresets::Saved:
        return tr("New preset was successfully saved");
    case DocumentPresets::SettingsError:
        return tr("Error saving");
    case DocumentPresets::AlreadyExists:
        return tr("This preset already exists");
    case DocumentPresets::IncorrectData:
        return tr("Preset not saved. Input data incorrect");
    }
    return {};
}

int SizeDialog::toPixels(double length, const QString& unit, int dpi)
{
    // Lengths that came from pixels may have been rounded down.
    constexpr double ROUNDING = 0.0005;
    const double exact =
        length > 0 ? UnitsOperation::convertValueToPixels(length + ROUNDING, unit, dpi) : 0;
    return int(qMin(exact, double(HVUtils::MAXIMUM_IMAGE_SIDE + 1)));
}

bool SizeDialog::isUsable(const QSize& pixels, const QString& unit, int dpi, QWidget* dialog)
{
    if (HVUtils::isUsableImageSize(pixels)) return true;
    const QString reason = dpi <= 0 && !isWhole(unit) ? tr("Please enter a resolution.")
                           : pixels.isEmpty()         ? tr("Please enter a width and a height.")
                                              : tr("An image of this size is too large for this "
                                                   "computer.");
    QMessageBox::warning(dialog, "Tessaro", reason);
    return false;
}

bool SizeDialog::isWhole(const QString& unit)
{
    const Units::UnitsType type = UnitsOperation::fromStringToEnum(unit);
    return type == Units::Pixels || type == Units::Points;
}
