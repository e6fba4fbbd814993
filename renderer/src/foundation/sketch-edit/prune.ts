import { entityEndpoints, entityPointIds, isCurveEntity } from "#foundation/model/sketch/entities.ts";
import {
  EMPTY_SKETCH,
  ORIGIN_POINT_ID,
  sketchGeometry,
  type EntityMap,
  type Sketch,
  type SketchConstraint,
  type SketchPattern,
} from "#foundation/model/sketch/sketch.ts";

import { sketchIndex } from "./sketch-index.ts";

/**
 * Drops what has lost its purpose: points that nothing is built on, and the constraints, dimensions, projections and
 * patterns whose geometry is gone. Points that stood alone before the edit stay: they are there for their own sake, as
 * the drill marks of a drawing are. Lists that lose nothing stay the same lists.
 */
export function pruneSketch(sketch: Sketch, before: Sketch = EMPTY_SKETCH): Sketch {
  const stoodAlone = aloneIn(before);
  let current = sketch;
  for (;;) {
    const next = prunedOnce(current, stoodAlone);
    if (next === current) return current;
    current = next;
  }
}

function aloneIn(sketch: Sketch): (id: string) => boolean {
  const { entities } = sketchIndex(sketch);
  let used: ReadonlySet<string> | undefined;
  return (id) => entities.has(id) && !(used ??= usedIds(sketch, entities)).has(id);
}

function prunedOnce(sketch: Sketch, stoodAlone: (id: string) => boolean): Sketch {
  const all = sketchIndex(sketch).entities;
  const used = usedIds(sketch, all);
  const entities = keep(sketch.entities, ({ kind, id }) => kind !== "point" || used.has(id) || stoodAlone(id));
  const live = new Set([ORIGIN_POINT_ID, ...entities.map(({ id }) => id)]);
  const isLive = (id: string) => live.has(id);
  const constraints = keep(
    sketch.constraints,
    (constraint) => constraint.refs.every(isLive) && !isSelfEvident(constraint, all),
  );
  const dimensions = keep(sketch.dimensions, ({ refs }) => refs.every(isLive));
  const projections = keepChanged(sketch.projections, (projection) => {
    const left = keep(projection.entities, isLive);
    if (left.length === 0) return undefined;
    return left === projection.entities ? projection : { ...projection, entities: left };
  });
  const patterns = keepChanged(sketch.patterns, (pattern) => prunedPattern(pattern, isLive));
  if (
    entities === sketch.entities &&
    constraints === sketch.constraints &&
    dimensions === sketch.dimensions &&
    projections === sketch.projections &&
    patterns === sketch.patterns
  ) {
    return sketch;
  }
  const { projections: _projections, patterns: _patterns, reservedNames, ...rest } = sketch;
  const pruned = sketchGeometry({
    ...rest,
    entities,
    constraints,
    dimensions,
    ...(projections && { projections }),
    ...(patterns && { patterns }),
  });
  return reservedNames ? { ...pruned, reservedNames } : pruned;
}

function usedIds(sketch: Sketch, entities: EntityMap): ReadonlySet<string> {
  const onCurves = new Set(sketch.entities.flatMap(entityPointIds));
  const used = new Set(onCurves);
  const isCurve = (id: string) => isCurveEntity(entities.get(id));
  for (const pattern of sketch.patterns ?? []) {
    for (const id of pattern.sources) used.add(id);
    if (pattern.kind === "circular") used.add(pattern.center);
  }
  for (const { kind, refs } of sketch.constraints) {
    const [first = "", second = "", center] = refs;
    if (refs.some(isCurve)) {
      for (const id of refs) used.add(id);
    } else if (kind === "symmetric" && center !== undefined && onCurves.has(first) && onCurves.has(second)) {
      // The middle of a shape, by which its place is given.
      used.add(center);
    }
  }
  addCopies(sketch, used);
  return used;
}

/** Copies hang on one another: each is needed as long as something before or after it in the row is. */
function addCopies({ constraints }: Sketch, used: Set<string>): void {
  const copies = constraints.filter(({ kind }) => kind === "translate" || kind === "rotate");
  for (let before = -1; before !== used.size;) {
    before = used.size;
    for (const { refs } of copies) {
      if (refs.slice(0, 2).some((id) => used.has(id))) for (const id of refs) used.add(id);
    }
  }
}

/** A curve's own end always lies on it; where a trim leaves such a constraint, the solver would call it redundant. */
function isSelfEvident({ kind, refs: [point = "", curve = ""] }: SketchConstraint, entities: EntityMap): boolean {
  return kind === "pointOnObject" && entityEndpoints(entities.get(curve))?.includes(point) === true;
}

function prunedPattern(pattern: SketchPattern, isLive: (id: string) => boolean): SketchPattern | undefined {
  const sources = keep(pattern.sources, isLive);
  const created = keep(pattern.created, isLive);
  const holds = pattern.kind === "linear" ? pattern.lines.every(isLive) : isLive(pattern.center);
  if (sources.length === 0 || !holds) return undefined;
  return sources === pattern.sources && created === pattern.created ? pattern : { ...pattern, sources, created };
}

/** The same list when nothing goes. */
function keep<Item>(items: readonly Item[], isWanted: (item: Item) => boolean): readonly Item[] {
  return items.every(isWanted) ? items : items.filter(isWanted);
}

/** An optional list disappears with its last record. */
function keepChanged<Item>(
  items: readonly Item[] | undefined,
  change: (item: Item) => Item | undefined,
): readonly Item[] | undefined {
  const changed = items?.flatMap((item) => change(item) ?? []);
  if (!changed?.length) return undefined;
  return items?.length === changed.length && changed.every((item, i) => item === items[i]) ? items : changed;
}
