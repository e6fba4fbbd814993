/*
 * Filters the faces or edges of a body by a short text of terms. Both kinds are first reduced to
 * the same few properties, so one set of tests serves them. The terms run from left to right, and
 * each test is made from what is still left, which makes the order matter for ">" and "<".
 * Malformed text throws an ApiError, while a selector that matches nothing gives an empty list.
 */
import { vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { isSeam } from "#foundation/model/evaluation/seam.ts";

import { ApiError } from "../errors/api-error.ts";

/** What selectors look at. */
interface Selectable {
  /** The kind of surface or curve. */
  readonly type: string;
  /**
   * Null fails the tests of "+", "-", "|" and "#", whatever the axis.
   */
  readonly direction: Vec3 | null;
  /**
   * What ">" and "<" measure: a single point, not the extent of the item.
   */
  readonly position: Vec3;
  /** Against its direction is another direction. */
  readonly signed: boolean;
}

/** "+Z", "|X", ">Y", "%PLANE" and the like, joined by "and": each term narrows what the terms before it left. */
export const selectFaces = ({ faces }: ResultBody, selector: string): readonly ResultFace[] =>
  applySelector(
    faces,
    ({ surface, normal, centroid }) => ({ type: surface, direction: normal, position: centroid, signed: true }),
    selector,
  );

/**
 * Seams are left out, and curves other than lines get no direction, so only their kind and place
 * can select them.
 */
export const selectEdges = (body: ResultBody, selector: string): readonly ResultEdge[] =>
  applySelector(
    body.edges.filter((edge) => !isSeam(body, edge)),
    ({ curve, direction, midpoint }) => ({
      type: curve,
      direction: curve === "line" ? direction : null,
      position: midpoint,
      signed: false,
    }),
    selector,
  );

function applySelector<Item>(
  items: readonly Item[],
  describe: (item: Item) => Selectable,
  selector: string,
): readonly Item[] {
  // Needs white space on both sides of "and": "+Zand>X" stays one term and fails on its axis.
  const terms = selector
    .split(/\sand\s/iu)
    .map((term) => term.trim())
    .filter((term) => term !== "");
  if (terms.length === 0) throw new ApiError("invalidParams", "Empty selector");

  let kept = items.map((item) => ({ item, ...describe(item) }));
  // The test is made before the filter runs, from the items left so far. With a flat face on top,
  // "%CONE and >Z" finds the highest cone, but ">Z and %CONE" finds nothing.
  for (const term of terms) kept = kept.filter(termTest(term, selector, kept));
  return kept.map(({ item }) => item);
}

/**
 * Unit vectors, so the product with a direction of length 1 is a cosine.
 */
const AXES = new Map<string, Vec3>([
  ["X", [1, 0, 0]],
  ["Y", [0, 1, 0]],
  ["Z", [0, 0, 1]],
]);
/** How far cosines of directions may be from 1 or 0. */
const COSINE_TOLERANCE = 1e-6;

type Test = (candidate: Selectable) => boolean;

/** Makes the test of one term; the farthest items are sought among the candidates. */
function termTest(term: string, selector: string, candidates: readonly Selectable[]): Test {
  const operator = term.slice(0, 1);
  const argument = term.slice(1).trim();
  // Comes before the axis is read, as a kind is no axis. An unknown kind matches nothing and
  // throws no error.
  if (operator === "%") return ({ type }) => type === argument.toLowerCase();

  const axis = AXES.get(argument.toUpperCase());
  if (!axis) {
    throw new ApiError("invalidParams", `Selector "${selector}": unknown axis "${argument}"`, {
      hint: 'Axes are X, Y or Z, e.g. ">Z", "+X", "|Y".',
    });
  }
  switch (operator) {
    case "+":
      return isAlong(axis);
    case "-":
      return isAlong(vecScale(axis, -1));
    case "|":
      return hasCosine(axis, (cosine) => Math.abs(cosine) > 1 - COSINE_TOLERANCE);
    case "#":
      // About 0.00006° of play, against some 0.08° for the parallel tests, since a cosine is flat
      // near 1.
      return hasCosine(axis, (cosine) => Math.abs(cosine) < COSINE_TOLERANCE);
    case ">":
      return isFarthest(axis, candidates);
    case "<":
      return isFarthest(vecScale(axis, -1), candidates);
    default:
      throw new ApiError("invalidParams", `Selector "${selector}": unknown operator "${operator}"`, {
        hint: 'Use +Z/-Z, |Z, #Z, >Z, <Z, %PLANE, %CYLINDER, %LINE or %CIRCLE, joined by " and ".',
      });
  }
}

const hasCosine =
  (axis: Vec3, test: (cosine: number, signed: boolean) => boolean): Test =>
  ({ direction, signed }) =>
    direction !== null && test(vecDot(direction, axis), signed);

const isAlong = (axis: Vec3): Test =>
  hasCosine(axis, (cosine, signed) => (signed ? cosine : Math.abs(cosine)) > 1 - COSINE_TOLERANCE);

/**
 * Keeps all items that tie for the farthest place.
 */
function isFarthest(axis: Vec3, candidates: readonly Selectable[]): Test {
  let farthest = -Infinity;
  let nearest = Infinity;
  for (const { position } of candidates) {
    const distance = vecDot(position, axis);
    farthest = Math.max(farthest, distance);
    nearest = Math.min(nearest, distance);
  }
  // Grows with the spread: 1e-6 up to a spread of 1000, then 1e-5 at 10,000.
  const tolerance = Math.max(1e-6, (farthest - nearest) * 1e-9);
  return ({ position }) => vecDot(position, axis) >= farthest - tolerance;
}
