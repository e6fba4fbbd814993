import type { Oc, TopoDS_Face } from "../library/oc.ts";
import { FaceMemo } from "../measures/face-memo.ts";

import type { FaceMesh } from "./face-mesh.ts";

interface Entry {
  readonly mesh: FaceMesh;
  /** Which way the face looked. */
  readonly orientation: string;
}

/** What an entry weighs beside its arrays. */
const ENTRY_BYTES = 96;

const bytesOf = ({ positions, normals, indices, borders }: FaceMesh): number =>
  borders.reduce(
    (bytes, border) => bytes + border.byteLength,
    ENTRY_BYTES + positions.byteLength + normals.byteLength + indices.byteLength,
  );

/** Keeps the triangles of faces, so that an edit only costs the meshing of what it changed. */
export class FaceMeshCache {
  private readonly memo: FaceMemo<Entry>;
  private readonly budgetBytes: number;
  private bytes = 0;

  constructor(oc: Oc, budgetBytes: number) {
    this.memo = new FaceMemo(oc);
    this.budgetBytes = budgetBytes;
  }

  get size(): number {
    return this.memo.size;
  }

  get byteSize(): number {
    return this.bytes;
  }

  find(face: TopoDS_Face): FaceMesh | undefined {
    const entry = this.memo.get(face);
    return entry?.orientation === face.Orientation() ? entry.mesh : undefined;
  }

  store(face: TopoDS_Face, mesh: FaceMesh): void {
    const replaced = this.memo.set(face, { mesh, orientation: face.Orientation() });
    this.bytes += bytesOf(mesh) - (replaced ? bytesOf(replaced.mesh) : 0);
  }

  /** Drops the faces that were not used for longest, when there are more than the limit or than fit in the budget. */
  evict(limit: number): void {
    if (this.bytes <= this.budgetBytes && this.size <= limit) return;
    while (this.bytes > 0.8 * this.budgetBytes || this.size > 0.8 * limit) {
      const dropped = this.memo.dropOldest();
      if (!dropped) return;
      this.bytes -= bytesOf(dropped.mesh);
    }
  }

  clear(): void {
    this.memo.clear();
    this.bytes = 0;
  }
}
