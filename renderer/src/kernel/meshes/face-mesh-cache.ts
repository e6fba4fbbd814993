import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { FaceMemo } from "#kernel/measures/face-memo.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import type { FaceMesh } from "./face-mesh.ts";

/** By what a face is known that the library has made anew. */
export interface FaceLook {
  readonly record: FaceRecord;
  /** In the order of the topology index. */
  readonly edges: readonly EdgeGeometry[];
}

interface Entry {
  readonly mesh: FaceMesh;
  /** Which way the face looked. */
  readonly orientation: string;
  readonly look: FaceLook;
}

/** What an entry weighs beside its arrays. */
const ENTRY_BYTES = 96;

const bytesOf = ({ positions, normals, indices, borders }: FaceMesh): number =>
  borders.reduce(
    (bytes, border) => bytes + border.byteLength,
    ENTRY_BYTES + positions.byteLength + normals.byteLength + indices.byteLength,
  );

/** Planes and cylinders are meshed from their edges, which takes no longer than to look for them. */
const isWorthwhile = ({ record }: FaceLook): boolean => record.surface !== "plane" && record.surface !== "cylinder";

const placeOf = ({ record: { key, centroid, area } }: FaceLook): string => `${key} ${area} ${centroid.join(" ")}`;

const isSamePoint = (a: Vec3, b: Vec3): boolean => a.every((value, axis) => value === b[axis]);

const isSameEdge = (a: EdgeGeometry, b: EdgeGeometry | undefined): boolean =>
  a.curve === b?.curve && a.length === b.length && a.radius === b.radius && isSamePoint(a.midpoint, b.midpoint);

/** Keeps the triangles of faces, so that an edit only costs the meshing of what it changed. */
export class FaceMeshCache {
  readonly #memo: FaceMemo<Entry>;
  /** The latest one at each place. */
  readonly #byPlace = new Map<string, Entry>();
  readonly #budgetBytes: number;
  #bytes = 0;

  constructor(oc: Oc, budgetBytes: number) {
    this.#memo = new FaceMemo(oc);
    this.#budgetBytes = budgetBytes;
  }

  get size(): number {
    return this.#memo.size;
  }

  get byteSize(): number {
    return this.#bytes;
  }

  find(face: TopoDS_Face): FaceMesh | undefined {
    const entry = this.#memo.get(face);
    return entry?.orientation === face.Orientation() ? entry.mesh : undefined;
  }

  /** A boolean also makes faces anew that it only touches: while an extrusion is dragged, the same ones each time. */
  findAlike(face: TopoDS_Face, look: FaceLook): FaceMesh | undefined {
    const entry = isWorthwhile(look) ? this.#byPlace.get(placeOf(look)) : undefined;
    if (entry?.orientation !== face.Orientation() || entry.look.edges.length !== look.edges.length) return undefined;
    return look.edges.every((edge, index) => isSameEdge(edge, entry.look.edges[index])) ? entry.mesh : undefined;
  }

  store(face: TopoDS_Face, mesh: FaceMesh, look: FaceLook): void {
    const entry = { mesh, orientation: face.Orientation(), look };
    const replaced = this.#memo.set(face, entry);
    this.#bytes += bytesOf(mesh) - (replaced ? bytesOf(replaced.mesh) : 0);
    if (isWorthwhile(look)) this.#byPlace.set(placeOf(look), entry);
  }

  /** Drops the faces that were not used for longest, when there are more than the limit or than fit in the budget. */
  evict(limit: number): void {
    if (this.#bytes <= this.#budgetBytes && this.size <= limit) return;
    while (this.#bytes > 0.8 * this.#budgetBytes || this.size > 0.8 * limit) {
      const dropped = this.#memo.dropOldest();
      if (!dropped) return;
      this.#bytes -= bytesOf(dropped.mesh);
      const place = placeOf(dropped.look);
      if (this.#byPlace.get(place) === dropped) this.#byPlace.delete(place);
    }
  }

  clear(): void {
    this.#memo.clear();
    this.#byPlace.clear();
    this.#bytes = 0;
  }
}
