/*
 * Tries to explain the faces that no other feature has claimed as one straight extrusion.
 * findBaseExtrude takes its candidate directions from groups of parallel planes, and
 * extrusionAlong tests one direction at a time: flat caps at two levels, walls that run along it,
 * and a closed section traced from those walls. Fillets and chamfers on upright edges are taken
 * out of the section and returned as extras, so that the base keeps a sharp profile. The first
 * direction that passes wins.
 */
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { leadingPositive, vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { directionText, frameAlong, isNear, isParallel } from "../geometry/axes.ts";
import { largestBy, rangeOf } from "../geometry/numbers.ts";
import {
  freeFaces,
  indicesOf,
  sweepsAlong,
  type Face,
  type FaceOn,
  type FaceSet,
  type RecognitionIndex,
} from "../geometry/recognition-index.ts";
import { removeCornerBlends, type CornerBlend } from "../section/corner-blends.ts";
import { sectionLoops } from "../section/face-section.ts";
import { mergeCollinear } from "../section/loops.ts";
import { loopArea, sidesText } from "../section/segment.ts";

import { profileBlendFeatures } from "./blend-features.ts";
import { measured, type FoundBase, type SharpEdge } from "./recognized-feature.ts";

/** That with the most flat area across it first. */
function extrudeDirections(faces: readonly Face[]): Vec3[] {
  const planes = faces.filter((face) => face.surface === "plane");
  // A plane without a parallel partner can't be one of two caps. For a plate of 100 × 50 × 10 the
  // pairs have areas of 10000, 2000 and 1000, so the thin direction is tried first, although a box
  // would pass in all three.
  return groupAlike(planes, (a, b) => isParallel(a.normal, b.normal))
    .filter((group) => group.length >= 2)
    .map((group) => ({ dir: leadingPositive(group[0].normal), area: sumOf(group, ({ area }) => area) }))
    .toSorted((a, b) => b.area - a.area)
    .map(({ dir }) => dir);
}

function uprightEdge(frame: PlaneFrame, height: number, { corner, inDir, outDir }: CornerBlend): SharpEdge {
  // Turns a direction in the section a quarter clockwise, which points out of the material when
  // the loop runs counterclockwise. The direction [1, 0] gives minus v, the outside of a bottom
  // side.
  const wallNormal = ([x, y]: Vec2): Vec3 => vecAdd(vecScale(frame.u, y), vecScale(frame.v, -x));
  const a = planePoint(frame, ...corner);
  const b = vecAdd(a, vecScale(frame.normal, height));
  return { kind: "line", a, b, first: wallNormal(inDir), second: wallNormal(outDir) };
}

function extrusionAlong(index: RecognitionIndex, free: readonly Face[], blends: FaceSet, dir: Vec3): FoundBase | null {
  const { looseTol } = index;
  const isCap = (face: Face): face is FaceOn<"plane"> => face.surface === "plane" && isParallel(face.normal, dir);
  // One face that is neither cap, wall nor known blend rules the direction out. Blends along the
  // caps are let through here but not counted among the faces that the base explains.
  if (!free.every((face) => isCap(face) || sweepsAlong(face, dir) || blends.has(face.index))) return null;
  const [caps, walls] = [free.filter(isCap), free.filter((face) => sweepsAlong(face, dir))];
  const levels = caps.map(({ point }) => vecDot(point, dir));
  const [low, high] = rangeOf(levels);
  const height = high - low;
  // Caps at 0 and 10 pass, but a third level at 4 means a step in the body, which one extrusion
  // can't give.
  if (height < looseTol || !levels.every((at) => isNear(at, low, looseTol) || isNear(at, high, looseTol))) return null;

  // The frame sits at the lower cap, so the height counts upwards from there along dir.
  const frame = frameAlong(vecScale(dir, low), dir);
  const traced = sectionLoops(index, walls, frame) ?? [];
  const outer = largestBy(traced, (loop) => Math.abs(loopArea(loop)));
  const inner = traced.filter((loop) => loop !== outer);
  // The outline has to run counterclockwise and each hole clockwise. The signed areas then add up
  // to the net area: an outline of 5000 and a hole of -100 give a profile of 4900.
  if (!outer || loopArea(outer) <= 0 || inner.some((loop) => loopArea(loop) >= 0)) return null;

  // Straight pieces in line are joined first, so a wall that was split in two reaches the corner
  // search as one side.
  const cleaned = [outer, ...inner].map((loop) => removeCornerBlends(mergeCollinear(loop, looseTol), looseTol));
  const loops = cleaned.map(({ loop }) => loop);
  const corners = cleaned.flatMap((loop) => loop.blends);
  const extras = profileBlendFeatures(corners, (corner) => uprightEdge(frame, height, corner));
  // Faces of corner blends belong to the extras and are left out of the base's own list, yet the
  // returned total still covers both.
  const blended = new Set(extras.flatMap(({ faces }) => faces));
  const faces = indicesOf([...caps, ...walls]);
  const sides = sidesText(loops[0] ?? []);
  return {
    base: {
      kind: "extrude",
      label: sides ? `Base extrude ${sides} × ${formatMm(height)}` : `Base extrude ${formatMm(height)} mm`,
      faces: faces.filter((face) => !blended.has(face)),
      params: [
        measured("Height", height),
        measured("Profile area", sumOf(loops, loopArea), "mm²"),
        { name: "Profile segments", value: loops.flat().length },
        { name: "Direction", value: directionText(dir) },
      ],
      rebuild: true,
      handle: false,
      data: { kind: "extrude", frame, height, loops },
    },
    extras,
    faces,
  };
}

/** Explains all free faces, but for blends along the caps, as one extruded profile. */
export function findBaseExtrude(index: RecognitionIndex, claimed: FaceSet, blends: FaceSet): FoundBase | null {
  const free = freeFaces(index, claimed);
  for (const dir of extrudeDirections(free)) {
    const found = extrusionAlong(index, free, blends, dir);
    if (found) return found;
  }
  return null;
}
