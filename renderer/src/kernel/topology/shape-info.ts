import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isPinned } from "#kernel/library/arena.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";

import type { FaceRecord } from "./face-record.ts";
import type { TopologyIndex } from "./topology-index.ts";

/** How a shape is checked, from the cheapest to the dearest. */
export type ValidityMode = "closure" | "faces" | "full";

/** What was found out about a shape; every entry is filled on first use. */
export interface ShapeInfo {
  topology?: TopologyIndex;
  bounds?: readonly [min: Vec3, max: Vec3];
  diagonal?: number;
  volume?: number;
  verdict?: { readonly mode: ValidityMode; readonly valid: boolean };
  /** Good for as long as the body has this same list of faces. */
  edgeKeys?: { readonly faces: readonly FaceRecord[]; readonly keys: readonly string[] };
}

/** Goes by the object, not by what it wraps: the library answers a new object each time it is asked for a shape. */
export class ShapeInfos {
  readonly #infos = new Map<TopoDS_Shape, ShapeInfo>();
  #recent: TopoDS_Shape[] = [];

  get size(): number {
    return this.#infos.size;
  }

  /** Creates the entry when there is none. */
  of(shape: TopoDS_Shape): ShapeInfo {
    const known = this.#infos.get(shape);
    if (known) return known;
    const info: ShapeInfo = {};
    this.#infos.set(shape, info);
    this.#recent.push(shape);
    return info;
  }

  peek(shape: TopoDS_Shape): ShapeInfo | undefined {
    return this.#infos.get(shape);
  }

  drop(shape: TopoDS_Shape): void {
    this.#infos.get(shape)?.topology?.dispose();
    this.#infos.delete(shape);
  }

  /** Drops the shapes that came up since the last call and that nobody pinned: they go with their arena scope. */
  dropPassing(): void {
    for (const shape of this.#recent) if (!isPinned(shape)) this.drop(shape);
    this.#recent = [];
  }
}
