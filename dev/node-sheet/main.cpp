// Shows what every node type of the graph filters does, to judge them by:
// dev/build dev_node-sheet && build/dev/node-sheet SHEET.png PHOTO [TYPE]
//
// Three pictures a type, at its defaults: the photo at its first input alone, then the photo and a
// test card with a ramp at all further inputs.

#include "NodeRig.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QPainter>

using namespace HVKYXNodes;

namespace {

// testCard() draws with coordinates written out for 180 by 120, so a new size here means new
// numbers there.
constexpr QSize PICTURE(180, 120);
constexpr int GAP = 6;
constexpr int TITLE = 18;
constexpr int COLUMNS = 3;
// Three pictures side by side with a gap around each, 564 wide, and 144 high with the title line.
constexpr QSize CELL(3 * (PICTURE.width() + GAP) + GAP, PICTURE.height() + TITLE + GAP);

/// Runs from black to white, and from red to blue across that; in one of three directions.
class Ramp : public Base1D3DGeneratorNode
{
public:
    // filtered() asks the graph for "sheet.ramp" and main() leaves the same id out of the sheet,
    // so all three places have to agree.
    static inline const NodeType m_descriptor{
        1000, "sheet.ramp", "6f1d0d0e-5a55-4c3c-8b1f-2c6b7a0c9d11", "Ramp", make<Ramp>};

    explicit Ramp(int uid)
        : Base1D3DGeneratorNode(m_descriptor, uid)
    {
        addOutput("rgb", Colour);
        addOutput("grey", Grey);
    }
    unsigned char getSample(const QPoint& point) const override
    {
        // Dividing by the width less one lets the last column reach 255; std::max keeps an image
        // one pixel wide from dividing by zero.
        const int x = point.x() * 255 / std::max(1, imageSize().width() - 1);
        const int y = point.y() * 255 / std::max(1, imageSize().height() - 1);
        return static_cast<unsigned char>(clampByte(direction == 0   ? x
                                                    : direction == 1 ? y
                                                                     : 255 - x));
    }
    // The outer two channels follow the height whatever the direction is, and the middle one is
    // the grey sample. With direction 1 both therefore run from top to bottom.
    unsigned int getSample3(const QPoint& point) const override
    {
        const int across = point.y() * 255 / std::max(1, imageSize().height() - 1);
        return toSample(255 - across, getSample(point), across);
    }

    int direction = 0;
};

/// Greys and hues in steps, thin lines, a soft and a hard edge.
QImage testCard()
{
    QImage card(PICTURE, QImage::Format_RGB32);
    // A new QImage holds undefined pixels, so the whole card needs a colour first.
    card.fill(QColor(110, 110, 110));
    QPainter painter(&card);
    // Nine steps of 20 fill the width of 180: hues from 0 to 320 and greys from 0 to 248.
    for (int i = 0; i < 9; ++i) {
        painter.fillRect(i * 20, 0, 20, 28, QColor::fromHsv(i * 40, 255, 255));
        painter.fillRect(i * 20, 28, 20, 28, QColor(i * 31, i * 31, i * 31));
    }
    QLinearGradient ramp(0, 0, 90, 0);
    ramp.setColorAt(0, Qt::black);
    ramp.setColorAt(1, Qt::white);
    painter.fillRect(0, 60, 90, 28, ramp);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(QColor(240, 200, 40));
    painter.drawEllipse(QPointF(135, 88), 26, 26);
    // The gaps widen to the right: lines at 4, 6, 8, 10, 12, then 15, and 9 apart from x = 84 on.
    for (int x = 4; x < 90; x += 2 + x / 12) painter.fillRect(x, 92, 1, 24, Qt::white);
    return card;
}

/// The node with the image at its first input; the ramp at the others, if at all.
QImage filtered(const QString& type, const QImage& image, bool feedsAll)
{
    NodeRig rig(type, image);
    int ramps = 0;
    bool isFirst = true;
    QByteArray output;
    for (const HVNodes::Terminal* terminal : rig.node->terminals()) {
        const QByteArray name = terminal->name().toUtf8();
        if (terminal->isOutput()) {
            // The first output that can give colour wins; later ones find the name taken.
            const bool isBetter = terminal->outputKinds() & Colour && output.isEmpty();
            if (isBetter) output = name;
        } else if (isFirst && terminal->inputKinds() & Colour) {
            // The image goes to the first input that accepts colour, so a purely grey input before
            // it gets a ramp, or stays open without feedsAll.
            rig.feedImage(name);
            isFirst = false;
        } else if (feedsAll) {
            auto* ramp = dynamic_cast<Ramp*>(rig.graph.addNode("sheet.ramp"));
            // Directions take turns, so that neighbouring inputs differ: four ramps get 0, 1, 2
            // and 0.
            ramp->direction = ramps++ % 3;
            const bool isColour = terminal->inputKinds() & Colour;
            NodeRig::connect(ramp, isColour ? "rgb" : "grey", rig.node, name);
        }
    }
    if (!output.isEmpty()) return rig.run(output).convertToFormat(QImage::Format_RGB32);
    // Without a colour output the first grey one is shown. Its format is what tells drawType() to
    // read the picture as grey.
    for (const HVNodes::Terminal* terminal : rig.node->terminals()) {
        if (!(terminal->outputKinds() & Grey)) continue;
        return rig.run(terminal->name().toUtf8()).convertToFormat(QImage::Format_Alpha8);
    }
    // A null image, for which drawType() writes "nothing".
    return {};
}

void drawType(QPainter* painter, const HVNodes::NodeDescriptor* type, const QImage& photo,
              const QImage& card)
{
    // The time covers building and running all three graphs and drawing their results.
    QElapsedTimer timer;
    timer.start();
    const QImage pictures[] = {filtered(type->typeId, photo, false),
                               filtered(type->typeId, photo, true),
                               filtered(type->typeId, card, true)};
    painter->drawText(GAP, TITLE - 5, type->displayName);
    for (int i = 0; i < 3; ++i) {
        const QPoint corner(GAP + i * (PICTURE.width() + GAP), TITLE);
        QImage picture = pictures[i];
        // Grey outputs arrive as alpha.
        if (picture.format() == QImage::Format_Alpha8)
            picture.reinterpretAsFormat(QImage::Format_Grayscale8);
        if (picture.isNull())
            painter->drawText(QRect(corner, PICTURE), Qt::AlignCenter, "nothing");
        else
            painter->drawImage(corner, picture);
    }
    qInfo("%6lld ms  %s", timer.elapsed(), qPrintable(type->typeId));
}

} // namespace

int main(int argc, char** argv)
{
    // Qt picks its platform when the application object is made, so this has to come first.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    // value() gives an empty name for a missing argument, which loads as a null image. This one
    // check therefore also ensures the at(1) below.
    const QImage photo(arguments.value(2));
    if (photo.isNull()) {
        qCritical("Usage: node-sheet SHEET.png PHOTO [TYPE]");
        return 1;
    }
    // Covers the picture's area and cuts off the rest at the right or bottom: a square photo
    // becomes 180 by 180 and keeps its upper 120 rows.
    const QImage small =
        photo.scaled(PICTURE, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation)
            .copy(QRect(QPoint(), PICTURE))
            .convertToFormat(QImage::Format_RGB32);

    QList<const HVNodes::NodeDescriptor*> types;
    const QStringList others{"orgimage", "filtimage", "sheet.ramp"};
    // TYPE may be any part of an id; without it every id matches.
    for (const HVNodes::NodeDescriptor* type : NodeType::all())
        if (type->typeId.contains(arguments.value(3)) && !others.contains(type->typeId))
            types.append(type);
    // Rounds up, so 7 types take 3 rows.
    const int rows = (int(types.size()) + COLUMNS - 1) / COLUMNS;
    QImage sheet(CELL.width() * COLUMNS, CELL.height() * rows + GAP, QImage::Format_RGB32);
    sheet.fill(QColor(40, 40, 44));
    QPainter painter(&sheet);
    painter.setPen(Qt::white);
    for (int i = 0; i < types.size(); ++i) {
        // Replaces the previous cell's offset instead of adding to it: type 4 starts at (564,
        // 144).
        painter.setTransform(
            QTransform::fromTranslate(i % COLUMNS * CELL.width(), i / COLUMNS * CELL.height()));
        drawType(&painter, types[i], small, testCard());
    }
    painter.end();
    return sheet.save(arguments.at(1)) ? 0 : 1;
}
