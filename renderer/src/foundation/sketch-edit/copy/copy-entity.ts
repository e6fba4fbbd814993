import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { CurveEntity, TextEntity } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "../composer.ts";

import { moveToPoints } from "./move-to-points.ts";

/** Texts can't be copied: no mirrored or turned one could follow its source. */
export type CopiedCurve = Exclude<CurveEntity, TextEntity>;

/** From points to their copies; other points stand for themselves. */
export type PointImages = ReadonlyMap<string, string>;

const ID_PREFIXES: Readonly<Record<CurveEntity["kind"], string>> = {
  line: "l",
  circle: "c",
  arc: "a",
  ellipse: "e",
  ellipticArc: "ea",
  spline: "s",
  text: "t",
};

/**
 * A curve as it lies on the images of its points, still under its own id; a mirrored arc runs from the image of its
 * end. Nothing when that is the curve itself, like a circle turned about its centre.
 */
export function curveOnImages(curve: CopiedCurve, images: PointImages, mirrored = false): CurveEntity | undefined {
  let image = moveToPoints(curve, (id) => images.get(id) ?? id);
  if (mirrored && (image.kind === "arc" || image.kind === "ellipticArc")) {
    image = { ...image, start: image.end, end: image.start };
  }
  const before = entityPointIds(curve);
  return entityPointIds(image).every((id, i) => id === before[i]) ? undefined : image;
}

/** Adds what `curveOnImages` gave; a circle keeps the size of its original. */
export function addCurveCopy(
  composer: SketchComposer,
  original: CopiedCurve,
  image: CurveEntity,
  id = composer.id(ID_PREFIXES[image.kind]),
): string {
  const copy = composer.add({ ...image, id });
  if (image.kind === "circle") composer.constrain("equal", [original.id, copy]);
  return copy;
}
