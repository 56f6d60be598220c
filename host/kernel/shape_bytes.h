// Inside of host/kernel: a shape as bytes, and back.
#pragma once
#include <TopoDS_Shape.hxx>
#include <string>

namespace KYR::Kernel {
std::string write_shape(const TopoDS_Shape&);
TopoDS_Shape read_shape(const std::string&); // 202 when it holds none
} // namespace KYR::Kernel
