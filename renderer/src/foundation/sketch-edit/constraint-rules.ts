/*
 * Turns a selection of ids into the constraints to add, or into a reason to show the user; the
 * sketch itself is only read. The ids are resolved to entities first, then `fixed` goes to
 * `newLocks`, which has to know the locks already there, and the other kinds go through `refsFor`
 * to a table of rules that judge the selection alone. Both paths answer with a list of refs per
 * new constraint or with a plain string, and that difference in type is what tells success from
 * refusal.
 */
import {
  entityEndpoints,
  entityPointIds,
  isCurveEntity,
  isEllipticEntity,
  isRoundEntity,
} from "#foundation/model/sketch/entities.ts";
import type {
  ConstraintKind,
  CurveEntity,
  EntityMap,
  Sketch,
  SketchConstraint,
  SketchEntity,
} from "#foundation/model/sketch/sketch.ts";

import type { EditRefusal } from "./sketch-edit.ts";
import { sketchIndex } from "./sketch-index.ts";
import { splineEndHandle } from "./spline-end-handle.ts";

/**
 * Has no id yet, as nothing here adds it to a sketch.
 */
export type ConstraintRequest = Omit<SketchConstraint, "id">;

export type ConstraintAnswer =
  | { readonly ok: true; readonly constraints: readonly ConstraintRequest[] }
  | ({ readonly ok: false } & EditRefusal);

/** The constraints of that kind that the selection asks for, or why it can't be constrained so. */
export function applyConstraintRules(
  sketch: Sketch,
  kind: ConstraintKind,
  selection: readonly string[],
): ConstraintAnswer {
  const { entities } = sketchIndex(sketch);
  // The set drops repeated ids but keeps the order of selection, which decides the order of refs;
  // ids without an entity, such as those of constraints, vanish here.
  const items = [...new Set(selection)].flatMap((id) => entities.get(id) ?? []);
  const answer = kind === "fixed" ? newLocks(sketch, entities, items) : refsFor(kind, items);
  if (typeof answer === "string") return { ok: false, reason: answer };
  return { ok: true, constraints: answer.map((refs) => ({ kind, refs })) };
}

/** What each new constraint refers to, or why there is none. */
type Refs = readonly (readonly string[])[] | string;

/**
 * The selection sorted by what the rules ask for, each list in the order of selection. A line is
 * in `lines` and in `curves`. Rules compare the length of a list with that of `items` to make sure
 * that nothing else was selected.
 */
interface Picked {
  readonly items: readonly SketchEntity[];
  readonly points: readonly string[];
  readonly lines: readonly string[];
  readonly curves: readonly CurveEntity[];
}

function refsFor(kind: Exclude<ConstraintKind, "fixed">, items: readonly SketchEntity[]): Refs {
  // Comes before the rules because `CurveEntity` includes texts, and a rule like `pointOnObject`
  // turns away only splines.
  if (items.some((item) => item.kind === "text")) return "Constrain the text by its anchor point.";
  const idsOf = (wanted: SketchEntity["kind"]) => items.filter((item) => item.kind === wanted).map(({ id }) => id);
  return rules[kind]({ items, points: idsOf("point"), lines: idsOf("line"), curves: items.filter(isCurveEntity) });
}

/**
 * Both lengths are needed: p1 p2 l1 has two points as well, but three items.
 */
const twoPoints = ({ items, points }: Picked) => items.length === 2 && points.length === 2;
const twoLines = ({ items, lines }: Picked) => items.length === 2 && lines.length === 2;

/**
 * Two points give one constraint between them, lines give one each: l1 l2 l3 becomes [l1], [l2],
 * [l3]. An empty selection would pass the comparison of lengths as 0 = 0, hence the check for at
 * least one line.
 */
const level = (picked: Picked): Refs => {
  if (twoPoints(picked)) return [picked.points];
  const { items, lines } = picked;
  return lines.length > 0 && lines.length === items.length
    ? lines.map((line) => [line])
    : "Select lines or two points.";
};
const direction = (picked: Picked): Refs => (twoLines(picked) ? [picked.lines] : "Select two lines.");
const fromPattern = (): Refs => "Created by the sketch Pattern tool.";

/**
 * The type demands an entry for each kind but `fixed`, so a new kind doesn't compile until it has
 * a rule.
 */
const rules: Readonly<Record<Exclude<ConstraintKind, "fixed">, (picked: Picked) => Refs>> = {
  coincident: (picked) => (twoPoints(picked) ? [picked.points] : "Select two points."),
  horizontal: level,
  vertical: level,
  parallel: direction,
  perpendicular: direction,
  tangent: ({ items, curves: [first, second] }) => {
    if (items.length !== 2 || !first || !second) return TANGENT_CURVES;
    return tangencyProblem(first, second) ?? [[first.id, second.id]];
  },
  equal: ({ items, lines }) => {
    const [first, ...others] = items;
    const alike = lines.length === items.length || items.every(isRoundEntity);
    if (!first || others.length === 0 || !alike) return "Select two or more lines, or two or more circles/arcs.";
    // Ties each further item to the first, so n items need n - 1 constraints: c1 a1 c2 gives [c1,
    // a1] and [c1, c2].
    return others.map((other) => [first.id, other.id]);
  },
  midpoint: ({ items, points, lines }) =>
    items.length === 2 && points.length === 1 && lines.length === 1
      ? [[...points, ...lines]]
      : "Select a point and a line.",
  // Passes two points with a line or three points. The line goes last wherever it was picked, so
  // l1 p3 p4 becomes [p3, p4, l1]; of three points the last one picked is the centre.
  symmetric: ({ items, points, lines }) =>
    items.length === 3 && points.length >= 2 && points.length + lines.length === 3
      ? [[...points, ...lines]]
      : "Select two points and a line (or a centre point).",
  concentric: ({ items }) =>
    items.length === 2 && items.every((item) => isRoundEntity(item) || isEllipticEntity(item))
      ? [items.map(({ id }) => id)]
      : "Select two circles, arcs or ellipses.",
  pointOnObject: ({ items, points, curves: [curve] }) => {
    if (items.length !== 2 || points.length !== 1 || !curve) return "Select a point and a curve.";
    if (curve.kind === "spline") return "Points can be placed on lines, circles, arcs and ellipses.";
    return [[...points, curve.id]];
  },
  translate: fromPattern,
  rotate: fromPattern,
};

const TANGENT_CURVES = "Select a circle or arc and another curve, or a spline and a curve sharing its end.";

function tangencyProblem(first: CurveEntity, second: CurveEntity): string | undefined {
  const curves = [first, second];
  const has = (kind: CurveEntity["kind"]) => curves.some((curve) => curve.kind === kind);
  if (has("spline")) return splineTangencyProblem(first, second);
  // At least one circle or arc, with nothing but lines beside it otherwise: l1 c1 and a1 c1 pass,
  // l1 l2 has nothing round, and a1 e1 fails on the ellipse, which goes with a line only.
  const round = curves.some(isRoundEntity) && curves.every((curve) => curve.kind === "line" || isRoundEntity(curve));
  return round || (has("line") && has("ellipse")) ? undefined : TANGENT_CURVES;
}

/** The solver turns a spline by its end handle, so the curves have to meet there. */
function splineTangencyProblem(first: CurveEntity, second: CurveEntity): string | undefined {
  const curves = [first, second];
  if (!curves.every(({ kind }) => kind === "line" || kind === "arc" || kind === "spline")) {
    return "A spline can be tangent to a line, arc or spline sharing its end point.";
  }
  // Compares point ids, not positions: ends that merely lie on the same spot don't count as
  // shared.
  const shared = entityEndpoints(first)?.find((id) => entityEndpoints(second)?.includes(id));
  if (shared === undefined) return "The spline and the curve must share an end point (make them coincident first).";
  // Lines and arcs need no handle, but of two splines each must have one at the shared point.
  const turns = curves.every((curve) => curve.kind !== "spline" || splineEndHandle(curve, shared) !== undefined);
  return turns ? undefined : "This spline end has no tangent handle.";
}

/** A circle is locked as a whole, with its radius; other curves point by point, and each point once. */
function newLocks(sketch: Sketch, entities: EntityMap, items: readonly SketchEntity[]): Refs {
  if (items.length === 0) return "Select geometry to lock.";
  // Holds the refs of existing locks and the points of those refs, so a locked curve also covers
  // its points.
  const locked = new Set(
    sketch.constraints.flatMap(({ kind, refs }) =>
      kind === "fixed" ? refs.flatMap((id) => [id, ...entityPointIds(entities.get(id))]) : [],
    ),
  );
  const locks: string[][] = [];
  for (const item of items) {
    for (const point of item.kind === "point" ? [item.id] : entityPointIds(item)) {
      if (locked.has(point)) continue;
      // Noted at once, so that curves in the same selection share a lock: l1 (p1 p2) and l2 (p2
      // p3) give p1, p2 and p3, with p2 once.
      locked.add(point);
      // A circle is looked up by its centre but locked by its own id, so c1 p1 gives just c1.
      locks.push([item.kind === "circle" ? item.id : point]);
    }
  }
  return locks.length > 0 ? locks : "The selection is already locked.";
}
