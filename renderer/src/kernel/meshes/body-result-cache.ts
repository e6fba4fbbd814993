import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { isAsFineAs, type MeshTolerance } from "./mesh-tolerance.ts";
import type { TessellatedBody } from "./tessellate-body.ts";

interface Entry {
  readonly result: TessellatedBody;
  /** The result names the faces as in this list. */
  readonly faces: readonly FaceRecord[];
  readonly bytes: number;
}

const EDGE_BYTES = 200;
const FACE_BYTES = 300;

/** What a result weighs, roughly. */
function bytesOf({ geometry: { mesh, faces, edges } }: TessellatedBody): number {
  const arrays = [
    mesh.positions,
    mesh.normals,
    mesh.indices,
    mesh.triangleFaces,
    ...edges.map((edge) => edge.segments),
  ];
  return arrays.reduce(
    (bytes, array) => bytes + array.byteLength,
    EDGE_BYTES * edges.length + FACE_BYTES * faces.length,
  );
}

/** Keeps what bodies looked like, by their shapes, so that a step on one body leaves the others alone. */
export class BodyResultCache {
  readonly #budgetBytes: number;
  /** From the least to the most recently used. */
  readonly #entries = new Map<TopoDS_Shape, Entry>();
  #bytes = 0;

  constructor(budgetBytes: number) {
    this.#budgetBytes = budgetBytes;
  }

  get size(): number {
    return this.#entries.size;
  }

  get byteSize(): number {
    return this.#bytes;
  }

  find({ shape, faces }: BodyRecord, asked: MeshTolerance): TessellatedBody | undefined {
    const entry = this.#entries.get(shape);
    if (entry?.faces !== faces || !isAsFineAs(entry.result.tolerance, asked)) return undefined;
    this.#entries.delete(shape);
    this.#entries.set(shape, entry);
    return entry.result;
  }

  store({ shape, faces }: BodyRecord, result: TessellatedBody): void {
    this.drop(shape);
    const bytes = bytesOf(result);
    this.#entries.set(shape, { result, faces, bytes });
    this.#bytes += bytes;
  }

  drop(shape: TopoDS_Shape): void {
    this.#bytes -= this.#entries.get(shape)?.bytes ?? 0;
    this.#entries.delete(shape);
  }

  /** Keeps within the budget, though never at the cost of a shape in use. */
  evict(inUse: ReadonlySet<TopoDS_Shape>): void {
    for (const shape of this.#entries.keys()) {
      if (this.#bytes <= this.#budgetBytes) return;
      if (!inUse.has(shape)) this.drop(shape);
    }
  }

  clear(): void {
    this.#entries.clear();
    this.#bytes = 0;
  }
}
