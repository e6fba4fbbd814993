/*
 * Fills the space between straight sketch lines and a body with thin webs that lie in the sketch
 * plane. For each line it picks the side where the body is, lays an oversized plate there, clips
 * it to the body's bounding box and cuts the body out of it; of the pieces left, those that touch
 * both line and body form the web. The webs are joined with each other first and then with the
 * body in one step, after which the body is marked as touched.
 */
import {
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { RibFeature } from "#foundation/model/feature-kinds/modeling/rib.ts";
import { lineFaceCrossings } from "#kernel/library/geometry/line-face-crossings.ts";
import { nearestPlaces, pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, hasFaces, solidsOf, straightEdge } from "#kernel/library/shapes.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator, KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { keyNewShape } from "#kernel/operations/pieces/key-new-shape.ts";
import { frameSolids, rectangleBetween } from "#kernel/operations/solids/frame-solids.ts";
import { targetBodyOrLast } from "#kernel/references/require-body.ts";
import { requireSketch, type PlacedSketch } from "#kernel/references/require-sketch.ts";
import { sketchLineEnds } from "#kernel/references/sketch-line.ts";

import { requireMinimum } from "./require-minimum.ts";

type Line = readonly [Vec3, Vec3];

export const evaluateRib: FeatureEvaluator<RibFeature> = (feature, state, context) => {
  const { id, entityIds } = feature;
  requireMinimum(feature.thickness, "Rib thickness");
  if (entityIds.length === 0) throw new FeatureError("Select at least one sketch line for the rib");
  const sketch = requireSketch(state, feature.sketchId);
  const body = targetBodyOrLast(state, feature.targetBodyId);
  if (!body) throw new FeatureError("A rib needs a body to attach to");

  // The thickness is measured along the sketch normal, so faces that look along it are the broad
  // flanks of a web and the rest are its edges.
  const across = sketch.frame.normal;
  failingAs(context, "Rib", () => {
    const ribs = entityIds.map((entityId, index) =>
      keyNewShape(
        context,
        id,
        index,
        web(context, body.shape, ribLine(sketch, entityId), across, feature),
        ({ normal }) => (normal && Math.abs(vecDot(normal, across)) > 1 - 1e-7 ? "flank" : "edge"),
      ),
    );
    // Kept to compare with: the join is refused only if it spoils a body that was valid before,
    // not if the body was already invalid.
    const before = body.shape;
    context.combine(body, joinPieces(context, state, id, ribs), "join", id, state.featureOrder);
    // A round body touches its box, and the web thins out to nothing there.
    if (!context.isSolidValid(body.shape) && context.isSolidValid(before)) {
      throw new FeatureError(
        "Rib failed: the web thins out to nothing at the body; move the line nearer or flip the side",
      );
    }
  });
  state.touch(body.id);
};

function ribLine(sketch: PlacedSketch, entityId: string): Line {
  const line = sketchLineEnds(sketch, entityId, "A rib is drawn with straight sketch lines");
  // A line without length would give no direction to build the web's frame on.
  if (vecDistance(...line) < MIN_FEATURE_SIZE) throw new FeatureError("The rib line is too short");
  return line;
}

/** What lies between the line and the body, within the body's box. */
function web(
  context: KernelContext,
  body: TopoDS_Shape,
  [start, end]: Line,
  n: Vec3,
  { thickness, flip }: RibFeature,
): TopoDS_Shape {
  const { oc } = context;
  const u = vecNormalize(vecSub(end, start));
  // u runs along the line and v stands square to it within the sketch plane: u = (1, 0, 0) and n =
  // (0, 0, 1) give v = (0, 1, 0).
  const frame = { origin: vecMidpoint(start, end), u, v: vecCross(n, u), n };
  // Flipping turns 0 into -0, which still equals 0 in the check below.
  const side = ribSide(context, body, frame.origin, frame.v) * (flip ? -1 : 1);
  if (side === 0) {
    throw new FeatureError("The rib line does not face the body in the sketch plane; move the line next to the body");
  }
  // Oversized on purpose, as the box trims it: a diagonal of 50 gives a plate 220 long and 110
  // wide, which also runs on past both ends of the line.
  const reach = 2 * context.diagonalOf(body) + 10;
  const outline = rectangleBetween([-reach, 0], [reach, side * reach]);
  const plate = frameSolids(oc, frame).prism(outline, -thickness / 2, thickness / 2);
  const [min, max] = context.boundsOf(body);
  const box = new oc.BRepPrimAPI_MakeBox(new oc.gp_Pnt(...min), new oc.gp_Pnt(...max)).Shape();
  const boxed = booleanWithHistory(oc, "common", plate, box).shape;
  // Without a common part there is nothing to cut, and the empty list ends in the error below.
  const gaps = hasFaces(oc, boxed) ? solidsOf(oc, booleanWithHistory(oc, "cut", boxed, body).shape) : [];

  const line = straightEdge(oc, start, end);
  // The tolerance grows with the thickness but has a floor: 0.003 for a thickness of 3, and 1e-4
  // for 0.05.
  const touches = (gap: TopoDS_Shape, other: TopoDS_Shape): boolean =>
    (nearestPlaces(oc, gap, other)?.Value() ?? Infinity) < Math.max(1e-4, 0.001 * thickness);
  // Cutting can leave several pieces, such as one on the far side of a wall, which touches the
  // body but not the line.
  const kept = gaps.filter((gap) => touches(gap, line) && touches(gap, body));
  if (kept.length === 0) {
    throw new FeatureError(
      "The rib does not reach the body from this line; extend the line to the body or flip the side",
    );
  }
  return compoundOf(oc, kept);
}

/** Whether the nearest material lies along the direction (1) or against it (−1); 0 when there is none within reach. */
function ribSide({ oc, diagonalOf }: KernelContext, body: TopoDS_Shape, point: Vec3, direction: Vec3): number {
  const solids = solidsOf(oc, body);
  const reach = diagonalOf(body);
  // From crossing to crossing: steps of a fixed length would pass over a thin wall.
  const toMaterial = (side: number): number => {
    const at = (share: number): Vec3 => vecAdd(point, vecScale(direction, side * share * reach));
    const stops = [0, ...lineFaceCrossings(oc, body, point, at(1)), 1];
    // Tests the middle of each stretch between neighbouring stops, which therefore have to be in
    // rising order. With stops 0, 0.2, 0.5 and 1, it tries 0.1 first; if only 0.35 is inside, the
    // answer is 0.2. The last stop is paired with itself and so is never chosen.
    const entry = stops.find((from, index) => {
      const to = stops[index + 1] ?? from;
      return to - from > 1e-6 && solids.some((solid) => pointToShapeDistance(oc, at((from + to) / 2), solid) < 1e-7);
    });
    return entry ?? Infinity;
  };
  const [along, against] = [toMaterial(1), toMaterial(-1)];
  if (Math.min(along, against) === Infinity) return 0;
  // With material equally near on both sides, the positive one wins, and the margin keeps rounding
  // from deciding.
  return along <= against + 1e-9 ? 1 : -1;
}
