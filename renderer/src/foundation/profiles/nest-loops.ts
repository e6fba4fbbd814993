import { curveAreaTerm } from "../curves/curve-measures.ts";
import { curvePoint } from "../curves/curve.ts";
import { pointInPolygon } from "../curves/polygon.ts";
import { reverseCurve } from "../curves/sub-curve.ts";

import type { BoundaryCurve } from "./boundary-curves.ts";
import { interiorSample } from "./interior-sample.ts";
import { polygonBox, regionPolygon } from "./loop-polygon.ts";
import type { ProfileLoop, SketchProfile } from "./sketch-profile.ts";
import type { WalkedLoop } from "./walk-faces.ts";

/** A region that has no name yet. */
export type Region = Omit<SketchProfile, "key">;

/** A closed curve that meets nothing is the edge of its inside and, travelled the other way, of its outside. */
export function lonelyLoops(boundary: BoundaryCurve): readonly [inside: WalkedLoop, outside: WalkedLoop] {
  const { id, curve } = boundary;
  const area = curveAreaTerm(curve);
  return [
    { pieces: [{ entityId: id, curve }], area, group: boundary },
    { pieces: [{ entityId: id, curve: reverseCurve(curve) }], area: -area, group: boundary },
  ];
}

/** Counter-clockwise loops bound regions; a clockwise one is a hole in the smallest region of another group around it. */
export function nestLoops(loops: readonly WalkedLoop[], smallestArea: number): Region[] {
  const outers = loops
    .filter(({ area }) => area > smallestArea)
    .map(({ pieces, area, group }) => {
      const polygon = regionPolygon({ pieces, area });
      const holes: ProfileLoop[] = [];
      return { outer: { pieces, area }, group, polygon, box: polygonBox(polygon), holes };
    });
  const smallestFirst = outers.toSorted((a, b) => a.outer.area - b.outer.area);
  for (const { pieces, area, group } of loops) {
    const [first] = pieces;
    if (!first || area >= -smallestArea) continue;
    const point = curvePoint(first.curve, 0);
    const [x, y] = point;
    const around = smallestFirst.find(
      ({ group: other, polygon, box: [minX, minY, maxX, maxY] }) =>
        other !== group && x >= minX && x <= maxX && y >= minY && y <= maxY && pointInPolygon(point, polygon),
    );
    around?.holes.push({ pieces, area });
  }
  return outers.map(({ outer, polygon, holes }) => ({
    outer,
    holes,
    area: holes.reduce((area, hole) => area + hole.area, outer.area),
    sample: interiorSample(polygon, holes.map(regionPolygon)),
  }));
}
