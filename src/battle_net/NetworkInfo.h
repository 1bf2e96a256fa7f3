#pragma once

#include <array>

namespace Vexnet {

// What the client knows about the quality of its connection.
class NetworkInfo {
public:
    // The last 29 samples, also in sorted order.
    class Timings {
    public:
        void Add(int timing);
        void RemoveFirst();
        void Modify(int delta);
        void Clear();

        int Count() const { return _count; }
        int Average() const;
        int Median() const; // the upper one of two
        int First20() const;
        int Deviation() const;

    private:
        static constexpr int Size = 30;

        int _count = 0;
        std::array<int, Size> _timings{};
        std::array<int, Size> _sortedTimings{};
        float _sum = 0;
    };

    class TrafficInfo {
    public:
        void AddPacketInfo(int packetSize);
        void Update(float deltaTime);
        void Clear() {
            TotalAmount = 0;
            Silence = 0;
        }

        float TrafficPerSecond = 0; // in bytes
        float Silence = 0;          // seconds since the last packet
        int TotalAmount = 0;

    private:
        static constexpr float _updateRate = 2;

        int _packetsSize = 0;
        float _deltaTime = 0;
    };

    void Init();

    TrafficInfo& InTraffic() { return _inTraffic; }
    TrafficInfo& OutTraffic() { return _outTraffic; }
    // Of a round trip, in ms.
    Timings& Latency() { return _latency; }
    // By how much the server's clock is ahead, in ms.
    Timings& Delay() { return _delay; }
    // How many packets wait for the local clock.
    Timings& PacketsCount() { return _packetsCount; }

    bool BadConnection() const;

private:
    TrafficInfo _inTraffic;
    TrafficInfo _outTraffic;
    Timings _latency;
    Timings _delay;
    Timings _packetsCount;
};

} // namespace Vexnet
