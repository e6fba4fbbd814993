import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import type { TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";

/** The distinct faces and edges of a shape, numbered once, with their adjacency. */
export interface TopologyIndex {
  readonly faces: readonly TopoDS_Face[];
  readonly edges: readonly TopoDS_Edge[];
  /** For each face the numbers of its edges. */
  readonly faceEdges: readonly (readonly number[])[];
  /** For each edge the numbers of its faces: two inside a solid, one at a seam. */
  readonly edgeFaces: readonly (readonly number[])[];
  /** The edges at which a face meets itself. */
  readonly seams: ReadonlySet<number>;
  readonly edgeGeoms: readonly EdgeGeometry[];
  /** −1 when the shape has no such face. */
  readonly faceIndexOf: (face: TopoDS_Shape) => number;
  readonly edgeIndexOf: (edge: TopoDS_Shape) => number;
  readonly dispose: () => void;
}
