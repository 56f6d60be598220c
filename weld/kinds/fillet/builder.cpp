// A fillet builder is set up for a new weld or from an old one, and checks what it is given.
#include "weld/kinds/fillet/builder.h"
#include "weld/base/commit/steps.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/fillet/faults.h"
#include <fmt/format.h>

OM_REGISTER_BUILDER(KYR::WeldJA::FilletBuilder, 67)

namespace KYR::WeldJA {
using B = FilletBuilder;
using Weld::FilletWeldParms;

void B::set_up(FEATURE_RECORD* weld) {
    FEATURE_RECORD* set = weld ? Weld::SetOf(*weld) : nullptr;
    if (weld && (!set || Weld::SetMembers<FilletWeldParms>(*set).empty()))
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*weld) + " is no fillet weld");
    set_frec(set);
    WELD_pref_populate_udo_data();
    m_editingFrec = weld;

    m_faceSet1 = NewCollector();
    m_faceSet2 = NewCollector();
    m_edgeSet1 = NewSection();
    m_edgeSet2 = NewSection();
    m_distTolerance = scale_of(ask_part()).tol();
    m_extensionDistance = NewExpression(m_distTolerance, Unit::length);
    m_throatThickToggle = true;
    m_firstLeg = NewExpression(0, Unit::length);
    m_secondLeg = NewExpression(0, Unit::length);
    const auto millimetres = [this](double n) {
        return NewExpression(n / PART_millimetres_per_unit(ask_part()), Unit::length);
    };
    m_contourHeight = millimetres(1.875);
    m_startDist = NewOnPathDim("0");
    m_endDist = NewOnPathDim("0", 0, true);
    m_numberOfWelds = NewExpression(3, Unit::none);
    m_segmentLength = millimetres(3);
    m_spacing = millimetres(3);
    m_pathIsOld = true;
    if (set) ConvertFrecToBuilderData(set);
    m_extensionDistance->SetNotify(ask_tag());
    const FEATURE_RECORD* last = set ? Weld::SetMembers<FilletWeldParms>(*set).back() : nullptr;
    m_weldingCharacteristics = Keep(CharacteristicsBuilderFactory::Create(GetOwningPart(), Weld::Kind::fillet, last));
}
void B::ConvertFrecToBuilderData(FEATURE_RECORD* set) {
    FEATURE_RECORD& last = *Weld::SetMembers<FilletWeldParms>(*set).back();
    Weld::LoadConnectedParts(parms_of<FilletWeldParms>(&last)->Inputs());
    const Record r = Weld::ReadFillet(last);
    FromRecord(r);
    for (const int side : {0, 1}) KeepPick(side);
    m_pmi = OM::Ref<OM::Object>::of(Weld::Utils::AskPmiSymbol(*set));
    m_assignWeldPMI = m_pmi.tag; // else every edit would take the symbol away
    Remember(r);
}

// ---- checks -------------------------------------------------------------------------------------------------------

bool B::HasNegativeLimit() const {
    return std::min(m_startDist->AskValue(), m_endDist->AskValue()) < -UsableTolerance();
}

int B::validate_nothrow() {
    if (m_faceSet1->IsEmpty() || m_faceSet2->IsEmpty()) return Fault::plate_without_faces;
    const double tol = UsableTolerance();
    const auto too_small = [tol](const EXP_expression* e) { return e->ask_value() < tol + 1e-10; };
    const auto kept_free = [this] { return m_startDist->AskValue() + m_endDist->AskValue(); };
    const auto runs_from_point_to_point = [this] { // wherever the path closes
        return m_periodicFlag && m_directToggle && m_startDist->AskPoint() && m_endDist->AskPoint();
    };

    const bool is_limited = m_startDist->AskPoint() || m_endDist->AskPoint() || kept_free() > tol;
    if (is_limited && !FindPath() && kept_free() > std::max(m_intersectionLength - tol, tol) &&
        !runs_from_point_to_point())
        return Fault::path_too_short;
    if (HasNegativeLimit()) return Fault::path_too_short;
    if (const int code = Weld::CheckInterpart()) return code;
    if ((m_contourType == EnumContour::Convex || m_contourType == EnumContour::Concave) && too_small(m_contourHeight))
        return Fault::contour_too_small;
    if (too_small(m_firstLeg)) return Fault::leg_too_small;
    if (!m_throatThickToggle && too_small(m_secondLeg) && Weld::HasTwoLegs(Standard())) return Fault::leg_too_small;

    if (!m_toggleCreateSkipWelds) return 0;
    if (m_enumMethod != EnumSkipWeldMethod::SpacingLength && m_numberOfWelds->ask_value() < 1)
        return Fault::wrong_parameters;
    if (m_enumMethod != EnumSkipWeldMethod::NumberSpacing && too_small(m_segmentLength))
        return Fault::segments_too_short;
    if (m_enumMethod != EnumSkipWeldMethod::NumberLength && too_small(m_spacing)) return Fault::spacing_too_small;
    return 0;
}

std::string B::WhatIsWrong(int code) const {
    if (code == Fault::wrong_parameters) return "An intermittent weld needs at least one segment";
    if (code != Fault::path_too_short) return {};
    if (HasNegativeLimit()) return "A weld cannot begin before its path or end behind it: a limit is negative";
    return fmt::format("The limits of {:g} and {:g} leave nothing of a path of {:g}", m_startDist->AskValue(),
                       m_endDist->AskValue(), m_intersectionLength);
}
} // namespace KYR::WeldJA
