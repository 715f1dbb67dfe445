// What the registry of file formats knows of the FBX format: how its readers and writers are created,
// described, and which options they add.
#pragma once

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/fbxreader.h"
#include "fbxsdk/fileio/fbxwriter.h"

namespace fbxsdk {

// The reader for the version of the importer's source; null when no reader takes it.
FbxReader* CreateFBXReader(FbxManager& manager, FbxImporter& importer, int subId, int pluginId);
void* GetInfoReader_FBX(FbxReader::EInfoRequest request, int subId);

// Sub-id 0 writes binary, 1 ASCII and 2 encrypted files.
FbxWriter* CreateWriter_FBX_7(FbxManager& manager, FbxExporter& exporter, int subId, int pluginId);
void* GetInfoWriter_FBX_7(FbxWriter::EInfoRequest request, int subId);

// Listed for their ids and version names only: the library writes no FBX 6 files.
FbxWriter* CreateWriter_FBX_6(FbxManager& manager, FbxExporter& exporter, int subId, int pluginId);
void* GetInfoWriter_FBX_6(FbxWriter::EInfoRequest request, int subId);

void FillFbxReaderIOSettings(FbxIOSettings& settings);
void FillFbxWriterIOSettings(FbxIOSettings& settings);

}  // namespace fbxsdk
