// What the owners of both ends of a connection are told when it is made or cut (FbxObject::ConnectNotify).
// Both get the same event.
#pragma once

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

class FbxConnectEvent {
public:
    enum EType : int {
        eConnectRequest = 0,  // a false answer refuses it
        eConnect = 1,         // about to connect
        eConnected = 2,
        eDisconnectRequest = 3,  // a false answer refuses it
        eDisconnect = 4,         // about to disconnect
        eDisconnected = 5
    };

    // Which side the operation was called on.
    enum EDirection : int {
        eConnectSrc = 0,  // the destination's ConnectSrc... or DisconnectSrc...
        eConnectDst = 1   // the source's ConnectDst... or DisconnectDst...
    };

    FbxConnectEvent(EType type, EDirection direction, const FbxProperty& source,
                    const FbxProperty& destination)
        : mType(type), mDirection(direction), mSrc(source), mDst(destination) {}

    EType GetType() const { return mType; }
    EDirection GetDirection() const { return mDirection; }
    const FbxProperty& GetSrc() const { return mSrc; }
    const FbxProperty& GetDst() const { return mDst; }

private:
    EType mType;
    EDirection mDirection;
    FbxProperty mSrc;
    FbxProperty mDst;
};

}  // namespace fbxsdk
