/*
 * Runs an existing pattern again on a composer, from its recorded sources and its current lines or
 * centre. Copies that still fit are taken over by `PatternCopies`, and the pattern's record is
 * then replaced. Each refusal is returned before any point or curve is added, so the composer is
 * unchanged then.
 */
import { sub2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type LinearSketchPattern, type SketchPattern } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "../composer.ts";
import type { EditRefusal } from "../sketch-edit.ts";

import { repeatAbout } from "./circular-pattern.ts";
import { repeatAlong, type DirectionHandle } from "./linear-pattern.ts";
import { PatternCopies } from "./pattern-copies.ts";
import { patternSources } from "./sources.ts";

const refuse = (reason: string): EditRefusal => ({ reason });

/**
 * Makes the copies that a changed pattern has now, and records them. Those that it has no more are left to be deleted.
 */
export function repeatAnew(
  composer: SketchComposer,
  pattern: SketchPattern,
  settled?: ReadonlySet<string>,
): EditRefusal | undefined {
  const entities = composer.entities.byId;
  const sources = patternSources(composer.data, pattern.sources);
  const copies = new PatternCopies(composer, sources, pattern, settled);
  if (pattern.kind === "linear") {
    const handles = directionHandles(composer, pattern);
    if ("reason" in handles) return handles;
    // The first copy takes the line's end only in place of the base point, so without that point
    // among the sources the copies would lose their hold on the line.
    if (!sources.pointIds.includes(handles[0]?.base ?? "")) {
      return refuse("The pattern base point is no longer patterned.");
    }
    repeatAlong(entities, copies, handles);
  } else {
    if (!pointOf(entities, pattern.center)) return refuse("The pattern centre was deleted.");
    repeatAbout(entities, copies, pattern.center, pattern.count, pattern.angle);
  }
  // The old `earlier` is taken out first, because `copies.earlier` is empty when no copy is gone
  // and would leave a stale one standing. It must be read after repeating, when `created` is full.
  const { earlier: _, ...record } = pattern;
  composer.patterns.set({ ...record, created: copies.created, ...copies.earlier });
  return undefined;
}

/** The steps are measured, since the lines' dimensions may have changed. */
function directionHandles(
  { entities }: SketchComposer,
  { lines, count, count2 = 1 }: LinearSketchPattern,
): readonly DirectionHandle[] | EditRefusal {
  // A missing second line matters only if the pattern lists two.
  const [first, second] = lines.map((id) => entities.get(id));
  if (first?.kind !== "line" || (lines.length > 1 && second?.kind !== "line")) {
    return refuse("The pattern direction line was deleted.");
  }
  const base = pointOf(entities.byId, first.a) ?? [0, 0];
  const handleOf = (handle: string, instances: number): DirectionHandle => ({
    base: first.a,
    handle,
    step: sub2(pointOf(entities.byId, handle) ?? base, base),
    count: instances,
  });
  return second?.kind === "line" ? [handleOf(first.b, count), handleOf(second.b, count2)] : [handleOf(first.b, count)];
}
