import type { Bnd_Box } from "replicad-opencascadejs";

import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { Box3 } from "#foundation/geometry/box3.ts";
import { libraryBoxOf } from "#kernel/library/geometry/boxes.ts";
import { staysWithin } from "#kernel/library/geometry/stays-within.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import type { ValidityMode } from "#kernel/topology/shape-info.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { FaceMemo } from "./face-memo.ts";
import { volumeBelowPatch } from "./patch-volume.ts";
import { isClosed } from "./solid-validity.ts";

const EMPTY_BOUNDS: Box3 = [
  [Infinity, Infinity, Infinity],
  [-Infinity, -Infinity, -Infinity],
];
/** Two points nearer than this are one to the library, so a face that reaches this much further adds nothing. */
const CONFUSION = 1e-7;
const VOLUME_PRECISION = 1e-9;
/** Splines take three times as long to pass the finer test, and differ only in the fourteenth digit for it. */
const SPLINE_VOLUME_PRECISION = 1e-7;
/** Errors below this part of the space that a face could bound aren't worth finding. */
const NEGLIGIBLE_VOLUME = 1e-10;

/** What was measured of one face; every entry is filled on first use. */
interface FaceMetrics {
  box?: Box3;
  /** What the face adds to the volume of a shape in which it looks this way. */
  volumeForward?: number;
  volumeReversed?: number;
  valid?: boolean;
}

/** Measures shapes face by face, so that after an edit only the new faces cost anything. */
export class FaceMetricsCache {
  readonly #oc: Oc;
  readonly #memo: FaceMemo<FaceMetrics>;

  constructor(oc: Oc) {
    this.#oc = oc;
    this.#memo = new FaceMemo(oc);
  }

  /** The empty box, from +∞ to −∞, for a shape without faces. */
  bounds({ faces }: TopologyIndex): Box3 {
    const unmeasured = [];
    let bounds = EMPTY_BOUNDS;
    for (const face of faces) {
      const metrics = this.#of(face);
      if (metrics.box) bounds = union(bounds, metrics.box);
      else unmeasured.push({ face, metrics, box: this.#roughBox(face) });
    }
    // An exact box can cost a thousand times a rough one. Beginning with the largest faces spares most of the others.
    for (const { face, metrics, box } of unmeasured.toSorted((a, b) => extent(b.box) - extent(a.box))) {
      if (contains(bounds, box) || staysWithin(this.#oc, face, bounds, box, CONFUSION)) continue;
      metrics.box = this.#exactBox(face);
      bounds = union(bounds, metrics.box);
    }
    return bounds;
  }

  /** Right for a closed shape; meaningless or negative for an open one or one that is inside out. */
  volume({ faces }: TopologyIndex): number {
    let volume = 0;
    for (const face of faces) {
      const metrics = this.#of(face);
      volume +=
        face.Orientation() === "TopAbs_REVERSED"
          ? (metrics.volumeReversed ??= this.#volumeBelow(face))
          : (metrics.volumeForward ??= this.#volumeBelow(face));
    }
    return volume;
  }

  valid(shape: TopoDS_Shape, topology: TopologyIndex, mode: ValidityMode): boolean {
    return this.#facesPass(shape, topology, mode) && isClosed(this.#oc, topology);
  }

  /** Drops the faces that were not used for longest, when there are more than the limit. */
  evict(limit: number): void {
    if (this.#memo.size <= limit) return;
    while (this.#memo.size > 0.8 * limit) this.#memo.dropOldest();
  }

  clear(): void {
    this.#memo.clear();
  }

  #facesPass(shape: TopoDS_Shape, { faces }: TopologyIndex, mode: ValidityMode): boolean {
    if (mode === "full") {
      // A shape may fail as a whole though each of its faces is sound, so only success says something about them.
      if (!isValidShape(this.#oc, shape, (face) => this.#memo.get(face)?.valid === true)) return false;
      for (const face of faces) this.#of(face).valid = true;
      return true;
    }
    return faces.every((face) => {
      const metrics = this.#of(face);
      if (mode === "faces") metrics.valid ??= isValidShape(this.#oc, face);
      return metrics.valid !== false;
    });
  }

  #of(face: TopoDS_Face): FaceMetrics {
    const known = this.#memo.get(face);
    if (known) return known;
    const metrics: FaceMetrics = {};
    this.#memo.set(face, metrics);
    return metrics;
  }

  #roughBox(face: TopoDS_Face): Box3 {
    return cornersOf(libraryBoxOf(this.#oc, face));
  }

  #exactBox(face: TopoDS_Face): Box3 {
    const box = new this.#oc.Bnd_Box();
    this.#oc.BRepBndLib.AddOptimal(face, box, false, false);
    return cornersOf(box);
  }

  /**
   * The volume between the face and the plane z = 0; over a closed shape these add up to what it encloses. The library's
   * precision is relative: below an upright wall, or a face that lies on the plane, there is nothing but rounding errors,
   * and the search for digits of those takes minutes.
   */
  #volumeBelow(face: TopoDS_Face): number {
    const first = this.#integrateBelow(face, Infinity);
    const size = Math.abs(first.volume);
    const isSpline = new this.#oc.BRepAdaptor_Surface(face, false).GetType() === "GeomAbs_BSplineSurface";
    const precision = isSpline ? SPLINE_VOLUME_PRECISION : VOLUME_PRECISION;
    if (first.error <= precision * size) return first.volume;
    const box = this.#roughBox(face);
    const space = extent(box) ** 2 * (extent(box) + Math.max(...box.map(([, , z]) => Math.abs(z))));
    if (first.error <= NEGLIGIBLE_VOLUME * space) return first.volume;
    const worthwhile = Math.max(precision, (NEGLIGIBLE_VOLUME * space) / size);
    return volumeBelowPatch(this.#oc, face, worthwhile) ?? this.#integrateBelow(face, worthwhile).volume;
  }

  #integrateBelow(face: TopoDS_Face, precision: number): { readonly volume: number; readonly error: number } {
    const oc = this.#oc;
    const ground = new oc.gp_Pln(new oc.gp_Pnt(0, 0, 0), new oc.gp_Dir(0, 0, 1));
    const properties = new oc.GProp_GProps();
    const error = oc.BRepGProp.VolumePropertiesGK(
      face,
      properties,
      ground,
      precision,
      false,
      true,
      false,
      false,
      false,
    );
    const volume = properties.Mass();
    // It is relative, except for volumes of next to nothing.
    return { volume, error: error * Math.max(1, Math.abs(volume)) };
  }
}

function cornersOf(box: Bnd_Box): Box3 {
  if (box.IsVoid()) return EMPTY_BOUNDS;
  // Without the margin that the library adds around every shape.
  box.SetGap(0);
  return [
    [box.GetXMin(), box.GetYMin(), box.GetZMin()],
    [box.GetXMax(), box.GetYMax(), box.GetZMax()],
  ];
}

const union = ([minA, maxA]: Box3, [minB, maxB]: Box3): Box3 => [
  [Math.min(minA[0], minB[0]), Math.min(minA[1], minB[1]), Math.min(minA[2], minB[2])],
  [Math.max(maxA[0], maxB[0]), Math.max(maxA[1], maxB[1]), Math.max(maxA[2], maxB[2])],
];

const contains = ([minA, maxA]: Box3, [minB, maxB]: Box3): boolean =>
  minB.every((value, axis) => value >= (minA[axis] ?? 0) - CONFUSION) &&
  maxB.every((value, axis) => value <= (maxA[axis] ?? 0) + CONFUSION);

/** The length of the diagonal. */
export const extent = ([min, max]: Box3): number => vecDistance(max, min);
