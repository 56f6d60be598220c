// The welds of one type in the information report: their totals, and what the listing says of them.
#pragma once
#include "host/system/tag.h"
#include <string>
#include <vector>

namespace KYR::Weld {
class InformationData {
  public:
    InformationData() = default;
    InformationData(std::string type_name, std::vector<tag_t> objects)
        : m_objects(std::move(objects)), m_typeName(std::move(type_name)) {}
    InformationData(const InformationData&) = default;
    InformationData& operator=(const InformationData&) = default;
    virtual ~InformationData() = default;

    int GetNumObjects() const;
    const std::string& GetTypeName() const;
    // In the units of the work part, whichever the welds have. A compound weld counts with its members.
    double AskTotalLength() const;
    double AskTotalVolume() const;

    static std::string GetWeldType(tag_t); // as it is written on the object; may be empty
    static bool HasLength(tag_t);
    static bool HasVolume(tag_t);

    void OutputHead(bool length_and_volume) const;
    void OutputConnectedToInformationHead(bool from_design_features, bool connected_parts) const;
    void OutputEntities(bool from_design_features) const;

  private:
    std::vector<tag_t> m_objects;
    std::string m_typeName;
};
} // namespace KYR::Weld
