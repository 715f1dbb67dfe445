/*
 * Expands the header's two format lists into function definitions: a create function that returns
 * null for whatever arguments it gets, and an information function that answers with the format's
 * extension or description through DescribeFormat.
 */
#include "fbxsdk/fileio/fbxotherformats.h"

namespace fbxsdk {

namespace {

// The answer to a request of the registry, as a list with one item.
void* DescribeFormat(int request, const char* const* extensions, const char* const* descriptions) {
    // Writers pass their own request type as a number, so both classes must give these two
    // requests the same values.
    if (request == FbxReader::eInfoExtension) return const_cast<const char**>(extensions);
    if (request == FbxReader::eInfoDescriptions) return const_cast<const char**>(descriptions);
    return nullptr;
}

}  // namespace

// The arrays are static because the caller gets a pointer to them that has to outlive the call.
#define FBX_DEFINE_FORMAT(Product, Partner, create, info, extension, description) \
    Product* create(FbxManager&, Partner&, int, int) {                            \
        return nullptr;                                                           \
    }                                                                             \
    void* info(Product::EInfoRequest request, int) {                              \
        static const char* const kExtensions[] = {extension, nullptr};            \
        static const char* const kDescriptions[] = {description, nullptr};        \
        return DescribeFormat(request, kExtensions, kDescriptions);               \
    }
#define FBX_DEFINE_READER(...) FBX_DEFINE_FORMAT(FbxReader, FbxImporter, __VA_ARGS__)
#define FBX_DEFINE_WRITER(...) FBX_DEFINE_FORMAT(FbxWriter, FbxExporter, __VA_ARGS__)
FBX_OTHER_READERS(FBX_DEFINE_READER)
FBX_OTHER_WRITERS(FBX_DEFINE_WRITER)

}  // namespace fbxsdk
