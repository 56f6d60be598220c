// Counts who holds an object of the kernel library. The library does so with locks, for several threads; but only one
// thread of a process ever works with it, so plain numbers will do. It finds these functions here, before its own.
#include <Standard_Transient.hxx>

void Standard_Transient::IncrementRefCounter() const { myRefCount_ = myRefCount_ + 1; }
Standard_Integer Standard_Transient::DecrementRefCounter() const {
    const Standard_Integer left = myRefCount_ - 1;
    myRefCount_ = left;
    return left;
}
