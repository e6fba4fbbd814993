import { turnsInsideOut } from "#kernel/direct/slabs/room-to-move.ts";
import { convexityOfEdge, dihedralAngleAt } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { wallsThatStandOut } from "../checks/room-for-walls.ts";
import { footedDuctOf } from "../duct/footed-duct.ts";
import type { Hollowing } from "../read-shell.ts";
import type { ShellJob } from "../shell-job.ts";
import { withoutFaces } from "../without-faces.ts";

import { pointedBevels } from "./pointed-bevels.ts";
import { feetBeside, withFilledEdges } from "./with-filled-edges.ts";
import { mayBeMadeAnew, withoutNarrowRoundings } from "./without-narrow-roundings.ts";

/** In radians. Faces on both sides of a strip that turn further away from each other never meet behind it. */
const HALF_TURN = Math.PI - 0.01;

/** Of hundreds of parts none took half as much; with more, the library would search for as long again and find nothing. */
const MOST_WORK = 0.6;
/** The same where the edges can be filled or made anew instead. */
const MOST_BESIDE_ANOTHER = 0.3;
/** Mostly what can be taken off at all takes a twentieth, so more is spent only where the walls need it. */
const PART_OF_WORK = 0.2;

interface BareRequest {
  readonly request: Hollowing;
  /** Positions in the whole solid of removed faces behind which a wall is still to be added. */
  readonly corners: readonly number[];
  /** The same for bevels behind which the walls meet in a point. */
  readonly bevels: readonly number[];
  /** Whether wider roundings were made anew: in their corners the whole solid may stand out by some micrometres. */
  readonly isRemade: boolean;
}

/** Positions of faces. */
interface SmallEdges {
  readonly removed: ReadonlySet<number>;
  /** Those of the removed where chamfers meet. */
  readonly corners: readonly number[];
  readonly bevels: readonly number[];
  /** Roundings that stay. */
  readonly posts: readonly number[];
}

/**
 * The request for the solid without the chamfers or roundings that its walls swallow: the room behind them has sharp
 * edges, but the library can't find that by itself. Nor can it move the small triangles where three chamfers meet. Null
 * when there are none of them, or when they can't be taken off.
 */
export async function withoutSmallEdges(job: ShellJob): Promise<BareRequest | null> {
  const { context, state, request, options } = job;
  const { featureId, thickness } = options;
  const { removed, corners, bevels, posts } = smallEdgesOf(job);
  if (removed.size === 0) return null;
  const remade = async (needsCorners: boolean): Promise<BareRequest | null> => {
    if (corners.length + bevels.length > 0) return null;
    // Posts can't stay where the wider roundings that they end at come off.
    const narrowOnes = new Set([...removed, ...posts]);
    const whole = await withoutNarrowRoundings(job, narrowOnes, needsCorners);
    return whole && { request: whole, corners: posts, bevels, isRemade: true };
  };
  const early = await remade(true);
  if (early) return early;
  const search = async (part: number): Promise<BareRequest | null> => {
    const bare = await withoutFaces(context, state, options.splined ?? request, removed, featureId, part);
    return bare && { request: bare, corners, bevels, isRemade: false };
  };
  const filled = async (): Promise<BareRequest | null> => {
    const whole = await withFilledEdges(context, state, request, removed, featureId);
    return whole && { request: whole, corners, bevels, isRemade: true };
  };
  const hasOtherWay =
    corners.length + bevels.length === 0 &&
    (mayBeMadeAnew(context, request, removed, thickness) || feetBeside(context, request.solid, removed).size > 0);
  // The room of a loft with a rounded foot can be found without.
  const isLastWay = !options.keepsPosts && !footedDuctOf(context, request);
  if (isLastWay && !hasOtherWay) return search(MOST_WORK);
  const part = isLastWay ? MOST_BESIDE_ANOTHER : PART_OF_WORK;
  return (await search(part)) ?? (await remade(false)) ?? (hasOtherWay ? filled() : null);
}

/** The chamfers and roundings that the walls swallow. */
export function smallEdgesOf({ context, request, options }: ShellJob): SmallEdges {
  const { solid, openFaces, thicknesses } = request;
  const { thickness } = options;
  const walled = [...solid.faces.keys()].filter((index) => !openFaces.has(index) && !thicknesses.has(index));
  const allRoundings = walled.filter((index) => isSwallowedRounding(context, solid, index, thickness));
  const posts = options.keepsPosts ? allRoundings.filter((index) => isBetweenOpenings(context, request, index)) : [];
  const roundings = new Set(allRoundings.filter((index) => !posts.includes(index)));
  const pointed = options.dropsBevels ? pointedBevels(context, request, thickness) : new Map<number, number>();
  const bevels = [...pointed].flatMap(([bevel, rounding]) => (roundings.has(rounding) ? [] : bevel));
  for (const bevel of pointed.keys()) roundings.add(bevel);
  const narrow = walled.filter(
    (index) => !roundings.has(index) && isNarrowChamfer(context, { solid, openFaces }, index, thickness),
  );
  const kept = wallsThatStandOut(context, { solid, openFaces }, narrow, thickness);
  const swallowed = new Set([...roundings, ...narrow.filter((index) => !kept.has(index))]);
  const corners = walled.filter((index) => !swallowed.has(index) && isChamferCorner(context, solid, index));
  return { removed: new Set([...swallowed, ...corners]), corners, bevels, posts };
}

/** Whether the face runs smoothly into another one, and a wall that thick ends in a sharp edge behind it. */
function isSwallowedRounding(context: KernelContext, solid: NamedShape, index: number, thickness: number): boolean {
  const { faces, faceEdges, edgeFaces } = context.topologyOf(solid.shape);
  const face = faces[index];
  return (
    !!face &&
    turnsInsideOut(context.oc, face, -thickness) &&
    (faceEdges[index] ?? []).some(
      (edge) => edgeFaces[edge]?.length === 2 && convexityOfEdge(context, solid, edge) === "smooth",
    )
  );
}

/** Whether all faces that the rounding runs into are open: of its edge, nothing but the wall behind it is left. */
export function isBetweenOpenings(
  context: KernelContext,
  { solid, openFaces }: Pick<Hollowing, "solid" | "openFaces">,
  index: number,
): boolean {
  const { faceEdges, edgeFaces } = context.topologyOf(solid.shape);
  const smooth = (faceEdges[index] ?? []).filter((edge) => convexityOfEdge(context, solid, edge) === "smooth");
  return smooth.length > 1 && smooth.every((edge) => edgeFaces[edge]?.some((face) => openFaces.has(face)));
}

/** Whether the walls beside the strip, or round the corner, meet before they are that thick. */
function isNarrowChamfer(
  context: KernelContext,
  { solid, openFaces }: Pick<Hollowing, "solid" | "openFaces">,
  face: number,
  thickness: number,
): boolean {
  const topology = context.topologyOf(solid.shape);
  const { faceEdges, edgeFaces, edgeGeoms } = topology;
  const lengthOf = (edge: number): number => edgeGeoms[edge]?.length ?? 0;
  const border = (faceEdges[face] ?? [])
    .filter((edge) => edgeFaces[edge]?.length === 2)
    .toSorted((a, b) => lengthOf(b) - lengthOf(a));
  const sides = border.slice(0, 2);
  if (sides.length < 2 || sides.some((edge) => edgeFaces[edge]?.some((other) => openFaces.has(other)))) return false;
  const turns = sides.map((edge) => {
    const middle = edgeGeoms[edge]?.midpoint;
    if (!middle || convexityOfEdge(context, solid, edge) !== "convex") return 0;
    return dihedralAngleAt(context.oc, topology, edge, middle) ?? 0;
  });
  const [first = 0, second = 0] = turns;
  if (first === 0 || second === 0 || first + second > HALF_TURN) return false;
  // Of the largest circle within a strip, or within the triangle where three of them meet.
  const around = border.length === 3 ? border : sides;
  const length = around.reduce((sum, edge) => sum + lengthOf(edge), 0);
  const width = ((border.length === 3 ? 4 : 2) * (solid.faces[face]?.area ?? Infinity)) / length;
  return width < thickness * (Math.tan(first / 2) + Math.tan(second / 2));
}

/** Whether the face is a flat triangle that turns only a little away from each of its neighbours. */
function isChamferCorner(context: KernelContext, solid: NamedShape, index: number): boolean {
  const topology = context.topologyOf(solid.shape);
  const edges = topology.faceEdges[index] ?? [];
  return (
    edges.length === 3 &&
    !!solid.faces[index]?.normal &&
    edges.every((edge) => {
      const middle = topology.edgeGeoms[edge]?.midpoint;
      if (!middle || convexityOfEdge(context, solid, edge) !== "convex") return false;
      return (dihedralAngleAt(context.oc, topology, edge, middle) ?? Infinity) < Math.PI / 4;
    })
  );
}
