import { vecCross, vecLength } from "#foundation/basics/math/vec3.ts";
import type { BodyEdit } from "#kernel/direct/body-edit.ts";
import { defeature } from "#kernel/direct/defeature.ts";
import { putFilletsBack } from "#kernel/direct/fillets/put-back.ts";
import type { FilletRecord } from "#kernel/direct/fillets/take-off.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices, faceBeyond } from "#kernel/topology/adjacent-faces.ts";

import type { Hollowing } from "../read-shell.ts";
import type { ShellJob } from "../shell-job.ts";

import { editHollowing, marksOf } from "./edit-hollowing.ts";
import { withSharpEdges } from "./with-sharp-edges.ts";

/** In millimetres. A rounding behind the wall that is smaller can't be seen. */
const SMALLEST_RADIUS = 1e-3;
const PARALLEL = 1e-6;
/** What can be taken off at all takes less than a second. */
const PART_OF_WORK = 0.1;

/**
 * The request for the solid without these roundings, where they end at wider ones as those of a tray's upright edges may
 * at its bottom. The library can't carry on the faces in the corners between them, and searches for long: so all come
 * off, and what the walls leave of the wider ones is made anew. Null without such corners, or where that fails.
 */
export async function withoutNarrowRoundings(
  { context, state, request, options: { featureId, thickness } }: ShellJob,
  removed: ReadonlySet<number>,
  /** Else it is the last resort. */
  needsCorners: boolean,
): Promise<Hollowing | null> {
  const { solid, openFaces, thicknesses } = request;
  const chain = roundFacesFrom(context, solid, removed);
  if ([...chain].some((index) => openFaces.has(index) || thicknesses.has(index))) return null;
  const marks = marksOf(solid, featureId);
  const marked = solid.faces.map((face, index) => ({ ...face, key: marks[index] ?? face.key, aliases: [] }));
  const kept = keptRoundings(context, { ...solid, faces: marked }, chain, removed, thickness);
  if (!kept || (needsCorners && !kept.hasCorners)) return null;

  const withoutAny = async (trial: BodyEdit): Promise<boolean> => {
    if (!(await defeature(trial, [...chain], PART_OF_WORK))) return false;
    // The library may fill a whole step to be rid of the rounding at its foot.
    return kept.inner.size === 0 || marks.every((mark, index) => chain.has(index) || trial.has(mark));
  };
  const withSides = (trial: BodyEdit): boolean => {
    const sharp = kept.inner.size > 0 ? withSharpEdges(context, solid, chain) : null;
    if (!sharp || !context.isSolidValid(sharp.shape)) return false;
    const names = sharp.origins.map((origin) => ({ key: marks[origin] ?? "", aliases: [] }));
    trial.take({ shape: sharp.shape, faces: context.withKeys(context.describeShape(sharp.shape), names) });
    return true;
  };
  return editHollowing(context, state, request, featureId, async (trial) => {
    if (!(await trial.attempt(withSides)) && !(await withoutAny(trial))) return false;
    // Those of outer edges run round those of inner ones, which may be less round.
    const isInner = ({ name }: FilletRecord) => kept.inner.has(name.key);
    const beside = { corners: [], sharpEdges: new Set<string>() };
    putFilletsBack(trial, { ...beside, fillets: kept.fillets.filter(isInner) });
    putFilletsBack(trial, { ...beside, fillets: kept.fillets.filter((fillet) => !isInner(fillet)) });
    return context.volumeOf(trial.body.shape) > context.volumeOf(solid.shape);
  });
}

/** Whether it is worth trying to make wider roundings anew. */
export function mayBeMadeAnew(
  context: KernelContext,
  { solid, openFaces, thicknesses }: Hollowing,
  removed: ReadonlySet<number>,
  thickness: number,
): boolean {
  const chain = roundFacesFrom(context, solid, removed);
  if ([...chain].some((index) => openFaces.has(index) || thicknesses.has(index))) return false;
  return keptRoundings(context, solid, chain, removed, thickness) !== null;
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

interface KeptRoundings {
  readonly fillets: readonly FilletRecord[];
  /** Whether removed roundings end at others in a way that the library can't undo. */
  readonly hasCorners: boolean;
  /** The keys of those along edges that point into the solid. */
  readonly inner: ReadonlySet<string>;
}

/**
 * What is left behind the walls of the chain's other roundings. Null unless these are roundings between flat faces, and
 * corners where the removed ones end at them.
 */
function keptRoundings(
  context: KernelContext,
  solid: NamedShape,
  chain: ReadonlySet<number>,
  removed: ReadonlySet<number>,
  thickness: number,
): KeptRoundings | null {
  const topology = context.topologyOf(solid.shape);
  const isInner = (index: number): boolean => {
    const id = solid.faces[index]?.id;
    return id?.type === "cylinder" && !id.convex;
  };
  const fillets: FilletRecord[] = [];
  let hasCorners = false;
  const hasInner = [...chain].some(isInner);
  for (const index of chain) {
    const face = solid.faces[index];
    if (!face || removed.has(index)) continue;
    const { id, centroid } = face;
    if (id.type === "cylinder") {
      const smooth = (topology.faceEdges[index] ?? []).filter(
        (edge) => convexityOfEdge(context, solid, edge) === "smooth",
      );
      const beside = new Set(smooth.map((edge) => faceBeyond(topology, edge, index)));
      const [first, second, third] = [...beside].flatMap((side) => {
        const { key, normal } = solid.faces[side] ?? {};
        return key && normal ? { key, normal } : [];
      });
      if (!first || !second || third) return null;
      // The round end of a slot has no edge under it.
      if (!id.convex && vecLength(vecCross(first.normal, second.normal)) < PARALLEL) return null;
      const isLeft = !id.convex || id.radius > thickness + SMALLEST_RADIUS;
      if (isLeft) fillets.push({ name: face, sides: [first.key, second.key], centroid, radius: id.radius });
    } else {
      const around = adjacentFaceIndices(topology, index);
      const isWithin = around.every((other) => chain.has(other));
      const isEnd = around.some((other) => removed.has(other));
      if (!(isWithin && isEnd) && !around.some(isInner)) return null;
      // The library takes others off that run round inner edges, but none that leaves a patch on a face behind one.
      if (isEnd && (!isWithin || !hasInner)) hasCorners = true;
    }
  }
  return {
    fillets,
    hasCorners,
    inner: new Set([...chain].filter(isInner).flatMap((index) => solid.faces[index]?.key ?? [])),
  };
}
