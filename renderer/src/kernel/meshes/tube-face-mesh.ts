import { vecAngle, vecDistance, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";

import { bendsOf } from "./bends-of-line.ts";
import type { Triangles } from "./face-mesh.ts";
import { gridMesh, strip, type Border } from "./grid-mesh.ts";
import type { BorderMesher } from "./mesh-from-borders.ts";
import type { MeshTolerance } from "./mesh-tolerance.ts";
import { isAt, ON_BORDER, type Polyline } from "./polyline.ts";
import { meshOfNodes, senseOf, sidesOf, surfaceOf, type Surface, type SurfaceNode } from "./surface-node.ts";

const PROBES = 16;
/** A surface that bends this much more in one place than on average is meshed more sparingly by the library. */
const EVEN_ENOUGH = 1.6;
const EVEN_ENOUGH_FOR_RIBBON = 3;
/** A spline surface with more poles along it is long and winding. */
const MANY_POLES = 60;

/**
 * A spline face that is whole, evenly bent, and closed round a seam or winding, such as a turn of a spring or a side of
 * a twisted bar, is meshed as a grid in its parameters: the library takes twenty times as long. Null for any other face.
 */
export function tubeMesherOf(
  oc: Oc,
  face: TopoDS_Face,
  edgeCount: number,
  tolerance: MeshTolerance,
): BorderMesher | null {
  const adaptor = new oc.BRepAdaptor_Surface(face, true);
  if (adaptor.GetType() !== "GeomAbs_BSplineSurface" || adaptor.IsVClosed()) return null;
  const poles = adaptor.NbVPoles();
  const isRibbon = !adaptor.IsUClosed();
  // A pipe has two ends and a seam; what else there is goes round a hole.
  if (!isRibbon && edgeCount > 3) return null;
  if (isRibbon && poles <= MANY_POLES) return null;
  const sense = senseOf(face);
  const surface = surfaceOf(oc, adaptor, sense);
  const stepsOn = (line: (level: number, share: number) => SurfaceNode, probes: number) => {
    const needs = [0, 0.25, 0.5, 0.75, 1].flatMap((level) => {
      const nodes = Array.from({ length: probes + 1 }, (_, step) => line(level, step / probes));
      return isRibbon ? twistsOf(nodes, tolerance) : bendsOf(placesOf(nodes), tolerance);
    });
    return evenSteps(needs, isRibbon ? EVEN_ENOUGH_FOR_RIBBON : EVEN_ENOUGH);
  };
  const across = stepsOn((v, u) => surface(u, v), PROBES);
  const along = stepsOn(surface, isRibbon ? poles : PROBES);
  return across === null || along === null ? null : (borders) => tubeMesh(surface, across, along, borders, sense);
}

/** The library cuts a cone into rings as short as they are wide, which on a long and thin one takes minutes. */
export function needleMesherOf(oc: Oc, face: TopoDS_Face, edges: readonly EdgeGeometry[]): BorderMesher | null {
  // The seam of a loft is a spline, though a straight one.
  const [seam, ...rims] = edges.toSorted((a, b) => b.length - a.length);
  if (!seam || rims.some(({ length }) => 5 * length > seam.length)) return null;
  const sense = senseOf(face);
  const surface = surfaceOf(oc, new oc.BRepAdaptor_Surface(face, true), sense);
  return (borders) => {
    const nodes: SurfaceNode[] = [];
    const [near, far] = [0, 1].map((v) => {
      const tip = surface(0, v).point;
      const isTip = vecDistance(tip, surface(0.5, v).point) < ON_BORDER;
      const ends = borders.flatMap(edgeCourse).filter((point) => isAt(point, tip));
      const rim = isTip
        ? ends.slice(0, 1).map((point) => ({ point, share: 0 }))
        : borderAlong((u) => surface(u, v), borders);
      return rim?.map(({ point, share }) => ({
        node: nodes.push({ point, normal: surface(share, 0.5).normal }) - 1,
        share,
      }));
    });
    return near?.length && far?.length ? meshOfNodes(nodes, strip(near, far), sense) : null;
  };
}

const placesOf = (line: readonly SurfaceNode[]): readonly Vec3[] => line.map(({ point }) => point);

/** Likewise where the surface also turns about the line, which may be straight. */
function twistsOf(line: readonly SurfaceNode[], tolerance: MeshTolerance): readonly number[] {
  return bendsOf(placesOf(line), tolerance).map((bend, step) => {
    const [from, to] = [line[step], line[step + 1]];
    if (!from || !to) return bend;
    const turn = vecAngle(from.normal, to.normal);
    const sag = (vecDistance(from.point, to.point) * turn) / 4;
    return Math.max(bend, (line.length - 1) * Math.max(turn / tolerance.angular, Math.sqrt(sag / tolerance.linear)));
  });
}

/** Null where the needs are uneven, or hardly any. */
function evenSteps(needs: readonly number[], evenEnough: number): number | null {
  const [most, mean] = [Math.max(...needs), needs.reduce((sum, need) => sum + need, 0) / needs.length];
  return most >= 4 && most <= evenEnough * mean ? Math.ceil(most) : null;
}

/** Null where a side has no border, as on a trimmed face. */
function tubeMesh(
  surface: Surface,
  across: number,
  along: number,
  borders: readonly Polyline[],
  sense: number,
): Triangles | null {
  const sides = sidesOf(surface).flatMap((side): Border[] => {
    const border = borderAlong(side, borders);
    return border ? [border.map(({ point, share }) => ({ node: { point, normal: side(share).normal }, share }))] : [];
  });
  const nodeAt = (column: number, row: number): SurfaceNode => surface(column / across, row / along);
  return sides.length < 4 ? null : gridMesh({ across, along, nodeAt }, sides, sense);
}

/** The points of the border that runs along a side of the surface; null where none does, as on a trimmed face. */
function borderAlong(side: (share: number) => SurfaceNode, borders: readonly Polyline[]) {
  const [start, end] = [side(0).point, side(1).point];
  for (const points of borders.map(edgeCourse).flatMap((line) => [line, line.toReversed()])) {
    const [first, last] = [points[0], points.at(-1)];
    if (!first || !last || !isAt(first, start) || !isAt(last, end)) continue;
    const steps = points.map((point, index) => vecDistance(point, points[index - 1] ?? point));
    const length = steps.reduce((sum, step) => sum + step, 0);
    const placed: { point: Vec3; share: number }[] = [];
    for (const [index, point] of points.entries()) {
      const share = shareOnSide(side, point, Math.min(1, (placed.at(-1)?.share ?? 0) + (steps[index] ?? 0) / length));
      if (share === null) break;
      placed.push({ point, share });
    }
    if (placed.length === points.length) return placed;
  }
  return null;
}

/** Follows the side from a share near that of the point; null when the point is not on it. */
function shareOnSide(side: (share: number) => SurfaceNode, point: Vec3, near: number): number | null {
  let share = near;
  for (let step = 0; step < 4; step += 1) {
    const here = side(share).point;
    if (isAt(point, here)) return share;
    const nudge = share > 0.5 ? -1e-4 : 1e-4;
    const speed = vecScale(vecSub(side(share + nudge).point, here), 1 / nudge);
    const move = vecDot(vecSub(point, here), speed) / vecDot(speed, speed);
    share = Math.min(1, near + 0.03, Math.max(0, near - 0.03, share + move));
  }
  return null;
}
