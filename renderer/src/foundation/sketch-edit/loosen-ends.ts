import type { CurveEntity, SketchProjection } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "./composer.ts";

/**
 * Prepares a curve for an edit that shortens it: the dimensions of a line's length go on measuring between the points
 * where it ends now, and a body's edge, which would stretch it back, is followed by a construction curve in its place.
 * Answers the id of that one, for the rest to stay on; construction curves themselves are just let go.
 */
export function loosenEnds(composer: SketchComposer, curve: CurveEntity): string | undefined {
  if (curve.kind === "line") {
    composer.dimensions.revise((dimension) =>
      dimension.refs.length === 1 && dimension.refs[0] === curve.id
        ? { ...dimension, refs: [curve.a, curve.b] }
        : dimension,
    );
  }
  if (!composer.projections.items.some(({ entities }) => entities.includes(curve.id))) return undefined;
  const whole = curve.construction ? undefined : addWholeCurve(composer, curve);
  composer.projections.revise((projection) =>
    projection.entities.includes(curve.id) ? withoutCurve(projection, curve.id, whole) : projection,
  );
  return whole;
}

function addWholeCurve(composer: SketchComposer, curve: CurveEntity): string | undefined {
  if (curve.kind === "line") return composer.addLine(curve.a, curve.b, true);
  if (curve.kind === "arc") return composer.addArc(curve.center, curve.start, curve.end, true);
  return curve.kind === "circle" ? composer.addCircle(curve.center, curve.radius, true) : undefined;
}

/** Without another in its place the outline can't follow its face as a whole: the rest would leave this one behind. */
function withoutCurve(projection: SketchProjection, id: string, whole: string | undefined): SketchProjection {
  const { edges, offsets, ...rest } = projection;
  if (whole === undefined) return { ...rest, entities: rest.entities.filter((curve) => curve !== id) };
  const renamed = <Value>(table: Readonly<Record<string, Value>>): Readonly<Record<string, Value>> =>
    Object.fromEntries(Object.entries(table).map(([curve, value]) => [curve === id ? whole : curve, value]));
  return {
    ...rest,
    entities: rest.entities.map((curve) => (curve === id ? whole : curve)),
    ...(edges && { edges: renamed(edges) }),
    ...(offsets && { offsets: offsets.map(renamed) }),
  };
}
