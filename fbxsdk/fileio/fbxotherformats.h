// The formats that are listed for their ids, names and extensions, but that the library neither reads nor
// writes: their readers and writers can't be created. X(create function, information function, extension,
// description)
#pragma once

#include "fbxsdk/fileio/fbxreader.h"
#include "fbxsdk/fileio/fbxwriter.h"

// Each row hands its four fields to the macro given as X, so the declarations below and the
// definitions in the source file come from the same text and can't drift apart. Both function
// names are spelled out because they follow no single pattern: Collada and Alembic have the word
// Info after the format's name, the others before it. A row added after the last one needs a
// backslash at the end of the ZIP row.
#define FBX_OTHER_READERS(X)                                                                               \
    X(CreateDXFReader, GetInfoDXFReader, "dxf", "DXF (*.dxf)")                                             \
    X(CreateOBJReader, GetInfoOBJReader, "obj", "OBJ (*.obj)")                                             \
    X(Create3DSReader, GetInfo3DSReader, "3ds", "3DS (*.3ds)")                                             \
    X(CreateDAEColladaReader, GetDAEColladaInfoReader, "dae", "Collada DAE (*.dae)")                       \
    X(CreateAlembicReader, GetAlembicInfoReader, "abc", "Alembic ABC (*.abc)")                             \
    X(CreateBiovisionBVHReader, GetInfoBiovisionBVHReader, "bvh", "Biovision BVH (*.bvh)")                 \
    X(CreateMotionAnalysisHTRReader, GetInfoMotionAnalysisHTRReader, "htr", "Motion Analysis HTR (*.htr)") \
    X(CreateMotionAnalysisTRCReader, GetInfoMotionAnalysisTRCReader, "trc", "Motion Analysis TRC (*.trc)") \
    X(CreateAcclaimASFReader, GetInfoAcclaimASFReader, "asf", "Acclaim ASF (*.asf)")                       \
    X(CreateAcclaimAMCReader, GetInfoAcclaimAMCReader, "amc", "Acclaim AMC (*.amc)")                       \
    X(CreateViconC3DReader, GetInfoViconC3DReader, "c3d", "Vicon C3D (*.c3d)")                             \
    X(CreateAdaptiveOpticsAOAReader, GetInfoAdaptiveOpticsAOAReader, "aoa", "Adaptive Optics AOA (*.aoa)") \
    X(CreateSuperfluoMCDReader, GetInfoSuperfluoMCDReader, "mcd", "Superfluo MCD (*.mcd)")                 \
    X(CreateZIPReader, GetInfoZIPReader, "zip", "(*.zip)")

// Shorter than the list of readers: 3DS, Alembic and ZIP have no row here, so no writer functions
// exist for them.
#define FBX_OTHER_WRITERS(X)                                                                               \
    X(CreateDXFWriter, GetInfoDXFWriter, "dxf", "DXF (*.dxf)")                                             \
    X(CreateOBJWriter, GetInfoOBJWriter, "obj", "OBJ (*.obj)")                                             \
    X(CreateDAEColladaWriter, GetDAEColladaInfoWriter, "dae", "Collada DAE (*.dae)")                       \
    X(CreateBiovisionBVHWriter, GetInfoBiovisionBVHWriter, "bvh", "Biovision BVH (*.bvh)")                 \
    X(CreateMotionAnalysisHTRWriter, GetInfoMotionAnalysisHTRWriter, "htr", "Motion Analysis HTR (*.htr)") \
    X(CreateMotionAnalysisTRCWriter, GetInfoMotionAnalysisTRCWriter, "trc", "Motion Analysis TRC (*.trc)") \
    X(CreateAcclaimASFWriter, GetInfoAcclaimASFWriter, "asf", "Acclaim ASF (*.asf)")                       \
    X(CreateAcclaimAMCWriter, GetInfoAcclaimAMCWriter, "amc", "Acclaim AMC (*.amc)")                       \
    X(CreateViconC3DWriter, GetInfoViconC3DWriter, "c3d", "Vicon C3D (*.c3d)")                             \
    X(CreateAdaptiveOpticsAOAWriter, GetInfoAdaptiveOpticsAOAWriter, "aoa", "Adaptive Optics AOA (*.aoa)") \
    X(CreateSuperfluoMCDWriter, GetInfoSuperfluoMCDWriter, "mcd", "Superfluo MCD (*.mcd)")

namespace fbxsdk {

// Takes the extension and the description without using them, since X must accept all four fields
// of a row. The DXF row becomes the declarations of CreateDXFReader and GetInfoDXFReader. The
// parameter types must stay equal to those of the definitions; otherwise the definition would be
// an overload and calls to the declared function wouldn't link.
#define FBX_DECLARE_READER(create, info, extension, description)                            \
    FbxReader* create(FbxManager& manager, FbxImporter& importer, int subId, int pluginId); \
    void* info(FbxReader::EInfoRequest request, int subId);
// The same for writers, with an exporter in place of the importer.
#define FBX_DECLARE_WRITER(create, info, extension, description)                            \
    FbxWriter* create(FbxManager& manager, FbxExporter& exporter, int subId, int pluginId); \
    void* info(FbxWriter::EInfoRequest request, int subId);
// The lists stay defined after this because the source file expands them again; the two helper
// macros have done their work and are removed.
FBX_OTHER_READERS(FBX_DECLARE_READER)
FBX_OTHER_WRITERS(FBX_DECLARE_WRITER)
#undef FBX_DECLARE_READER
#undef FBX_DECLARE_WRITER

}  // namespace fbxsdk
