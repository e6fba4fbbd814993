import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecAdd, vecAngle, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { arcThrough, straightEdge } from "#kernel/library/shapes.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { booleanWithHistory, type BooleanKind } from "#kernel/operations/boolean.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";

import type { Rounding } from "./rounding.ts";
import type { Taper } from "./taper.ts";

const SEWING_TOLERANCE = 1e-6;
const NOT_CLOSED = "Taper failed: the walls do not meet at a rounding; use a smaller angle or distance";

export interface TaperStep {
  readonly featureId: string;
  readonly featureOrder: FeatureOrder;
}

/**
 * Leans the walls of a prism some of whose roundings shrink to nothing on the way. Such a wall becomes a cone up to its
 * tip, from where on its neighbours meet in an edge: so they lean as if they met all the way, and what lies outside the
 * cones is taken off again.
 */
export function taperPastRoundings(
  context: KernelContext,
  { featureId, featureOrder }: TaperStep,
  prism: NamedShape,
  roundings: readonly Rounding[],
  { pull, height, degrees }: Taper,
  lean: (prism: NamedShape) => NamedShape,
): NamedShape {
  const { oc } = context;
  const combined = (kind: BooleanKind, piece: NamedShape, tools: readonly NamedShape[]): NamedShape => {
    const shapes = tools.map(({ shape }) => shape);
    const { shape, history } = booleanWithHistory(oc, kind, piece.shape, shapes);
    const faces = context.nameResult(shape, history, [piece, ...tools], featureOrder, () => `${featureId}:new`);
    history.free();
    return { shape, faces };
  };
  // A widening piece loses the roundings of its inner corners.
  const [fill, clear] = degrees > 0 ? (["fuse", "cut"] as const) : (["cut", "fuse"] as const);

  const columns = roundings.map(({ centre, ends: [start, end], corner }) => ({
    shape: prismOf(oc, polygonFace(oc, [centre, start, corner, end]), vecScale(pull, height)),
    faces: [],
  }));
  const leaning = lean(combined(fill, prism, columns));
  const rests = roundings.map((rounding) => {
    const rise = rounding.radius / Math.abs(Math.tan(toRadians(degrees)));
    const shape = outsideCone(oc, rounding, vecScale(pull, rise));
    return nameNewShapeBy(context, shape, ({ id }) => {
      const flush = prism.faces.find((face) => sameFaceIdentity(face.id, id));
      return flush ?? rounding.name;
    });
  });
  return combined(clear, leaning, rests);
}

/** What lies between the flat walls and the cone that rises from the rounding. */
function outsideCone(oc: Oc, { radius, centre, ends: [start, end], corner }: Rounding, rise: Vec3): TopoDS_Shape {
  const tip = vecAdd(centre, rise);
  const middle = vecAdd(centre, vecScale(vecNormalize(vecSub(corner, centre)), radius));
  const foot = new oc.BRepBuilderAPI_MakeWire(
    straightEdge(oc, start, corner),
    straightEdge(oc, corner, end),
    arcThrough(oc, end, middle, start),
  );
  const angle = vecAngle(vecSub(start, centre), vecSub(end, centre));
  const faces = [
    new oc.BRepBuilderAPI_MakeFace(foot.Wire(), true).Face(),
    polygonFace(oc, [start, corner, tip]),
    polygonFace(oc, [corner, end, tip]),
    turnOf(oc, straightEdge(oc, start, tip), centre, rise, angle),
  ];
  return closeSolid(oc, [sewShell(oc, faces, SEWING_TOLERANCE, NOT_CLOSED).shape], NOT_CLOSED);
}
