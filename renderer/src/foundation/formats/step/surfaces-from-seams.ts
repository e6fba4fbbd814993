import { vecAcross, vecDistance, vecLength, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";

import { BOUNDS, directionOf, FACES, ROUND_SURFACES } from "./face-records.ts";
import { pointsOf } from "./points.ts";
import type { StepScan } from "./scan-step-file.ts";
import { StatementWriter } from "./splines/statement-writer.ts";
import { recordsOfType, refOf, refsOf, valuesIn } from "./step-record.ts";

const PLACEMENT = /#(\d+)(\s*=\s*[A-Z]+_SURFACE\s*\(\s*(?:(?:'[^']*')+|\$)\s*,\s*)#\d+/gu;

/** Between where the angles of a surface start and its seam, as the sine. */
const SAME_PLACE = 1e-6;

/**
 * The file with round surfaces turned about their axes, so that their angles start where a whole round face has its
 * seam; undefined where all do. Some systems put the seam opposite, and there the library's booleans can't tell inside from
 * outside.
 */
export function withSurfacesFromSeams(text: string, { records, highestId, end }: StepScan): string | undefined {
  const valuesOf = valuesIn(records);
  const edgeOf = (oriented: number) => refOf(valuesOf(oriented, ["ORIENTED_EDGE"])?.[3]);
  /** A face goes along its seam twice. */
  const seamOf = (bound: number): number | undefined => {
    const loop = refOf(valuesOf(bound, BOUNDS)?.[1]);
    const edges = refsOf(valuesOf(loop, ["EDGE_LOOP"])?.[1]).map(edgeOf);
    return edges.find((edge, index) => edges.indexOf(edge) < index);
  };

  const seams = new Map<number, readonly number[]>();
  for (const { values } of recordsOfType(records.values(), FACES)) {
    const surface = refOf(values[2]);
    if (surface === undefined || !valuesOf(surface, ROUND_SURFACES)) continue;
    const seam = refsOf(values[1])
      .map(seamOf)
      .find((edge) => edge !== undefined);
    const ends = valuesOf(seam, ["EDGE_CURVE"])?.slice(1, 3).map(refOf) ?? [];
    const points = ends.flatMap((vertex) => refOf(valuesOf(vertex, ["VERTEX_POINT"])?.[1]) ?? []);
    if (points.length > 0) seams.set(surface, points);
  }
  if (seams.size === 0) return undefined;

  const placementOf = (surface: number) =>
    valuesOf(refOf(valuesOf(surface, ROUND_SURFACES)?.[1]), ["AXIS2_PLACEMENT_3D"]);
  const origins = [...seams.keys()].flatMap((surface) => refOf(placementOf(surface)?.[1]) ?? []);
  const points = pointsOf(text, new Set([...origins, ...[...seams.values()].flat()]));
  const writer = new StatementWriter(highestId, undefined);
  const placements = new Map<number, string>();
  for (const [surface, ends] of seams) {
    const [, origin, axisId, startId] = placementOf(surface)?.map(refOf) ?? [];
    const [point, axis, start] = [
      points.get(origin ?? -1),
      directionOf(valuesOf(axisId, ["DIRECTION"])?.[1]),
      directionOf(valuesOf(startId, ["DIRECTION"])?.[1]),
    ];
    if (!point || !axis || !start) continue;
    const arms = ends.map((id) => vecAcross(vecSub(points.get(id) ?? point, point), axis));
    // A seam may end in the tip of a cone.
    const [arm] = arms.toSorted((a, b) => vecLength(b) - vecLength(a));
    if (!arm || !(vecLength(arm) > 0)) continue;
    const direction = vecNormalize(arm);
    if (vecDistance(direction, vecNormalize(vecAcross(start, axis))) < SAME_PLACE) continue;
    placements.set(surface, writer.placement({ point, axis }, direction));
  }
  if (placements.size === 0) return undefined;
  const turned = text.slice(0, end).replaceAll(PLACEMENT, (statement, id: string, between: string) => {
    const placement = placements.get(Number(id));
    return placement ? `#${id}${between}${placement}` : statement;
  });
  return turned + writer.text + text.slice(end);
}
