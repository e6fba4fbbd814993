/*
 * Wires up what measures and meshes bodies straight from the CAD library, without opening a
 * session. The measures and the mesh results reach topology indexes through the same topologyOf,
 * and share one cache of face metrics. Both libraries are loaded once and reused by later
 * workshops, while the caches are new for each workshop.
 */
import { loadMeshLibrary, type MeshLibrary } from "#kernel/library/mesh-library.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { FaceMetricsCache } from "#kernel/measures/face-metrics-cache.ts";
import { ShapeMeasures } from "#kernel/measures/shape-measures.ts";
import { BodyResults, type BodyResultOptions } from "#kernel/meshes/body-results.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { describeFace } from "#kernel/naming/describe-face.ts";
import { edgeKeysFromFaces } from "#kernel/naming/edge-keys.ts";
import { buildTopologyIndex } from "#kernel/topology/build-topology-index.ts";
import { ShapeInfos } from "#kernel/topology/shape-info.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { loadKernelLibrary } from "./kernel-library.ts";

/**
 * Holds the promise and not the library, so that workshops opened at the same time share one load.
 */
let meshLibrary: Promise<MeshLibrary> | undefined;

/** What a kernel session needs to measure and mesh bodies, without the history around it. */
export interface BodyWorkshop {
  readonly oc: Oc;
  readonly topologyOf: (shape: TopoDS_Shape) => TopologyIndex;
  readonly metrics: FaceMetricsCache;
  readonly measures: ShapeMeasures;
  readonly results: BodyResults;
  /** A body with that shape, whose faces are called "face 0" and so on. */
  readonly body: (id: string, shape: TopoDS_Shape) => BodyRecord;
}

export async function openBodyWorkshop(options?: BodyResultOptions): Promise<BodyWorkshop> {
  const oc = await loadKernelLibrary();
  meshLibrary ??= loadMeshLibrary();
  const infos = new ShapeInfos();
  // Builds the index on the first request and keeps it in the shape's info, where the next request
  // finds it.
  const topologyOf = (shape: TopoDS_Shape): TopologyIndex =>
    (infos.of(shape).topology ??= buildTopologyIndex(oc, shape));
  const metrics = new FaceMetricsCache(oc);
  const measures = new ShapeMeasures(infos, metrics, topologyOf);
  const services = {
    oc,
    triangulate: (await meshLibrary).triangulate,
    topologyOf,
    edgeKeysOf: (body: BodyRecord) => edgeKeysFromFaces(topologyOf(body.shape), body.faces),
    measures,
    // Runs the work at once and hands back its result; the phase is ignored, so nothing is timed.
    timed: <Result>(_phase: string, run: () => Result): Result => run(),
  };
  return {
    oc,
    topologyOf,
    metrics,
    measures,
    results: new BodyResults(services, metrics, options),
    // Faces follow the order of the topology index, so "face 2" is the third face there.
    body: (id, shape) => ({
      id,
      name: id,
      color: "#B8BCC2",
      createdBy: "step",
      shape,
      faces: topologyOf(shape).faces.map((face, index) =>
        Object.assign({ key: `face ${index}`, aliases: [] }, describeFace(oc, face)),
      ),
    }),
  };
}
