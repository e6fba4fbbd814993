/*
 * Finds, for each line that symmetric constraints use as their axis, which entities are mirror
 * images of which. Pairs of points come straight from the constraints, and curves follow from
 * them: the image of a curve is one of the same kind on the images of its points. The maps lead
 * one way only, from the first entity of a constraint to its second.
 */
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { entityPointIds, isCurveEntity } from "../../sketch/entities.ts";
import { entityMap, type CurveEntity, type Sketch } from "../../sketch/sketch.ts";

/** From points and curves to their mirror images. */
export type MirrorImages = ReadonlyMap<string, string>;

/** By the lines in which a sketch was mirrored. */
export function mirroredEntities({ entities, constraints }: Sketch): ReadonlyMap<string, MirrorImages> {
  const byId = entityMap({ entities });
  const symmetries = constraints.filter(
    ({ kind, refs: [, , axis = ""] }) => kind === "symmetric" && byId.get(axis)?.kind === "line",
  );
  if (symmetries.length === 0) return new Map();
  const curves = entities.filter(isCurveEntity);
  const curvesOn = groupBy(curves, (curve) => nameOn(curve, entityPointIds(curve)));
  const equals = new Set(constraints.flatMap(({ kind, refs }) => (kind === "equal" ? [refs.join(" ")] : [])));
  // Circles on the same points share a name, so a circle also needs an equal constraint that lists
  // it first and its image second.
  const isImage = (curve: CurveEntity, image: CurveEntity): boolean =>
    curve !== image && (curve.kind !== "circle" || equals.has(`${curve.id} ${image.id}`));

  return new Map(
    [...groupBy(symmetries, ({ refs }) => refs[2] ?? "")].map(([axis, constrained]) => {
      const images = new Map(constrained.map(({ refs: [point = "", image = ""] }) => [point, image]));
      for (const curve of curves) {
        const points = entityPointIds(curve);
        if (!points.some((id) => images.has(id))) continue;
        // A point without an image stands for itself, as one on the axis does: with p1 mirrored to
        // p3, a line on p1 and p2 has its image on p2 and p3.
        const onImages = nameOn(
          curve,
          points.map((id) => images.get(id) ?? id),
        );
        const image = curvesOn.get(onImages)?.find((other) => isImage(curve, other));
        if (image) images.set(curve.id, image.id);
      }
      return [axis, images];
    }),
  );
}

/** Mirrored arcs run from the image of their end, so the order doesn't count. */
const nameOn = ({ kind }: CurveEntity, points: readonly string[]): string => [kind, ...points.toSorted()].join(" ");
