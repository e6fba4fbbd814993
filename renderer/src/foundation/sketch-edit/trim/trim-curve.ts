/*
 * Cuts a sketch curve at its crossings and rebuilds what is left. The crossings and the pointer's
 * place along the curve give the parts to keep; each becomes an entity that ends at an old end or
 * at a cut, and the first one keeps the id. The edits share one composer, so their order matters:
 * ends are loosened before pieces replace the curve, constraints are settled once the pieces are
 * known, and left points are pruned last.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { BezierSegment } from "#foundation/geometry/curves/bezier.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { isClosedCurve, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { curveSegment } from "#foundation/geometry/curves/sub-curve.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { CurveEntity, Sketch, TextEntity } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import { deleteSketchItems } from "../delete-items.ts";
import { pruneLeftPoints } from "../left-points.ts";
import { loosenEnds } from "../loosen-ends.ts";
import { pointAtCut } from "../point-at-cut.ts";
import type { SketchEdit } from "../sketch-edit.ts";
import { sketchIndex } from "../sketch-index.ts";
import { splineAlong } from "../spline-along.ts";

import { crossingsAlong } from "./crossings.ts";
import { keptParts, type KeptPart } from "./kept-parts.ts";
import { settleConstraints } from "./settle-constraints.ts";

type TrimmedEntity = Exclude<CurveEntity, TextEntity>;

/**
 * Removes the piece of a curve around the pointer, as far as the nearest crossings with other curves; the whole curve
 * when nothing crosses it. Nothing for what can't be trimmed.
 */
export function trimSketchCurve(sketch: Sketch, curveId: string, pointer: Vec2): SketchEdit | undefined {
  const { curves, entities } = sketchIndex(sketch);
  const trimmed = curves().find(({ id }) => id === curveId);
  const entity = trimmed?.entity;
  if (!trimmed || !entity || entity.kind === "text") return undefined;
  const { curve } = trimmed;
  const parts = keptParts(crossingsAlong(sketch, trimmed), closestPointOnCurve(curve, pointer).t, isClosedCurve(curve));
  // Also reached by a closed curve with one cut, where the piece would begin and end at the same
  // place.
  if (parts.length === 0) return { sketch: deleteSketchItems(sketch, [curveId]), optional: [], shedsRepeats: true };

  const composer = new SketchComposer(sketch);
  const whole = loosenEnds(composer, entity);
  const [first = "", last = ""] = entityEndpoints(entity) ?? [];
  const pieces = parts.map((part, i) => {
    const start = part.from ? pointAtCut(composer, part.from) : first;
    const end = part.to ? pointAtCut(composer, part.to) : last;
    const id = i === 0 ? curveId : composer.id(ID_PREFIXES[entity.kind]);
    const piece = pieceOf(composer, entity, id, [start, end], segmentsOf(curve, part));
    composer.entities.set(entity.construction ? { ...piece, construction: true } : piece);
    // The entities are those from before the trim, so this tells whether the cut fell on a point
    // that was there or needed a new one.
    if (i > 0) alignPieces(composer, piece, curveId, entities.has(start));
    return piece;
  });
  if (whole !== undefined) {
    const cuts = new Set(pieces.flatMap((piece) => entityEndpoints(piece) ?? []));
    for (const cut of cuts) if (cut !== first && cut !== last) composer.constrain("pointOnObject", [cut, whole], true);
  }
  settleConstraints(composer, entity, pieces);
  // A new end on a point that was there may tie down what a constraint holds already.
  const edit = composer.result();
  return { ...edit, sketch: pruneLeftPoints(edit.sketch, sketch, [first, last]), shedsRepeats: true };
}

/** The rest of a line stays in line with its first piece, and that of an arc on its circle. */
function alignPieces(composer: SketchComposer, rest: TrimmedEntity, firstId: string, hasOldStart: boolean): void {
  // Two points of the rest on the first piece keep both lines in one. An arc needs just one, since
  // it shares the center and so gets the same radius.
  if (rest.kind === "line") composer.constrain("pointOnObject", [rest.b, firstId], true);
  if ((rest.kind === "line" || rest.kind === "arc") && !hasOldStart) {
    composer.constrain("pointOnObject", [rest.kind === "line" ? rest.a : rest.start, firstId], true);
  }
}

/**
 * By what a piece becomes, not by what it was: a cut circle is an arc, a cut ellipse an elliptic
 * arc.
 */
const ID_PREFIXES: Readonly<Record<TrimmedEntity["kind"], string>> = {
  line: "l",
  circle: "a",
  arc: "a",
  ellipse: "ea",
  ellipticArc: "ea",
  spline: "s",
};

/**
 * Center and axis points are taken over by id, so the pieces of one curve share them. A circle's
 * radius is not taken over, as an arc has it from its ends. Whether the curve was construction
 * geometry is left to the caller to put back.
 */
function pieceOf(
  composer: SketchComposer,
  entity: TrimmedEntity,
  id: string,
  ends: readonly [start: string, end: string],
  segments: readonly BezierSegment[],
): TrimmedEntity {
  const [start, end] = ends;
  switch (entity.kind) {
    case "line":
      return { id, kind: "line", a: start, b: end };
    case "circle":
    case "arc":
      return { id, kind: "arc", center: entity.center, start, end };
    case "ellipse":
    case "ellipticArc": {
      const { center, major, minor } = entity;
      return { id, kind: "ellipticArc", center, major, minor, start, end };
    }
    case "spline":
      return splineAlong(composer, id, segments, ends);
  }
}

/** Of a spline; no other curve has any. */
function segmentsOf(curve: Curve2D, { from, to }: KeptPart): readonly BezierSegment[] {
  const start = from?.t ?? 0;
  const end = to?.t ?? 1;
  // Past the seam of a closed curve the end gets 1 more: cuts at 0.2 and 0.7 with the pointer at
  // 0.5 keep 0.7 to 1.2, while with the pointer at 0.9 they keep 0.2 to 0.7.
  const part = curveSegment(curve, start, end > start ? end : end + 1);
  return part.kind === "bezier" ? part.segs : [];
}
