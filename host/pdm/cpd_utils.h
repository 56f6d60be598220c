// What commands need while they publish what they make to a collaborative design: the objects that a weld is made from
// lie in other parts than the weld, and are copied to its part by links.
#pragma once
#include "host/builder/sc_section.h"
#include "host/feature/expression.h"
#include <array>

namespace KYR::CPD {
// Ask for it by KYR::System::GetInterface<ICPDUtils>("libcollabutil").
struct ICPDUtils {
    virtual ~ICPDUtils() = default;
    virtual void Begin() = 0; // brackets every creation; nested calls count
    virtual void End() = 0;
    // A control element in a part of its own, named after the first text that is not empty.
    virtual tag_t CreateControlElementPart(const std::array<std::string, 5>& texts, tag_t subset_part) = 0;

    // Each copies into the work part. What lies there already is used as it is, and so is an earlier copy.
    virtual EXP_expression* CopyExpression(const EXP_expression*) = 0; // with the value that it has; null for null
    virtual SC_collector* CopyCollector(const SC_collector*, int mode = 0) = 0;
    virtual SC_section* CopySection(const SC_section*, int mode = 0) = 0;
    virtual tag_t
    CopyObject(tag_t, int mode = 0) = 0; // a face, curve, edge, point, body, axis, plane or csys; 0: not possible
    virtual tag_t FindCopy(tag_t source, tag_t part) = 0;               // made by a link; 0: none
    virtual tag_t MakeBody(tag_t source, const Matrix4& placement) = 0; // follows nothing

    virtual bool HasPendingWork() = 0; // copies that were made since, and are not updated
    virtual void DoPendingWork() = 0;
};
} // namespace KYR::CPD
