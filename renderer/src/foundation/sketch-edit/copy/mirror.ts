import { add2, cross2, dist2, dot2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import { lineEndpoints } from "../dimensions/dimension-ends.ts";
import type { SketchEdit } from "../sketch-edit.ts";
import { sketchIndex } from "../sketch-index.ts";

import { addCurveCopy, curveOnImages } from "./copy-entity.ts";
import { selectionCurvesAndPoints } from "./sources.ts";

/** The reflection of a point in the line through a and b. */
export function mirrorPoint(point: Vec2, a: Vec2, b: Vec2): Vec2 {
  const along = normalize2(sub2(b, a));
  const foot = add2(a, scale2(along, dot2(sub2(point, a), along)));
  return sub2(scale2(foot, 2), point);
}

/** Copies curves and points to the other side of a line, where they go on following it and their originals. */
export function mirrorSketchItems(sketch: Sketch, ids: readonly string[], axisId: string): SketchEdit | undefined {
  const { entities } = sketchIndex(sketch);
  const axis = lineEndpoints(entities, axisId);
  if (!axis || dist2(...axis) <= 1e-9) return undefined;
  const [from, to] = axis;
  const along = normalize2(sub2(to, from));
  const onAxis = 1e-6 * Math.max(1, dist2(from, to));
  const composer = new SketchComposer(sketch);
  const { curves, points } = selectionCurvesAndPoints(
    sketch,
    ids.filter((id) => id !== axisId),
  );
  const axisEnds = entityPointIds(entities.get(axisId));
  const images = new Map<string, string>();
  for (const id of points) {
    const position = pointOf(entities, id);
    if (!position || axisEnds.includes(id)) continue;
    // What stands on the axis is its own image, so that a shape drawn up to the axis is joined with its copy.
    if (Math.abs(cross2(along, sub2(position, from))) < onAxis) {
      composer.constrain("pointOnObject", [id, axisId], true);
      continue;
    }
    const image = composer.addPoint(mirrorPoint(position, from, to));
    composer.constrain("symmetric", [id, image, axisId]);
    images.set(id, image);
  }

  const mirrored = curves.filter((curve) => curve.kind !== "text");
  const onCurves = new Set(mirrored.flatMap(entityPointIds));
  const copies = [
    ...points.filter((id) => !onCurves.has(id)).flatMap((id) => images.get(id) ?? []),
    ...mirrored.flatMap((curve) => {
      const image = curveOnImages(curve, images, true);
      return image ? addCurveCopy(composer, curve, image) : [];
    }),
  ];
  return copies.length > 0 ? composer.result(copies) : undefined;
}
