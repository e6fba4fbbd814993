import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { ProjectionSource, Sketch, SketchProjection } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import type { SketchEdit } from "../sketch-edit.ts";
import { sketchIndex } from "../sketch-index.ts";

import type { EdgePolyline } from "./edge-polyline.ts";
import { fitProjectedCurve, fittedCurvePoints, type FittedCurve } from "./fit-edge.ts";

/** Ends this close together are one point, in millimetres. */
const SAME_POINT = 1e-6;

/** With the key of the edge that it shows. */
export type ProjectedCurve = FittedCurve & { readonly edge?: string };

/** Edges seen end-on leave nothing. */
export const fitProjectedCurves = (edges: readonly EdgePolyline[], frame: PlaneFrame): readonly ProjectedCurve[] =>
  edges.flatMap((edge) => {
    const curve = fitProjectedCurve(edge, frame);
    return curve ? { ...curve, ...(edge.key !== undefined && { edge: edge.key }) } : [];
  });

/** Curves that will follow their source. They meet one another, but nothing that is in the sketch already. */
export function addProjectedGeometry(
  sketch: Sketch,
  source: ProjectionSource,
  curves: readonly ProjectedCurve[],
  construction = true,
): SketchEdit | undefined {
  if (curves.length === 0) return undefined;
  const composer = new SketchComposer(sketch);
  const ends: { readonly id: string; readonly position: Vec2 }[] = [];
  function endAt(position: Vec2): string {
    const known = ends.find((end) => dist2(end.position, position) <= SAME_POINT);
    if (known) return known.id;
    const id = composer.addPoint(position);
    ends.push({ id, position });
    return id;
  }

  const entities = curves.map((curve) => addProjectedCurve(composer, curve, endAt, construction));
  const edges = curves.flatMap(({ edge }, i) => (edge === undefined ? [] : [[entities[i] ?? "", edge] as const]));
  const keepsEdges = source.kind === "face" && edges.length === curves.length;
  composer.projections.set({
    id: composer.id("j"),
    source,
    entities,
    ...(keepsEdges && { edges: Object.fromEntries(edges) }),
  });
  return composer.result(entities);
}

/** Its ends are the points that `endAt` gives for their places. */
export function addProjectedCurve(
  composer: SketchComposer,
  curve: FittedCurve,
  endAt: (position: Vec2) => string,
  construction: boolean,
): string {
  switch (curve.kind) {
    case "line":
      return composer.addLine(endAt(curve.a), endAt(curve.b), construction);
    case "circle":
      return composer.addCircle(composer.addPoint(curve.c), curve.r, construction);
    case "arc":
      return composer.addArc(composer.addPoint(curve.c), endAt(curve.start), endAt(curve.end), construction);
    case "spline": {
      const positions = fittedCurvePoints(curve);
      const last = positions.length - 3;
      const ids = positions.map((position, i) =>
        !curve.closed && (i === 0 || i === last) ? endAt(position) : composer.addPoint(position),
      );
      const points = ids.slice(0, -2);
      return composer.add({
        id: composer.id("s"),
        kind: "spline",
        mode: "fit",
        points: curve.closed ? [...points, ...points.slice(0, 1)] : points,
        handles: [ids.at(-2) ?? null, ids.at(-1) ?? null],
        ...(construction && { construction }),
      });
    }
  }
}

/** Projected curves and the points that they are built on. */
export function projectedEntityIds(sketch: Sketch): ReadonlySet<string> {
  const { entities } = sketchIndex(sketch);
  const curves = sketch.projections?.flatMap((projection) => projection.entities) ?? [];
  return new Set([...curves, ...curves.flatMap((id) => entityPointIds(entities.get(id)))]);
}

/** The first projection that holds a curve, or a curve built on a point. */
export function projectionOf(sketch: Sketch, id: string): SketchProjection | undefined {
  const { entities } = sketchIndex(sketch);
  return sketch.projections?.find((projection) =>
    projection.entities.some((curve) => curve === id || entityPointIds(entities.get(curve)).includes(id)),
  );
}

/**
 * Leaves projected curves to themselves. Each id names a projection, or the first that holds the curve or point; nothing
 * when none does.
 */
export function unlinkProjectedGeometry(sketch: Sketch, ids: readonly string[]): SketchEdit | undefined {
  const composer = new SketchComposer(sketch);
  const named = new Set(ids.flatMap((id) => composer.projections.get(id) ?? projectionOf(sketch, id) ?? []));
  if (named.size === 0) return undefined;
  composer.projections.revise((projection) => (named.has(projection) ? undefined : projection));
  return composer.result([...named].flatMap(({ entities }) => entities));
}
