import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { faceArea, isFlatFace } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { isNullCall } from "#kernel/library/repairs/null-call.ts";
import { edgesOf, explore, facesOf, require3dShape } from "#kernel/library/shapes.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

/** The library takes smaller angles, in radians, for none. */
export const SMALLEST_TILT = 1e-4;

/** Leans a face by the angle from the pull direction, about the line in which it meets the neutral plane. */
export interface FaceTilt {
  readonly face: TopoDS_Face;
  /** Square to the neutral plane; of length 1. */
  readonly pull: Vec3;
  readonly neutralPoint: Vec3;
  /** In radians; a positive one removes material on the side to which the pull points. */
  readonly angle: number;
}

/** A face that can't be tilted at all, or faces that don't meet their neighbours any more. */
export type TiltFailure = "refused" | "apart";

/** Tilts planar, cylindrical and conical faces together; their neighbours are extended or cut back to meet them. */
export function tiltFaces(oc: Oc, shape: TopoDS_Shape, tilts: readonly FaceTilt[]): OperationResult | TiltFailure {
  const poles = polesOf(oc, shape);
  const maker = new oc.BRepOffsetAPI_DraftAngle(shape);
  for (const { face, pull, neutralPoint, angle } of tilts) {
    // At such a point the library would follow a null pointer, and the whole kernel would be lost.
    if (poles.length > 0 && cornersOf(oc, face).some((corner) => poles.some((pole) => pole.IsSame(corner)))) {
      return "refused";
    }
    const direction = new oc.gp_Dir(...pull);
    maker.Add(face, direction, angle, new oc.gp_Pln(new oc.gp_Pnt(...neutralPoint), direction), true);
    if (!maker.AddDone()) return "refused";
  }
  try {
    maker.Build(new oc.Message_ProgressRange());
  } catch (error) {
    // When a tilted face leaves a free-form neighbour, the edge between them shrinks to a point, and the library takes
    // its curve, which is not there. Up to then it has written nothing but its own result, so it can go on.
    if (isNullCall(error)) return "apart";
    throw error;
  }
  if (!maker.IsDone()) return "apart";
  const tilted = require3dShape(oc, maker.Shape(), "Draft");
  if (facesOf(oc, tilted).some((face) => isRestOfSurface(oc, face))) return "apart";
  return {
    shape: tilted,
    // Its own lists leave out the very faces that were tilted.
    history: {
      modified: (source) => [maker.ModifiedShape(source)],
      generated: () => [],
      isDeleted: () => false,
      free: () => maker.delete(),
    },
  };
}

/**
 * Whether a face is all of its closed surface but the piece that it should be: the library has drawn an edge one turn
 * further on. Its own check doesn't see that.
 */
const isRestOfSurface = (oc: Oc, face: TopoDS_Face): boolean => !isFlatFace(oc, face) && faceArea(oc, face) < 0;

/** Where a sphere or a cone ends in a point. */
const polesOf = (oc: Oc, shape: TopoDS_Shape): readonly TopoDS_Shape[] =>
  edgesOf(oc, shape)
    .filter((edge) => oc.BRep_Tool.Degenerated(edge))
    .flatMap((edge) => cornersOf(oc, edge));

const cornersOf = (oc: Oc, shape: TopoDS_Shape): readonly TopoDS_Shape[] => [...explore(oc, shape, "TopAbs_VERTEX")];
