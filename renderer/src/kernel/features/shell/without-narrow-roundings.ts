import { BodyEdit, baseKeyOf } from "../../direct/body-edit.ts";
import { defeature } from "../../direct/defeature.ts";
import { putFilletsBack } from "../../direct/fillets/put-back.ts";
import type { FilletRecord } from "../../direct/fillets/take-off.ts";
import type { EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";
import { numberFaceNames } from "../../naming/name-faces.ts";
import { adjacentFaceIndices, faceBeyond } from "../../topology/adjacent-faces.ts";
import { convexityOfEdge } from "../fillet/edge-convexity.ts";
import { asPiece } from "../pieces/join-pieces.ts";

import type { WallOptions } from "./hollow-solid.ts";
import type { Hollowing } from "./read-shell.ts";

/** In millimetres. A rounding behind the wall that is smaller can't be seen. */
const SMALLEST_RADIUS = 1e-3;
/** What can be taken off at all takes less than a second. */
const PART_OF_TIME = 0.1;

/**
 * The request for the solid without these roundings, where they end at wider ones as those of a tray's upright edges may
 * at its bottom. The library can't carry on the faces in the corners between them, and searches for long: so all come
 * off, and what the walls leave of the wider ones is made anew. Null without such corners, or where that fails.
 */
export async function withoutNarrowRoundings(
  context: KernelContext,
  state: EvaluationState,
  { solid, openFaces, thicknesses }: Hollowing,
  removed: ReadonlySet<number>,
  { featureId, thickness }: WallOptions,
): Promise<Hollowing | null> {
  const chain = roundFacesFrom(context, solid, removed);
  if ([...chain].some((index) => openFaces.has(index) || thicknesses.has(index))) return null;
  // Keys may differ in nothing but their counters, which change with every operation.
  const marks = solid.faces.map((_, index) => `${featureId}:face${index}`);
  const marked = solid.faces.map((face, index) => ({ ...face, key: marks[index] ?? face.key, aliases: [] }));
  const wider = widerRoundings(context, { ...solid, faces: marked }, chain, removed);
  if (!wider) return null;

  const frame = { context, state, featureId, label: "Shell" };
  const edit = new BodyEdit(frame, asPiece({ ...solid, faces: marked }), (key) => key, 0);
  const isBare = await edit.attempt(async (trial) => {
    if (!(await defeature(trial, [...chain], PART_OF_TIME))) return false;
    const fillets = wider.filter(({ radius }) => radius > thickness + SMALLEST_RADIUS);
    putFilletsBack(trial, { fillets, corners: [] });
    return context.volumeOf(trial.body.shape) > context.volumeOf(solid.shape);
  });
  if (!isBare) return null;

  const { shape, faces } = edit.body;
  const origins = faces.map((face) => marks.indexOf(baseKeyOf(face)));
  if ([...openFaces, ...thicknesses.keys()].some((index) => !origins.includes(index))) return null;
  const names = faces.map((face, index) => {
    const origin = solid.faces[origins[index] ?? -1] ?? face;
    return { key: baseKeyOf(origin), aliases: origin.aliases };
  });
  const positions = [...origins.entries()];
  return {
    solid: { shape, faces: context.withKeys(faces, numberFaceNames(names, faces)) },
    openFaces: new Set(positions.flatMap(([index, origin]) => (openFaces.has(origin) ? [index] : []))),
    thicknesses: new Map(
      [...thicknesses].flatMap(([face, own]) =>
        positions.flatMap(([index, origin]): readonly [number, number][] => (origin === face ? [[index, own]] : [])),
      ),
    ),
  };
}

/** These faces and all round ones that hang together with them. */
function roundFacesFrom(context: KernelContext, solid: NamedShape, start: Iterable<number>): ReadonlySet<number> {
  const topology = context.topologyOf(solid.shape);
  const found = new Set(start);
  for (const index of found) {
    for (const next of adjacentFaceIndices(topology, index)) if (!solid.faces[next]?.normal) found.add(next);
  }
  return found;
}

/** Null unless the rest of the chain is roundings between flat faces, and corners where the removed ones end at them. */
function widerRoundings(
  context: KernelContext,
  solid: NamedShape,
  chain: ReadonlySet<number>,
  removed: ReadonlySet<number>,
): readonly FilletRecord[] | null {
  const topology = context.topologyOf(solid.shape);
  const fillets: FilletRecord[] = [];
  let hasCorners = false;
  for (const index of chain) {
    const face = solid.faces[index];
    if (!face || removed.has(index)) continue;
    const { id, centroid } = face;
    if (id.type === "cylinder") {
      const smooth = (topology.faceEdges[index] ?? []).filter(
        (edge) => convexityOfEdge(context, solid, edge) === "smooth",
      );
      const beside = new Set(smooth.map((edge) => faceBeyond(topology, edge, index)));
      const [first, second, third] = [...beside].flatMap((side) =>
        solid.faces[side]?.normal ? solid.faces[side].key : [],
      );
      if (!id.convex || !first || !second || third) return null;
      fillets.push({ name: face, sides: [first, second], centroid, radius: id.radius });
    } else {
      const around = adjacentFaceIndices(topology, index);
      if (!around.every((other) => chain.has(other)) || !around.some((other) => removed.has(other))) return null;
      hasCorners = true;
    }
  }
  return hasCorners ? fillets : null;
}
