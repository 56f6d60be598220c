// Makes host bodies and components of what the kernel reads from exchange files.
#include "host/part/import.h"
#include "host/kernel/exchange.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "host/system/callback.h"

using namespace KYR;
namespace fs = std::filesystem;

namespace {
// Turns a tree of products into parts. run fills the target with every root; fill makes the bodies
// of one product and adds its components; part_of makes the part of a product at its first use and
// fills it in turn. As m_parts remembers them, a product placed ten times gives one part and ten
// components. An object serves for one run, which moves its list of bodies out.
class Import {
  public:
    Import(const BV_model& model, const PART_part& target)
        : m_model(model), m_folder(target.ask_file().parent_path()), m_units(target.ask_units()),
          m_parts(model.products.size()) {}

    std::vector<tag_t> run(tag_t target, PART_goes_by goes_by) {
        for (const int root : m_model.roots) fill(target, product(root)); // the target stands for every root
        const BV_product& first = product(m_model.roots.at(0));
        // Several roots pass an empty number, which makes give_number take the stem of the
        // target's file. The target comes last, so a component with the same number has already
        // claimed it.
        give_number(target, m_model.roots.size() > 1                                   ? ""
                            : first.number.empty() && goes_by == PART_goes_by::product ? first.name
                                                                                       : first.number);
        return std::move(m_bodies);
    }

  private:
    const BV_product& product(int i) const { return m_model.products.at(static_cast<std::size_t>(i)); }

    // Where products share a number, the first has it: welds tell the plates that they join by it.
    void give_number(tag_t part, const std::string& number) {
        constexpr char title[] = "PART_NUMBER";
        // The set claims the number even if the part turns out to have the attribute already. Of
        // two products numbered A-1, the first gets A-1 and the second the stem of its own file.
        const bool is_own = !number.empty() && m_numbers.insert(number).second;
        if (!Attr::HasUserAttribute(part, title))
            Attr::SetUserAttribute(part, title, is_own ? number : PART_ask(part).ask_file().stem().string());
    }
    void fill(tag_t part, const BV_product& p) {
        for (std::size_t i = 0; i < p.bodies.size(); ++i) {
            BREF& b = BREF::create(part, p.bodies[i]);
            // The list of names may be shorter than that of bodies, or have gaps; the product's
            // name fills in.
            b.SetUserName(i < p.body_names.size() && !p.body_names[i].empty() ? p.body_names[i] : p.name);
            m_bodies.push_back(b.ask_tag());
        }
        if (!p.bodies.empty()) CALLBACK_call_list(PART_IMPORTED_REASON, {{&part, 1}});
        const double to_part = PART_ask_bv_scale_factors(part).to_part;
        for (const BV_component& c : p.components) {
            Matrix4 placement = c.placement;
            // Elements 3, 7 and 11 are the translation; the rotation has no unit and stays. In a
            // part in millimetres 0.5 becomes 500.
            for (const std::size_t translation : {3, 7, 11}) placement.m[translation] *= to_part;
            OCC_add_component_of_class(OCC_instance::ThisClass(), part, part_of(c.product), placement,
                                       c.name.empty() ? product(c.product).name : c.name, OCC_ordinary);
        }
    }
    tag_t part_of(int i) {
        // This reference outlives the recursion in fill because m_parts gets its full size in the
        // constructor and never grows.
        tag_t& part = m_parts.at(static_cast<std::size_t>(i));
        if (!part) {
            part = PART_create(PART_free_file(m_folder, product(i).name, ++m_uses[product(i).name]), units());
            fill(part, product(i));
            give_number(part, product(i).number);
        }
        return part;
    }
    // Inches on either side decide, so a file in inches gives components in inches even under a
    // target in millimetres.
    int units() const { return m_units || m_model.unit == 0.0254; } // an assembly in inches gets components in inches

    const BV_model& m_model;
    const fs::path m_folder;
    const int m_units;
    std::vector<tag_t> m_parts, m_bodies; // parts by product
    std::map<std::string, int> m_uses;    // of each name: thousands may have the same
    std::set<std::string> m_numbers;
};
} // namespace

std::vector<tag_t> PART_import_step(tag_t part, const fs::path& file, void (*warn)(std::string_view),
                                    PART_goes_by goes_by) {
    const PART_part& target = PART_ask(part);
    // Opened before anything is made: an exception on the way skips keep, and the part returns to
    // what it was.
    UNDO_scope import("Import " + file.filename().string());
    const BV_model model = BV_STEP_read(file);
    std::vector<tag_t> bodies = Import(model, target).run(part, goes_by);
    import.keep();
    for (const std::string& loss : model.losses) warn("File " + file.string() + ": " + loss);
    if (model.unit == 0.0254 && !target.ask_units())
        warn("File " + file.string() + " measures in inches, and the part in millimetres");
    return bodies;
}
