#pragma once

#include "kyx_nodes/hvkn_filternode.h"
#include "kyx_nodes/hvkn_wholepicture.h"

#include <QDomDocument>

namespace HVKYXNodes {

/// What computes the colours of a script node.
class ScriptNodeSource
{
public:
    virtual ~ScriptNodeSource() = default;

    /// As WholePicture::Paint.
    virtual QImage paint(HVUtils::StatusObserver* observer) = 0;
};

/// The node whose colours a script computes. It passes its inputs on until a KYXScriptNodeHandler
/// binds it to a script. The values of the script's parameters are stored with the node, and wait
/// there while it has no script.
class NodeScript : public Base1D3DGeneratorNode
{
public:
    static const NodeType m_descriptor;

    explicit NodeScript(int uid = -1);
    ~NodeScript() override;

    /// Replaces the script and its parameters. These stand before the node's own, with the values
    /// that were stored for them.
    void setScript(std::unique_ptr<ScriptNodeSource> source,
                   std::unique_ptr<HVUtils::ParameterContainer> params);
    const Input3D& colours() const { return m_in; }

    unsigned int getSample3(const QPoint& point) const override;
    void getRow3(const QPoint& start, int count, unsigned int* row) const override;
    unsigned char getSample(const QPoint& point) const override { return m_inAlpha.at(point); }
    void getRow(const QPoint& start, int count, unsigned char* row) const override
    {
        m_inAlpha.row(start, count, row);
    }

    int onFilterStart(HVUtils::StatusObserver* observer) override;
    void forgetPixels() const override { m_picture.forget(); }
    void paramChanged(HVUtils::Parameter* parameter) override;
    int storeStateSpecific(QDomDocument& document, QDomElement& element, bool embed) const override;
    int loadStateSpecific(const QDomElement& element) override;

private:
    void removeScriptLists();

    Input3D m_in{this, "in"};
    Input1D m_inAlpha{this, "inAlpha"};
    QDomDocument m_saved; ///< the node's parameters as they were loaded
    std::unique_ptr<HVUtils::ParameterContainer> m_scriptParams;
    std::unique_ptr<ScriptNodeSource> m_source;
    WholePicture m_picture{
        [this](HVUtils::StatusObserver* observer) { return m_source->paint(observer); }};
};

} // namespace HVKYXNodes
