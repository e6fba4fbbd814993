import {
  vecAdd,
  vecDistance,
  vecDot,
  vecLength,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import { crossingSegments, lineFaceCrossings } from "#kernel/library/geometry/line-face-crossings.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { describeFace } from "#kernel/naming/describe-face.ts";

import { distanceFrom } from "../axis-line.ts";

/** The normal at a place of the face. */
export interface Probe extends AxisLine {
  /** How far along it the replacing surface lies. */
  readonly keep: number;
  /** Such a normal may run along a wall of the zone, and tells nothing of what is inside. */
  readonly isAtBorder: boolean;
}

const GRID = [0, 0.25, 0.5, 0.75, 1];

/** The normals of a grid over the face that meet the surface within the reach; with `flip` at their second crossing. */
export function probeSurface(
  oc: Oc,
  face: TopoDS_Face,
  surface: TopoDS_Face,
  reach: number,
  flip: boolean,
): readonly Probe[] {
  const isQuick = !flip && describeFace(oc, surface).surface === "other";
  const properties = new oc.BRepGProp_Face(face, false);
  const { UMin, UMax, VMin, VMax } = oc.BRepTools.UVBounds(face, 0, 0, 0, 0);
  return GRID.flatMap((u) =>
    GRID.flatMap((v) => {
      const [place, normal] = [new oc.gp_Pnt(), new oc.gp_Vec()];
      properties.Normal(UMin + u * (UMax - UMin), VMin + v * (VMax - VMin), place, normal);
      if (vecLength(toVec3(normal)) <= 1e-12) return [];
      const line = { point: toVec3(place), dir: vecNormalize(toVec3(normal)) };
      const keep = isQuick ? crossingByDescent(oc, surface, line) : crossingOf(oc, surface, line, reach, flip);
      return keep === undefined
        ? []
        : { point: line.point, dir: line.dir, keep, isAtBorder: u % 1 === 0 || v % 1 === 0 };
    }),
  );
}

function crossingOf(oc: Oc, surface: TopoDS_Face, line: AxisLine, reach: number, flip: boolean): number | undefined {
  const [nearest, next = nearest] = lineFaceCrossings(oc, surface, at(line, -reach), at(line, reach))
    .map((fraction) => reach * (2 * fraction - 1))
    .toSorted((a, b) => Math.abs(a) - Math.abs(b));
  return flip ? next : nearest;
}

/** From one tangent plane to the next: the library takes seconds for each line through a free-form surface. */
function crossingByDescent(oc: Oc, face: TopoDS_Face, line: AxisLine): number | undefined {
  const surface = oc.BRep_Tool.Surface(face);
  let distance = 0;
  for (let round = 0; round < 12; round++) {
    const place = at(line, distance);
    const parameters = nearestParameters(oc, surface, place);
    if (!parameters) return undefined;
    const way = vecSub(toVec3(surface.Value(...parameters)), place);
    if (vecLength(way) < 1e-7) return distance;
    const ahead = vecDot(way, line.dir);
    if (Math.abs(ahead) < 0.05 * vecLength(way)) return undefined;
    distance += vecDot(way, way) / ahead;
  }
  return undefined;
}

/** The side of a piece by the way in which its face on the surface looks: quicker, where that is free-form. */
export function sideByFace(oc: Oc, onSurface: TopoDS_Face, probes: readonly Probe[]): "below" | "above" {
  const { point, normal } = faceMidNormal(oc, onSurface);
  const away = (probe: Probe) => vecDistance(at(probe, probe.keep), point);
  const [nearest] = probes.toSorted((a, b) => away(a) - away(b));
  return nearest && vecDot(normal, nearest.dir) > 0 ? "below" : "above";
}

const at = ({ point, dir }: AxisLine, distance: number): Vec3 => vecAdd(point, vecScale(dir, distance));

const ON_SURFACE = 1e-3;

/** On which side of the surface a piece of the zone lies; the zone reaches from one distance to the other. */
export function sideOfPiece(
  { oc, boundsOf }: KernelContext,
  piece: TopoDS_Shape,
  probes: readonly Probe[],
  [from, to]: readonly [number, number],
): "below" | "above" | "both" {
  let [isBelow, isAbove] = [false, false];
  for (const probe of probes.filter(({ isAtBorder }) => !isAtBorder)) {
    for (const [start, end] of crossingSegments(oc, piece, at(probe, from), at(probe, to))) {
      isBelow ||= from + start * (to - from) < probe.keep - ON_SURFACE;
      isAbove ||= from + end * (to - from) > probe.keep + ON_SURFACE;
    }
  }
  if (isBelow) return isAbove ? "both" : "below";
  if (isAbove) return "above";
  const centre = vecMidpoint(...boundsOf(piece));
  const [nearest] = probes.toSorted((a, b) => distanceFrom(a, centre) - distanceFrom(b, centre));
  return nearest && vecDot(vecSub(centre, nearest.point), nearest.dir) < nearest.keep ? "below" : "above";
}
