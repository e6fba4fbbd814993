import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";

import { loftThrough } from "../../loft/loft-through.ts";
import { blendedSection } from "../../loft/sections.ts";
import { keepsAway } from "../checks/room-for-walls.ts";
import { requireHollow } from "../hollow-solid.ts";
import type { Hollowing } from "../read-shell.ts";
import type { ShellJob } from "../shell-job.ts";
import { wallOrOpeningKey } from "../wall-key.ts";

import { ductOf, hasFadingCorner, isFreelyRound, type Duct } from "./duct.ts";
import { moveSides, type Offset } from "./outlines.ts";

/** The library has mostly found what it can by then. */
export const SEARCH_LIMIT_MS = 30_000;

/**
 * Gives walls to a loft whose corners fade out, where the library mostly fails after a long search, and to a vase, for
 * which it may take minutes: their other side is a loft as well. Null for other bodies, and where the library has to try
 * after all.
 */
export function shellDuct({ context, state, body, request, options }: ShellJob, clearance = 0): BodyRecord | null {
  const { solid, openFaces, thicknesses } = request;
  const { featureId, thickness, outward } = options;
  const duct = thicknesses.size === 0 ? ductOf(context, request) : null;
  const isVase = duct !== null && isFreelyRound(duct, solid);
  if (!duct || !(isVase || hasFadingCorner(duct, solid))) return null;
  const keyOf = (face: number) => stripDuplicateSuffix(solid.faces[face]?.key ?? "");
  const movedKeyOf = (face: number) =>
    wallOrOpeningKey(featureId, solid.faces[face]?.key ?? "", openFaces.has(face), outward ? "outer" : "inner");
  try {
    const inner = clearance > 0 ? movedSolid(context, duct, request, [clearance, clearance], keyOf) : solid;
    const distance = outward ? clearance + thickness : -thickness;
    const moved = inner && movedSolid(context, duct, request, [distance, clearance], movedKeyOf);
    if (moved) {
      const [whole, room] = outward ? [moved, inner] : [inner, moved];
      const shell = { ...body, shape: whole.shape, faces: whole.faces };
      context.combine(shell, room, "cut", featureId, state.featureOrder);
      requireHollow(context, solid, shell.shape, options);
      return shell;
    }
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
  }
  if (!isVase) context.clock.limit(SEARCH_LIMIT_MS, "try again, or a thinner wall");
  return null;
}

/** The solid with its walled faces moved outwards by the first distance, and its open ends by the second. */
export function movedSolid(
  context: KernelContext,
  { sides, ends: [start, end] }: Duct,
  request: Hollowing,
  [distance, openDistance]: readonly [number, number],
  keyOf: (face: number) => string,
  /** Whether its edges are still to be rounded, and may come too near to round ones of the solid until then. */
  isSharp = false,
): NamedShape | null {
  const moveEnd = (place: Duct["ends"][0]) => {
    const way = request.openFaces.has(place.face) ? openDistance : distance;
    return { ...place, point: vecAdd(place.point, vecScale(place.normal, way)) };
  };
  const offset: Offset = { distance, ends: [moveEnd(start), moveEnd(end)] };
  const moved = moveSides(sides, offset);
  if (!moved) return null;
  if (!isSharp && !keepsAway(context, request, moved.sections.flat(2), Math.abs(distance))) return null;
  const sections = moved.sections.map((pieces) => blendedSection(context, pieces));
  const { shape, history } = loftThrough(
    context,
    sections.map(({ wire }) => wire),
    { isMatched: true },
  );
  const { faceIndexOf } = context.topologyOf(shape);
  const origins = new Map<number, number>();
  if (history.first) origins.set(faceIndexOf(history.first), start.face);
  if (history.last) origins.set(faceIndexOf(history.last), end.face);
  for (const [index, edge] of (sections[0]?.edges ?? []).entries()) {
    const origin = moved.sides[index]?.face;
    for (const face of history.generated(edge)) if (origin !== undefined) origins.set(faceIndexOf(face), origin);
  }
  return keyNewShapeBy(context, shape, (_, position) => keyOf(origins.get(position) ?? -1));
}
