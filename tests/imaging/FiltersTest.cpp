#include "TestCase.h"

#include "FullMemory.h"
#include "imaging/Filters.h"

class FiltersTest : public QObject
{
    Q_OBJECT

private slots:
    /// They share the program's, which are there from its start.
    void needNoThreadsOfTheirOwn()
    {
        if (!FullMemory::isPossible()) QSKIP("The sanitizers need the memory");
        constexpr int SIDE = 500;
        constexpr quint8 GREY = 128;
        const imaging::BitmapPointer bitmap = imaging::allocate(imaging::ARGB, SIDE, SIDE, 4);
        std::fill_n(bitmap->data, bitmap->bytesPerLine * SIDE, GREY);
        {
            const FullMemory memory(4 << 20);
            imaging::apply(imaging::Filter::Blur, bitmap.get(), 50);
        }
        QCOMPARE(bitmap->row(SIDE / 2)[0], GREY);
    }
};

static const TestCase<FiltersTest> filtersTest("FiltersTest");
#include "FiltersTest.moc"
