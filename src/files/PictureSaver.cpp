#include "files/PictureSaver.h"

#include "files/PictureFolder.h"
#include "hv_utils/hvu_file.h"
#include "widgets/DialogOwner.h"
#include "widgets/LimitedSpinBox.h"
#include "widgets/LongWork.h"
#include "widgets/SaveFileDialog.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QRegularExpression>
#include <QSlider>

#include <new>

namespace {

/// The suffixes that a filter of the file dialog names: "Text (*.a *.b)".
QStringList suffixesOf(const QString& filter)
{
    static const QRegularExpression pattern("\\*\\.(\\w+)");
    QStringList result;
    for (auto match = pattern.globalMatch(filter); match.hasNext();)
        result.append(match.next().captured(1));
    return result;
}

bool hasSuffix(const QString& fileName, const QStringList& suffixes)
{
    return suffixes.contains(QFileInfo(fileName).suffix(), Qt::CaseInsensitive);
}

} // namespace

QHBoxLayout* PictureSaver::createQualityRow()
{
    constexpr int BEST = 100;
    auto* slider = new QSlider(Qt::Horizontal);
    slider->setObjectName("hsQuality");
    slider->setAccessibleName(tr("Quality"));
    slider->setMaximum(BEST);
    slider->setValue(m_quality);
    auto* number = new LimitedSpinBox<QSpinBox>;
    number->setObjectName("spinBox");
    number->setAccessibleName(tr("Quality value"));
    number->setMaximum(BEST);
    number->setValue(m_quality);
    connect(slider, &QSlider::valueChanged, number, &QSpinBox::setValue);
    connect(number, &QSpinBox::valueChanged, slider, &QSlider::setValue);
    connect(number, &QSpinBox::valueChanged, this, [this](int value) { m_quality = value; });

    auto* row = new QHBoxLayout;
    row->addWidget(slider, 1);
    row->addWidget(number);
    return row;
}

QString PictureSaver::saveImage(const QImage& image, const QString& projectFilter,
                                const QString& name)
{
    const QList<Filter> choices = filters(projectFilter);
    // The list of types says what it will be, unless somebody types a suffix.
    const QString start =
        PictureFolder::forSaving(name) + "/" +
        (name.isEmpty() ? "untitled" : withoutSuffix(choices, QFileInfo(name).fileName()));
    const QString title = projectFilter.isEmpty() ? tr("Export Image") : tr("Save Project");

    // A photo is exported as what it was, and saved as a drawing.
    int chosen = projectFilter.isEmpty() ? qMax(0, typeOf(choices, name)) : 0;

    QString fileName = start;
    for (;;) {
        const QString typed = askForName(title, fileName, choices, &chosen);
        if (typed.isEmpty()) return {};
        const Filter filter = chosenFilter(choices, chosen, typed);
        fileName = hasSuffix(typed, filter.suffixes)
                       ? typed
                       : withoutSuffix(choices, typed) + "." + filter.suffixes.value(0);
        if (!SaveFileDialog::mayWrite(fileName)) continue;

        if (filter.format.isEmpty()) {
            if (withoutSuffix(choices, typed) != typed && fileName != typed)
                tellOfDrawing(fileName);
            return fileName;
        }
        if (!write(image, fileName, filter.format)) return {};
        PictureFolder::remember(fileName);
        return fileName;
    }
}

QList<PictureSaver::Filter> PictureSaver::filters(const QString& projectFilter) const
{
    QList<Filter> result;
    if (!projectFilter.isEmpty()) result.append({projectFilter, {}, suffixesOf(projectFilter)});
    const QList<GflAdapter::Format> formats = m_adapter.supportedFormats();
    for (const GflAdapter::Format& format : formats) {
        if (!format.writable || format.name == "psd") continue;
        Filter filter{QString("%1 (*.%2)").arg(format.description, format.suffix),
                      format.name,
                      {format.suffix}};
        for (const GflAdapter::Format& other : formats)
            if (other.name == format.name) filter.suffixes.append(other.suffix);
        result.append(filter);
    }
    return result;
}

/// The place in the list of what the file's suffix names, or -1.
int PictureSaver::typeOf(const QList<Filter>& choices, const QString& fileName)
{
    const auto type = std::find_if(choices.begin(), choices.end(), [&](const Filter& filter) {
        return hasSuffix(fileName, filter.suffixes);
    });
    return type != choices.end() ? int(type - choices.begin()) : -1;
}

/// Empty when the user gives up.
QString PictureSaver::askForName(const QString& title, const QString& start,
                                 const QList<Filter>& choices, int* chosen)
{
    QStringList texts;
    for (const Filter& filter : choices) texts.append(filter.text);
    SaveFileDialog dialog(title, QFileInfo(start).absolutePath());
    dialog.setNameFilters(texts);
    dialog.selectNameFilter(texts.value(*chosen));
    dialog.selectFile(QFileInfo(start).fileName());
    const QWidgetList quality = m_asksQuality ? addQuality(&dialog) : QWidgetList();
    auto* nameField = dialog.findChild<QLineEdit*>("fileNameEdit");
    const auto follow = [=, this, &dialog] {
        const int index = int(texts.indexOf(dialog.selectedNameFilter()));
        const QString format = chosenFilter(choices, qMax(0, index), nameField->text()).format;
        GflAdapter::prepareToWrite(format);
        const bool losesSomething = format == "jpeg" || format == "webp";
        for (QWidget* part : quality) part->setEnabled(losesSomething);
    };
    connect(&dialog, &QFileDialog::filterSelected, &dialog, follow);
    connect(nameField, &QLineEdit::textChanged, &dialog, follow);
    follow();

    if (dialog.exec() != QDialog::Accepted) return {};
    *chosen = qMax(0, int(texts.indexOf(dialog.selectedNameFilter())));
    return dialog.selectedFiles().value(0);
}

/// What is grey for formats that lose nothing.
QWidgetList PictureSaver::addQuality(QFileDialog* dialog)
{
    auto* grid = qobject_cast<QGridLayout*>(dialog->layout());
    if (!grid) return {};
    auto* label = new QLabel(tr("Quality:"));
    auto* quality = new QWidget;
    auto* row = createQualityRow();
    row->setContentsMargins({});
    quality->setLayout(row);
    const int last = grid->rowCount();
    grid->addWidget(label, last, 0);
    grid->addWidget(quality, last, 1);
    return {label, quality};
}

/// The name without the suffix of a drawing or a picture, also one that can only be read: "trip
/// 12.5" has none.
QString PictureSaver::withoutSuffix(const QList<Filter>& choices, const QString& fileName) const
{
    const bool isKnown = hasSuffix(fileName, m_adapter.supportedFormatsSuffixes()) ||
                         typeOf(choices, fileName) != -1;
    return isKnown ? fileName.left(fileName.lastIndexOf('.')) : fileName;
}

/// A suffix that the list knows says more than the type that the list shows.
PictureSaver::Filter PictureSaver::chosenFilter(const QList<Filter>& choices, int chosen,
                                                const QString& fileName) const
{
    const Filter filter = choices.value(chosen);
    if (filter.format.isEmpty() && m_keepsDrawing) return filter;
    const int named = typeOf(choices, fileName);
    return named != -1 ? choices[named] : filter;
}

/// Somebody will look for the picture whose name was typed.
void PictureSaver::tellOfDrawing(const QString& fileName)
{
    const QString text =
        tr("Only a drawing keeps all layers, texts and shapes. It is saved as %1.\n"
           "File - Export... makes a picture of it.");
    QMessageBox::information(dialogOwner(), tr("Save Project"),
                             text.arg(QFileInfo(fileName).fileName()));
}

bool PictureSaver::write(const QImage& image, const QString& fileName, const QString& format)
{
    const QString text = tr("Saving %1...").arg(QFileInfo(fileName).fileName());
    // A picture that is missing could not be put together.
    QString refusal = HVUtils::outOfMemory();
    const auto save = [&](const HVUtils::Progress& report) {
        return GflAdapter::writeImage(image, fileName, format, m_dpi, m_quality, report, &refusal);
    };
    try {
        if (LongWork::run(text, save)) return true;
    } catch (const std::bad_alloc&) {
        refusal = HVUtils::outOfMemory();
    }
    QMessageBox::warning(dialogOwner(), "Tessaro",
                         tr("%1 can't be saved.").arg(QFileInfo(fileName).fileName()) + "\n" +
                             refusal);
    return false;
}
