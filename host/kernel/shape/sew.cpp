// Sheets joined along edges that lie on each other.
#include "host/kernel/shape/sew.h"
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepTools_ReShape.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>

namespace KYR::Shape {
Sewn sew(const std::vector<Faces>& sheets, double tolerance) {
    BRepBuilderAPI_Sewing sewing(tolerance);
    for (const Faces& sheet : sheets)
        for (const TopoDS_Face& f : sheet) sewing.Add(f);
    sewing.Perform();
    if (sewing.SewedShape().IsNull()) fail("the sheets could not be sewn");

    Sewn result{{}, new BRepTools_History};
    for (const Faces& sheet : sheets) {
        Faces& now = result.sheets.emplace_back();
        for (const TopoDS_Face& f : sheet) {
            const TopoDS_Shape sewn = sewing.Modified(f);
            if (sewn.IsNull()) fail("a face is narrower than the tolerance with which it is sewn");
            now.push_back(TopoDS::Face(sewn.Oriented(f.Orientation())));
            if (!now.back().IsSame(f)) result.history->AddModified(f, now.back());
            for (const TopAbs_ShapeEnum type : {TopAbs_EDGE, TopAbs_VERTEX}) {
                TopTools_IndexedMapOfShape old;
                TopExp::MapShapes(f, type, old);
                for (int k = 1; k <= old.Extent(); ++k) {
                    if (result.history->IsRemoved(old(k)) || !result.history->Modified(old(k)).IsEmpty()) continue;
                    const TopoDS_Shape made = sewing.GetContext()->Apply(old(k));
                    if (made.IsNull())
                        result.history->Remove(old(k));
                    else if (!made.IsSame(old(k)))
                        for (TopExp_Explorer x(made, type); x.More(); x.Next())
                            result.history->AddModified(old(k), x.Current());
                }
            }
        }
    }
    return result;
}

std::vector<int> hanging_on_first(const std::vector<Faces>& sheets) {
    Faces all;
    TopTools_DataMapOfShapeInteger from;
    for (std::size_t i = 0; i < sheets.size(); ++i)
        for (const TopoDS_Face& f : sheets[i]) {
            all.push_back(f);
            from.Bind(f, int(i));
        }
    std::vector<bool> reached(sheets.size());
    reached[0] = true;
    const std::vector<Faces> groups = connected(all);
    for (bool more = true; more;) {
        more = false;
        for (const Faces& group : groups) {
            bool holds = false;
            for (const TopoDS_Face& f : group) holds |= reached[from.Find(f)];
            for (const TopoDS_Face& f : group)
                if (holds && !reached[from.Find(f)]) reached[from.Find(f)] = more = true;
        }
    }
    std::vector<int> places;
    for (std::size_t i = 0; i < sheets.size(); ++i)
        if (reached[i]) places.push_back(int(i));
    return places;
}
} // namespace KYR::Shape
