#pragma once

namespace Vexnet {

// Who joins a running match is told how everything stands. While a component takes over the first state that it hears
// of, what follows from that happened before: it is neither seen nor heard happening again.
class CatchUp {
public:
    explicit CatchUp(bool isFirstState);
    ~CatchUp();
    CatchUp(const CatchUp&) = delete;
    CatchUp& operator=(const CatchUp&) = delete;

    static bool IsRunning();

private:
    bool _before;
};

} // namespace Vexnet
