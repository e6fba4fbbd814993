import { isLibraryException, type FullOc } from "./full-oc.ts";
import { pack, unpack, type ShapeBytes } from "./shapes.ts";

/** Makes cylinders, cones, spheres and tori of the swept surfaces that are just that. */
export function plainSweeps(oc: FullOc, bytes: ShapeBytes): ShapeBytes | null {
  try {
    const plain = oc.ShapeCustom.SweptToElementary(unpack(oc, bytes));
    return plain.IsNull() ? null : pack(oc, plain);
  } catch (error) {
    if (isLibraryException(error)) return null;
    throw error;
  }
}
