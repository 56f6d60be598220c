// Inside of host/kernel/translators: the products of a file with their bodies, names and places, also those that are
// mirrored, or told twice.
#pragma once
#include "host/kernel/exchange.h"
#include <STEPCAFControl_Reader.hxx>
#include <TDF_LabelSequence.hxx>
#include <XSControl_WorkSession.hxx>

using Session = Handle(XSControl_WorkSession); // one for each file
BV_model ReadProducts(const TDF_LabelSequence& free, const std::vector<Session>&, STEPCAFControl_Reader&);
