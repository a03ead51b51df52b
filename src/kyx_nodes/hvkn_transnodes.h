#pragma once

#include "kyx_nodes/hvkn_filternode.h"

#include <QImage>

namespace HVKYXNodes {

/// The node that gives the image itself. In a graph that is a node of another one it gives what
/// that graph feeds in, if anything.
class NodeOriginalImage : public Base1D3DGeneratorNode
{
public:
    explicit NodeOriginalImage(int uid = -1);

    static const NodeType m_descriptor;

    bool isStatic() const override { return true; }
    bool isQuick() const override { return !m_outerRgb && !m_outerAlpha; }
    const Base1DGenerator* alphaGenerator() const override { return this; }
    const Base1DGenerator* grayscaleGenerator() const override { return nullptr; }
    int onFilterStart(HVUtils::StatusObserver* observer) override;

    void setImage(const QImage& image);
    Input3D& outerRgb() { return m_outerRgb; }
    Input1D& outerAlpha() { return m_outerAlpha; }

    /// Mid-grey and opaque where there is no image.
    unsigned int getSample3(const QPoint& point) const override;
    void getRow3(const QPoint& start, int count, unsigned int* row) const override;
    unsigned char getSample(const QPoint& point) const override;
    void getRow(const QPoint& start, int count, unsigned char* row) const override;

private:
    const QRgb* pixels(const QPoint& start, int count) const;

    QImage m_image;
    bool m_hasAlpha = false;
    Input3D m_outerRgb;
    Input1D m_outerAlpha;
};

/// The node where the result arrives. A run takes what is connected to it as it is; where the
/// graph is a node of another one, it is blended with the original by the settings of the graph.
class NodeFilteredImage : public Base1D3DGeneratorNode
{
public:
    explicit NodeFilteredImage(int uid = -1);

    static const NodeType m_descriptor;

    bool isStatic() const override { return true; }
    const Base1DGenerator* alphaGenerator() const override;
    const Base1DGenerator* grayscaleGenerator() const override { return nullptr; }
    int onFilterStart(HVUtils::StatusObserver* observer) override;

    /// Reads the settings of the graph and takes its original image, or none.
    void bind(NodeOriginalImage* source);
    /// Computes the image, on as many threads as given or on all cores. 0 also when the observer
    /// cancels it: rows are missing then. With `byPoints` every pixel is asked for alone.
    int filter(HVUtils::StatusObserver* observer, int threads, bool byPoints);
    QImage resultImage() const { return m_result; }
    /// The node that says how clear the result is; null when it is opaque.
    const KYXNode* alphaFeeder() const { return m_alpha.feeder(); }
    void dropResult() { m_result = QImage(); }

    unsigned int getSample3(const QPoint& point) const override;
    void getRow3(const QPoint& start, int count, unsigned int* row) const override;
    unsigned char getSample(const QPoint& point) const override;

private:
    const Input3D& shownRgb() const { return m_isDisabled ? m_sourceRgb : m_rgb; }
    const Input1D& shownAlpha() const { return m_isDisabled ? m_sourceAlpha : m_alpha; }
    bool showsResultAlone() const { return m_opacity == 100 && m_blendMode == 0; }
    unsigned int mixed(unsigned int original, unsigned int result) const;
    void computeRow(int y, QRgb* row, bool byPoints) const;

    Input3D m_rgb;
    Input1D m_alpha;
    Input3D m_sourceRgb;
    Input1D m_sourceAlpha;
    bool m_isDisabled = false;
    int m_opacity = 100;
    int m_blendMode = 0;
    QImage m_result;
};

} // namespace HVKYXNodes
