/*
 * Builds sketch entities from offset pieces in two passes. The first works out the joint after
 * each piece and adds its points; the second draws each piece from the joint before it to its own,
 * with a line across any gap. An undefined answer may come after some of this was added to the
 * composer, and nothing is taken back here.
 */
import { curvePoint, curveTangent, isFullCircle } from "#foundation/geometry/curves/curve.ts";

import type { SketchComposer } from "../composer.ts";

import { fitHandles } from "./fit-handles.ts";
import { joinCurves, looseEnds, type CurveEnd } from "./joint.ts";
import type { OffsetPiece } from "./offset-piece.ts";

/** An end for which the sketch has its point. */
interface PlacedEnd extends CurveEnd {
  readonly id: string;
}

/** Adds offset curves, each joined to the next; the ids of the new curves, or nothing when one of them vanishes. */
export function addOffsetChain(
  composer: SketchComposer,
  curves: readonly OffsetPiece[],
  isClosed: boolean,
): readonly string[] | undefined {
  const [first] = curves;
  if (!first) return undefined;
  // A full circle has no ends to join.
  if (first.kind === "arc" && isFullCircle(first)) return [composer.addCircle(composer.addPoint(first.c), first.r)];

  const joints: { readonly end: PlacedEnd; readonly start: PlacedEnd }[] = [];
  for (const [i, curve] of curves.entries()) {
    const next = curves[i + 1] ?? (isClosed ? first : undefined);
    // The last piece of an open chain has no next one, so its joint holds the two loose ends: its
    // own end and the start of the first piece.
    const joint = next ? joinCurves(curve, next) : looseEnds(curve, first);
    if (!joint) return undefined;
    const end = { ...joint.end, id: composer.addPoint(joint.end.point) };
    // Compares the point objects, not their coordinates: one shared object means one shared sketch
    // point.
    const isShared = joint.end.point === joint.start.point;
    joints.push({ end, start: { ...joint.start, id: isShared ? end.id : composer.addPoint(joint.start.point) } });
  }

  const added: string[] = [];
  for (const [i, curve] of curves.entries()) {
    // For the first piece, at(-1) wraps round to the last joint, which holds its start in open and
    // closed chains alike.
    const from = joints.at(i - 1)?.start;
    const joint = joints[i];
    // The joints on both sides have used up the whole piece.
    if (!from || !joint || joint.end.t <= from.t) return undefined;
    added.push(addPiece(composer, curve, from, joint.end));
    const isGap = joint.end.id !== joint.start.id && (isClosed || i < curves.length - 1);
    if (isGap) added.push(composer.addLine(joint.end.id, joint.start.id));
  }
  return added;
}

function addPiece(composer: SketchComposer, curve: OffsetPiece, from: PlacedEnd, to: PlacedEnd): string {
  if (curve.kind === "line") return composer.addLine(from.id, to.id);
  if (curve.kind === "arc") {
    const center = composer.addPoint(curve.c);
    // An arc entity stores no sweep, so a negative one is told by swapping the ends.
    return curve.sweep < 0 ? composer.addArc(center, to.id, from.id) : composer.addArc(center, from.id, to.id);
  }
  const count = curve.segs.length;
  // With 4 segments and a start at t = 0.24, the limit is 0.265: the sample at 0.25 is dropped,
  // those at 0.5 and 0.75 stay.
  const inner = Array.from({ length: count + 1 }, (_, k) => k).filter(
    (k) => k / count > from.t + CROWDED / count && k / count < to.t - CROWDED / count,
  );
  const samples = inner.map((k) => curvePoint(curve, k / count));
  const [leaving, arriving] = fitHandles(
    [from.point, ...samples, to.point],
    curveTangent(curve, from.t),
    curveTangent(curve, to.t),
  );
  return composer.add({
    id: composer.id("s"),
    kind: "spline",
    mode: "fit",
    points: [from.id, ...samples.map((sample) => composer.addPoint(sample)), to.id],
    handles: [leaving ? composer.addPoint(leaving) : null, arriving ? composer.addPoint(arriving) : null],
  });
}

/** A sample nearer to an end than this part of the way to the next one would make the spline swing. */
const CROWDED = 0.1;
