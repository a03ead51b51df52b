#pragma once

#include "adjustments/Histogram.h"

#include <QThread>

/// Counts the pixels of large images without keeping anybody waiting.
class HistogramThread : public QThread
{
    Q_OBJECT

public:
    using QThread::QThread;
    ~HistogramThread() override { stopProcessing(); }

    /// In place of the image that is being counted. The thread lets go of it when it has finished.
    void buildHistogram(const QImage& image);
    void stopProcessing();

signals:
    void histogramFinished(Histogram histogram);

protected:
    void run() override;

private:
    /// The thread's own while it runs.
    QImage m_image;
};
