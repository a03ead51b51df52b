// Makes the pictures that brushes and fills choose from: make_brushes TARGET
// They get numbers in their names, since settings remember a picture by its place in the folder.

#include "Pictures.h"

#include <QDir>
#include <QtConcurrent>

#include <cstdio>

int main(int argc, char* argv[])
{
    if (argc != 2) {
        std::fputs("usage: make_brushes TARGET\n", stderr);
        return 2;
    }
    struct Job
    {
        QString path;
        Picture picture;
        bool saved = false;
    };
    QList<Job> jobs;
    const auto add = [&](const QString& folder, const QList<Picture>& pictures) {
        const QString path = QFile::decodeName(argv[1]) + '/' + folder;
        QDir(path).removeRecursively();
        QDir().mkpath(path);
        int number = 0;
        for (const Picture& picture : pictures)
            jobs.append({QString("%1/%2-%3.png")
                             .arg(path)
                             .arg(++number, 2, 10, QChar('0'))
                             .arg(picture.name),
                         picture});
    };
    add("falloff", falloffMasks());
    add("shapes", brushShapes());
    add("textures", textures());

    QtConcurrent::blockingMap(jobs,
                              [](Job& job) { job.saved = job.picture.make().save(job.path); });
    for (const Job& job : jobs) {
        if (!job.saved) {
            std::fprintf(stderr, "make_brushes: error: cannot write %s\n", qPrintable(job.path));
            return 1;
        }
    }
    return 0;
}
