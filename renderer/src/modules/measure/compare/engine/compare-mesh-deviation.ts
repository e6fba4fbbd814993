/*
 * Measures how far a body and a reference mesh depart from each other and gathers deviation
 * figures, optional heat maps, volume overlap, a score and a verdict. Both surfaces are indexed
 * first; each is then sampled against the other, and `withPeak` gets both sets of figures before
 * the verdict is drawn from their maxima. Heat maps and overlap reuse the same two indexes. The
 * abort flag is polled along the way, so a cancelled run throws instead of returning a partial
 * result.
 */
import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { vecLength } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxSize, type Box3 } from "#foundation/geometry/box3.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import { boxOfNode } from "#foundation/geometry/triangles/tree/triangle-tree.ts";

import { withPeak } from "./climb-to-peak.ts";
import { CompareCancelledError, CompareInputError } from "./compare-errors.ts";
import { IOU_RESOLUTION, SAMPLES } from "./compare-limits.ts";
import type { CompareOptions, CompareProgress, CompareResult } from "./compare-types.ts";
import { deviationStats, type Direction } from "./deviation-stats.ts";
import { departureRims, vertexDeviation } from "./heat-maps.ts";
import { stageProgress, type StageProgress } from "./stage-progress.ts";
import { refineNearRims, subdivideForHeat } from "./subdivide-for-heat.ts";
import { indexSurface } from "./surface-index.ts";
import { sampleSurface } from "./surface-points.ts";
import { voxelOverlap } from "./voxel-overlap.ts";

/**
 * The run never yields to the event loop, so `aborted` is seen to change midway only if it does so
 * by itself, as a getter can, or from within `onProgress`.
 */
interface RunOptions extends CompareOptions {
  readonly signal?: { readonly aborted: boolean };
  readonly onProgress?: CompareProgress | undefined;
}

interface Comparison {
  readonly fromBody: Direction;
  readonly fromMesh: Direction;
  /** Around both. */
  readonly box: Box3;
  readonly options: RunOptions;
}

/** How far a body departs from a reference mesh. The same input always gives the same numbers. */
export function compareMeshDeviation(body: IndexedMesh, mesh: IndexedMesh, options: RunOptions): CompareResult {
  const { tolerance, seed = 1, scanMode, onProgress } = options;
  // A NaN would slip through `<= 0` alone, hence the finite test.
  if (!Number.isFinite(tolerance) || tolerance <= 0) {
    throw new CompareInputError("The tolerance must be a positive number of millimetres");
  }
  if (body.indices.length < 3) throw new CompareInputError("The body has no triangles");
  if (mesh.indices.length < 3) throw new CompareInputError("The mesh has no triangles");

  const timingsMs = { bvh: 0, bodyToMesh: 0, meshToBody: 0, heatmap: 0, iou: 0 };
  // Adds to the timing instead of setting it, since "bvh" runs twice. The abort check follows the
  // work, so the value of a cancelled stage is dropped.
  function timed<Value>(what: keyof typeof timingsMs, work: () => Value): Value {
    const start = performance.now();
    const value = work();
    timingsMs[what] += Math.round(performance.now() - start);
    stopIfCancelled(options);
    return value;
  }

  onProgress?.(0, "Indexing the surfaces");
  const ofBody = timed("bvh", () => indexSurface(body));
  const ofMesh = timed("bvh", () => indexSurface(mesh));
  // Distances are negative inside the target, so the signs differ: a body point 0.3 outside a
  // closed mesh gives +0.3, a mesh point 0.3 outside a closed body gives -0.3.
  const fromBody: Direction = { source: ofBody, target: ofMesh, sign: 1 };
  const fromMesh: Direction = { source: ofMesh, target: ofBody, sign: -1 };
  const box = boxAround([...boxOfNode(ofBody.tree, 0), ...boxOfNode(ofMesh.tree, 0)]);
  const comparison = { fromBody, fromMesh, box, options };

  // The seed becomes an unsigned 32-bit integer, and 0 becomes 1. Both directions draw from this
  // one generator, so swapping the order of the two measurements would change the samples.
  const random = seededRandom(seed >>> 0 || 1);
  const measure = (direction: Direction, from: number, label: string) => {
    const samples = sampleSurface(direction.source.mesh, limited(options.samples, SAMPLES), random);
    return deviationStats(direction, samples, tolerance, stage(options, from, 0.3, label));
  };
  const triedOnBody = timed("bodyToMesh", () => measure(fromBody, 0.1, "Body against the mesh"));
  const triedOnMesh = timed("meshToBody", () => measure(fromMesh, 0.4, "Mesh against the body"));
  // Each call needs the figures of both directions, so neither can run before both are measured.
  // This time is counted in no timing.
  const bodyToMesh = withPeak(fromBody, triedOnBody, triedOnMesh);
  const meshToBody = withPeak(fromMesh, triedOnMesh, triedOnBody);
  // A direction whose peak is within the tolerance has no rims worth refining.
  const departing = [
    ...(bodyToMesh.max > tolerance ? [fromBody] : []),
    ...(meshToBody.max > tolerance ? [fromMesh] : []),
  ];
  // Takes the mesh as it was given, not the welded one, so that the values match the caller's
  // vertices.
  const heat = timed("heatmap", () => heatMaps(comparison, mesh, departing));
  onProgress?.(0.85, "Volume overlap");
  const overlap = timed("iou", () => volumeOverlap(comparison));

  const hausdorff = Math.max(bodyToMesh.max, meshToBody.max);
  // An overlap that was not computed counts as 1 and leaves the share alone. Shares of 0.9 and 0.8
  // with an overlap of 0.9 give 0.85 * 0.9 = 0.765, a score of 76.5. In scan mode the uncovered
  // part of the body must not count, so only the mesh's side does.
  const share = scanMode ? meshToBody.within : ((bodyToMesh.within + meshToBody.within) / 2) * (overlap.iou ?? 1);
  const result: CompareResult = {
    tolerance,
    bodyToMesh,
    meshToBody,
    hausdorff,
    ...overlap,
    bodyVolume: signedVolume(ofBody.mesh),
    meshVolume: signedVolume(ofMesh.mesh),
    score: Math.round(1000 * share) / 10,
    pass: (scanMode ? meshToBody.max : hausdorff) <= tolerance,
    ...(scanMode && { scanMode, coverage: bodyToMesh.within }),
    bodyClosed: ofBody.closed,
    meshClosed: ofMesh.closed,
    ...heat,
    timingsMs,
  };
  onProgress?.(1, "Done");
  return result;
}

/**
 * Rounds first and clamps after, so a request beyond the limits is pulled in, not refused.
 */
const limited = (value: number | undefined, limits: typeof SAMPLES): number =>
  Math.min(limits.maximum, Math.max(limits.minimum, Math.round(value ?? limits.default)));

function stopIfCancelled({ signal }: RunOptions): void {
  if (signal?.aborted) throw new CompareCancelledError();
}

/**
 * Maps a stage's own share onto its slice of the whole: from 0.4 with width 0.3, 1024 of 2048
 * items report 0.55. Cancelling takes effect only at these reports.
 */
const stage = (options: RunOptions, from: number, width: number, label: string): StageProgress =>
  stageProgress((share) => {
    stopIfCancelled(options);
    options.onProgress?.(from + width * share, label);
  });

function heatMaps(
  { fromBody, fromMesh, box, options }: Comparison,
  mesh: IndexedMesh,
  departing: readonly Direction[],
) {
  const { tolerance, heatEdge = 0, bodyHeatmap, meshHeatmap } = options;
  if (!bodyHeatmap && !meshHeatmap) return {};
  // A hundredth of the diagonal of the joint box: 30 by 40 by 0 gives 50, so an edge of 0.5.
  const edge = heatEdge === "auto" ? vecLength(boxSize(box)) / 100 : heatEdge;
  const rims = heatEdge === "auto" && departing.length > 0 ? departureRims(departing, tolerance) : null;
  // The even split comes first and the rims refine its outcome. The splitting itself reports no
  // progress, hence the abort check in between.
  const subdivided = (coarse: IndexedMesh): IndexedMesh => {
    const even = subdivideForHeat(coarse, edge);
    stopIfCancelled(options);
    return rims ? refineNearRims(even, rims, tolerance / 2) : even;
  };
  const bodyHeatMesh = bodyHeatmap && edge > 0 ? subdivided(bodyHeatmap) : undefined;
  const meshHeatMesh = meshHeatmap && edge > 0 ? subdivided(mesh) : undefined;
  // The two maps share the slice from 0.7 to 0.85, where the overlap begins; a map that is not
  // wanted gets no width.
  const bodyWidth = bodyHeatmap ? (meshHeatmap ? 0.07 : 0.15) : 0;
  const onBody = stage(options, 0.7, bodyWidth, "Heat map");
  const onMesh = stage(options, 0.7 + bodyWidth, 0.15 - bodyWidth, "Heat map");
  return {
    ...(bodyHeatmap && { bodyVertexDeviation: vertexDeviation(bodyHeatMesh ?? bodyHeatmap, fromBody, onBody) }),
    ...(meshHeatmap && { meshVertexDeviation: vertexDeviation(meshHeatMesh ?? mesh, fromMesh, onMesh) }),
    ...(bodyHeatMesh && { bodyHeatMesh }),
    ...(meshHeatMesh && { meshHeatMesh }),
  };
}

function volumeOverlap({ fromBody, box, options }: Comparison): Pick<CompareResult, "iou" | "iouVoxel" | "iouNote"> {
  const { source: body, target: mesh } = fromBody;
  const none = { iou: null, iouVoxel: null };
  const resolution = limited(options.iouResolution, IOU_RESOLUTION);
  if (options.scanMode) return { ...none, iouNote: "Not computed (scanMode: one-sided partial scan)" };
  if (resolution === 0) return { ...none, iouNote: "Not computed (iouResolution 0)" };
  // Must precede the two single cases, or two open surfaces would be blamed on one.
  if (!body.closed && !mesh.closed) return { ...none, iouNote: "Not computed: the body and the mesh are not closed" };
  if (!mesh.closed) return { ...none, iouNote: "Not computed: the mesh is not closed" };
  if (!body.closed) return { ...none, iouNote: "Not computed: the body's tessellation is not closed" };
  // The longest side decides: 120 at a resolution of 60 gives voxels of 2. Zero has already
  // returned above.
  const iouVoxel = Math.max(...boxSize(box)) / resolution;
  // Checks for cancelling only; the caller's progress stays at 0.85 meanwhile.
  const checkpoint = stageProgress(() => stopIfCancelled(options));
  const iou = voxelOverlap([body.tree, mesh.tree], box, iouVoxel, checkpoint);
  return iou === null ? { ...none, iouNote: "Not computed: thinner than a voxel" } : { iou, iouVoxel };
}
