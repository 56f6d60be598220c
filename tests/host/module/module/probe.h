// What the test asks of the module that it loads.
#pragma once
struct Probe {
    virtual int ask_initializations() = 0;
    virtual void fail() = 0;

  protected:
    ~Probe() = default;
};
