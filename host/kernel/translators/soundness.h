// Inside of host/kernel/translators: whether a file can be translated without harm, and what got lost on the way.
#pragma once
#include "host/kernel/translators/product_tree.h"

bool is_damaged(const Session&);
bool has_absurd_numbers(const Handle(Interface_InterfaceModel) &);
bool is_out_of_bounds(const BV_product&);
void add_losses(std::vector<std::string>&, const std::vector<Session>&);
