import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { Sketch, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { commonEnd } from "./common-end.ts";
import { PointGroups } from "./point-groups.ts";

/** One place on two curves, by the point that stands for it on each. */
export interface Joint {
  readonly first: string;
  readonly second: string;
}

/** Finds where two curves are held together; nothing when they may touch anywhere. */
export type JointFinder = (first: SketchEntity, second: SketchEntity) => Joint | undefined;

export function findJoints({ constraints }: Sketch): JointFinder {
  /** Points that are held in the same place. */
  let places: PointGroups | undefined;

  /** The ends of a curve, and the points that are held on it. */
  const pointsOn = (curve: SketchEntity): readonly string[] => {
    const held = constraints.filter(
      ({ kind, refs }) => (kind === "pointOnObject" || kind === "midpoint") && refs[1] === curve.id,
    );
    return [...(entityEndpoints(curve) ?? []), ...held.flatMap(({ refs }) => refs.slice(0, 1))];
  };

  return (first, second) => {
    const end = commonEnd(first, second);
    if (end !== undefined) return { first: end, second: end };
    places ??= samePlaces(constraints);
    const onSecond = pointsOn(second);
    for (const point of pointsOn(first)) {
      const place = places.of(point);
      const other = onSecond.find((id) => place.has(id));
      if (other !== undefined) return { first: point, second: other };
    }
    return undefined;
  };
}

function samePlaces(constraints: Sketch["constraints"]): PointGroups {
  const places = new PointGroups();
  for (const { kind, refs } of constraints) if (kind === "coincident") places.join(refs);
  return places;
}
