import type { Oc, TopoDS_Shape } from "./oc.ts";

/** The library's limit for hash codes. */
const LARGEST_HASH = 2_147_483_647;

/** Equal for shapes that are the same one, whichever way they are oriented. */
export const hashShape = (oc: Oc, shape: TopoDS_Shape): number => oc.ReplicadShapeHasher.HashCode(shape, LARGEST_HASH);

/** Shapes numbered in the order in which they were added, each once; a look-up costs the same for any number of them. */
export class DistinctShapes<Shape extends TopoDS_Shape> {
  readonly items: Shape[] = [];
  readonly #byHash = new Map<number, number | number[]>();
  readonly #oc: Oc;

  constructor(oc: Oc) {
    this.#oc = oc;
  }

  /** −1 for a shape that was not added. */
  indexOf(shape: TopoDS_Shape): number {
    return this.#find(shape, hashShape(this.#oc, shape));
  }

  /** The number of the shape; `make` gives the object to keep when it is a new one. */
  add(shape: TopoDS_Shape, make: () => Shape): number {
    const hash = hashShape(this.#oc, shape);
    const known = this.#find(shape, hash);
    if (known >= 0) return known;
    const index = this.items.push(make()) - 1;
    const bucket = this.#byHash.get(hash);
    if (bucket === undefined) this.#byHash.set(hash, index);
    else if (typeof bucket === "number") this.#byHash.set(hash, [bucket, index]);
    else bucket.push(index);
    return index;
  }

  #find(shape: TopoDS_Shape, hash: number): number {
    const bucket = this.#byHash.get(hash);
    if (bucket === undefined) return -1;
    if (typeof bucket === "number") return this.items[bucket]?.IsSame(shape) ? bucket : -1;
    return bucket.find((index) => this.items[index]?.IsSame(shape)) ?? -1;
  }
}

export function numberedShapes<Shape extends TopoDS_Shape>(oc: Oc, shapes: readonly Shape[]): DistinctShapes<Shape> {
  const distinct = new DistinctShapes<Shape>(oc);
  for (const shape of shapes) distinct.add(shape, () => shape);
  return distinct;
}
