import { vecAdd, vecDistance, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { NamedShape } from "#kernel/model/kernel-context.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { areParallel } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { nameSlab } from "../slabs/offset-slab.ts";

/** Between neighbouring facets: a circle of twelve is the coarsest. */
const WIDEST_TURN = (31 * Math.PI) / 180;
/** The corners of meshes lie a little beside their exact places. */
const SQUARE = 1e-4;
const MOST_FACETS = 400;
/** Any facet of a rod is as large as the next, and meant alone. */
const LARGER = 2;

/**
 * Moves a flat face together with the facets that round its edges, as in bodies that come from meshes: what lies behind
 * them gets longer. By itself the face would shrink to nothing between them. False where its edges aren't rounded so.
 */
export function moveWithFacets(edit: BodyEdit, key: string, distance: number): boolean {
  const { index, geom } = edit.find(key);
  const facets = geom.normal && facetsAround(edit, index, geom.normal);
  if (!geom.normal || !facets) return false;
  const way = vecScale(geom.normal, distance);
  const slabs = [index, ...facets].map((face, position) => slabOf(edit, face, position, way));
  edit.combine(edit.join(slabs), distance > 0 ? "join" : "cut");
  return edit.context.isSolidValid(edit.body.shape);
}

/** Up to the walls that run along the normal. What only slopes down to these is a bevel, which stays where it is. */
function facetsAround(edit: BodyEdit, start: number, normal: Vec3): readonly number[] | null {
  const { topology } = edit;
  const found = new Set([start]);
  let isRounding = false;
  for (const face of found) {
    const own = edit.faceAt(face).geom.normal ?? normal;
    for (const next of adjacentFaceIndices(topology, face)) {
      const { id, area, normal: other } = edit.faceAt(next).geom;
      if (found.has(next) || (id.type === "cylinder" && areParallel(id.axis, normal))) continue;
      if (!other) return null;
      const slope = vecDot(other, normal);
      if (Math.abs(slope) < SQUARE) continue;
      const isFacet = slope > 0 && vecDot(other, own) > Math.cos(WIDEST_TURN);
      if (!isFacet || LARGER * area > edit.faceAt(start).geom.area || found.size > MOST_FACETS) return null;
      found.add(next);
      isRounding ||= slope < Math.sin(WIDEST_TURN);
    }
  }
  found.delete(start);
  return isRounding ? [...found] : null;
}

function slabOf(edit: BodyEdit, index: number, position: number, way: Vec3): NamedShape {
  const { context, featureId } = edit;
  const { face, geom } = edit.faceAt(index);
  const slab = prismOf(context.oc, face, way);
  const place = vecAdd(geom.centroid, way);
  const distances = context.describeShape(slab).map(({ centroid }) => vecDistance(centroid, place));
  const image = distances.indexOf(Math.min(...distances));
  return nameSlab(context, featureId, position, geom, vecDot(way, geom.normal ?? way), slab, [image]);
}
