#include "components/aw/Base/Utility/awUtilInitializer.h"
#include "components/aw/os/awOSFile.h"
#include "fbxsdk/base/fbximmortal.h"

namespace awOS {

using awString::IString;

namespace {

class FileFactoryImpl : public FileFactory {
public:
    File* getFile(const IString& name) override {
        FileTransport* transport = getFileFactory().getFileTransport(name);
        return transport ? new File(transport) : nullptr;
    }

    FileTransport* getFileTransport(const IString& name) override {
        for (FileTransportFactory* factory : mFactories)
            if (FileTransport* transport = factory->create(name)) return transport;
        return mLocal.create(name);
    }

    void registerTransport(FileTransportFactory* factory) override { mFactories.push_back(factory); }

private:
    std::vector<FileTransportFactory*> mFactories;
    LocalFileTransportFactory mLocal;
};

class FileFactoryInitializer : public awUtil::Initializer {
public:
    awUtil::Error initialize() override {
        FileFactory::getFileFactory();
        return awUtil::Error();
    }
};

FileFactoryInitializer fileFactoryInitializer;

}  // namespace

FileFactory& FileFactory::getFileFactory() {
    static fbxsdk::FbxImmortal<FileFactoryImpl> factory;
    return *factory;
}

}  // namespace awOS
