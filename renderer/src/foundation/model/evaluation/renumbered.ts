import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { SurfaceKind } from "../references/face-and-edge-refs.ts";
import { edgeSide, stripDuplicateSuffix } from "../references/topology-keys.ts";

import type { BodyMotion } from "./body-motion.ts";
import { findEdge, findFace } from "./find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "./result-body.ts";

/**
 * Faces and edges that share a name are numbered by their places, so the numbers change when a body is turned, and when
 * it gets more of them.
 */
export interface RenumberedBody {
  readonly before: ResultBody;
  readonly after: ResultBody;
  /** Null when the body was not moved as a whole. */
  readonly motion: BodyMotion | null;
}

const CLEARLY_NEARER = 3;

/** Undefined where only the number can tell. */
function sameOne<Item>(
  old: Item,
  [before, after]: readonly [readonly Item[], readonly Item[]],
  placeOf: (item: Item) => Vec3,
  motion: BodyMotion | null,
): Item | undefined {
  if (after.length < 2 || (!motion && before.length === after.length)) return undefined;
  const place = motion ? motion.carry(placeOf(old)) : placeOf(old);
  const farness = (item: Item): number => vecDistance(placeOf(item), place);
  // A post whose rim was rounded meanwhile has its middle a little lower.
  const [nearest, next] = after.toSorted((a, b) => farness(a) - farness(b));
  return nearest && next && CLEARLY_NEARER * farness(nearest) <= farness(next) ? nearest : undefined;
}

/** What the face that had the key is now. */
export function renumberedFace(
  { before, after, motion }: RenumberedBody,
  key: string,
  surface?: SurfaceKind,
): ResultFace | undefined {
  const found = findFace(before, key);
  const name = stripDuplicateSuffix(found?.key ?? key);
  const alike = ({ faces }: ResultBody): readonly ResultFace[] =>
    faces.filter((face) => face.surface === (surface ?? found?.surface) && stripDuplicateSuffix(face.key) === name);
  const old = found && (surface === undefined || found.surface === surface) ? found : alike(before)[0];
  return old && sameOne(old, [alike(before), alike(after)], ({ centroid }) => centroid, motion);
}

export function renumberedEdge({ before, after, motion }: RenumberedBody, key: string): ResultEdge | undefined {
  const old = findEdge(before, key);
  if (!old) return undefined;
  const name = edgeSide(old.key);
  const alike = ({ edges }: ResultBody): readonly ResultEdge[] => edges.filter((edge) => edgeSide(edge.key) === name);
  return sameOne(old, [alike(before), alike(after)], ({ midpoint }) => midpoint, motion);
}
