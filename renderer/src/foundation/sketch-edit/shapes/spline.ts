/*
 * Adds a spline through or controlled by placed points, either to a composer in use or as an edit
 * of its own. Fit splines also get two handle points; control splines store a degree instead.
 */
import { fitSplineHandles, periodicSplineHandles } from "#foundation/geometry/curves/fit-spline.ts";
import type { Sketch, SplineEntity } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import type { PlacedPoint, SketchEdit } from "../sketch-edit.ts";

type SplineMode = SplineEntity["mode"];

/** A last place that names the same point as the first closes it. */
export function addSplineToComposer(
  composer: SketchComposer,
  places: readonly PlacedPoint[],
  mode: SplineMode,
  construction = false,
): string {
  const points = places.map((place) => composer.pointFor(place));
  const positions = places.map(({ pos }) => pos);
  // Ids decide, not positions: a last place that merely coincides with the first leaves the spline
  // open.
  const periodic = mode === "fit" && points[0] === points.at(-1) ? periodicSplineHandles(positions) : undefined;
  // Without periodic handles a closed spline falls back to those of an open one; control splines
  // get none.
  const ends = mode === "fit" ? (periodic ?? fitSplineHandles(positions)) : undefined;
  return composer.add({
    id: composer.id("s"),
    kind: "spline",
    mode,
    points,
    ...(mode === "control" && { degree: 3 }),
    ...(ends && { handles: [composer.addPoint(ends[0]), composer.addPoint(ends[1])] }),
    ...(construction && { construction }),
  });
}

export function splineEdit(
  sketch: Sketch,
  places: readonly PlacedPoint[],
  mode: SplineMode,
  { construction }: { readonly construction: boolean },
): SketchEdit {
  const composer = new SketchComposer(sketch);
  return composer.result([addSplineToComposer(composer, places, mode, construction)]);
}
