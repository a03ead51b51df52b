#pragma once

#include "hv_utils/hvu_paramcontainer.h"
#include "kyx_nodes/hvkn_scripttypes.h"

#include <QObject>

namespace HVKYXNodes {

/// The parameters that a script declares for its node. The script's method onParameterContainer()
/// adds them one by one.
class KYXScriptParamContainer : public QObject
{
    Q_OBJECT

public:
    KYXScriptParamContainer();

    /// Lets the script add its parameters. One that takes longer than a second is ended.
    void createUIFromScript(const QString& code);
    HVUtils::ParameterContainer* container() const { return m_container; }
    /// The caller owns the container from here on.
    std::unique_ptr<HVUtils::ParameterContainer> takeContainer() { return std::move(m_own); }

    // What the script calls. Names are those by which it asks for the values later.
    void addGroupBox(std::string id, std::string title);
    void addIntParameter(std::string id, std::string title, int value, int min, int max);
    void addFloatParameter(std::string id, std::string title, float value, float min, float max);
    void addListParameter(std::string id, std::string title, KYXListParameter* list);
    void addCheckBoxParameter(std::string id, std::string title, int defaultValue);
    void addColorParameter(std::string id, std::string title, KYXScriptRgb* color);

signals:
    void scriptErrorText(const QString& text);

private:
    void add(HVUtils::Parameter* parameter);

    std::unique_ptr<HVUtils::ParameterContainer> m_own;
    HVUtils::ParameterContainer* m_container;
};

} // namespace HVKYXNodes
