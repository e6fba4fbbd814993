/*
 * Builds the handles that edit a pattern draft: an arrow and a count chip for each direction of a
 * linear pattern, an arc and a count chip for a circular one. patternHandles looks up the centre
 * of the items and the axis in the evaluation, then leaves the rest to the builder for the kind.
 * Each `apply` starts from the pattern that the handles were built with, not from that of the
 * draft it receives, so handles kept from before another change would undo that change.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { CircularPattern } from "#foundation/model/feature-kinds/modeling/pattern.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { MAX_PATTERN_COUNT } from "#foundation/model/sketch/sketch.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";

import { clampRevolveAngle, grabbableArc, pointAlong } from "../axes-and-planes/about-axis.ts";
import { itemsCentre } from "../axes-and-planes/items-box.ts";

import { directionsOf, gapsOf, patternAxis, type Direction, type Pattern } from "./changes.ts";
import type { PatternDraft } from "./draft.ts";

type Handle = DraftHandle<PatternDraft>;

/** Further directions may be a single row; the first needs a copy. */
const DIRECTIONS = {
  1: { suffix: "", name: "Pattern", leastCount: 2 },
  2: { suffix: "2", name: "Second direction", leastCount: 1 },
  3: { suffix: "3", name: "Third direction", leastCount: 1 },
} as const;

export function patternHandles(draft: PatternDraft, evaluation: EvaluationResult): readonly Handle[] {
  const { pattern } = draft;
  const centre = itemsCentre(evaluation, draft);
  const line = axisLine(evaluation, patternAxis(pattern));
  // Without a centre or a main axis there is nowhere to put handles, so there are none.
  if (!centre || !line) return [];
  if (pattern.kind === "circular") return circularHandles(pattern, centre, line);
  return directionsOf(pattern).flatMap((direction) => {
    // A further direction whose axis can't be found loses only its own handles.
    const dir = axisLine(evaluation, direction.row.direction)?.dir;
    return dir ? rowHandles(direction, pattern.spacingMode === "total", { point: centre, dir }) : [];
  });
}

function rowHandles(
  { number, row, changed }: Direction,
  isTotal: boolean,
  { point, dir }: AxisLine,
): readonly Handle[] {
  const { suffix, name } = DIRECTIONS[number];
  // In total mode `spacing` is the whole length, so 80 over 5 copies is a step of 20. The chip
  // goes 6 mm past the last copy: at 86 here, or at -86 for a step of -20.
  const step = isTotal ? row.spacing / gapsOf(row) : row.spacing;
  // A negative spacing runs the row backwards, and the arrow and the chip follow it to that side.
  // The arrow has at least the length HANDLE_REACH, however small the step.
  const side = step < 0 ? -1 : 1;
  return [
    {
      kind: "linear",
      id: `spacing${suffix}`,
      label: `${name} ${isTotal ? "length" : "spacing"}`,
      unit: "mm",
      value: row.spacing,
      base: point,
      dir,
      length: side * Math.max(Math.abs(step), HANDLE_REACH),
      // A value too close to zero, from either side, becomes the positive minimum, so that the
      // copies don't fall onto each other. Other negative values are kept and turn the row round.
      apply: (draft, value) =>
        withFields(draft, {
          pattern: changed({ spacing: Math.abs(value) < MIN_FEATURE_SIZE ? MIN_FEATURE_SIZE : value }),
        }),
    },
    countChip(number, row.count, pointAlong(point, dir, step * (row.count - 1) + 6 * side), (count) =>
      changed({ count }),
    ),
  ];
}

function circularHandles(pattern: CircularPattern, centre: Vec3, line: AxisLine): readonly Handle[] {
  const arc = grabbableArc(centre, line);
  return [
    {
      kind: "angle",
      id: "angle",
      label: "Pattern angle",
      unit: "deg",
      value: pattern.angle,
      ...arc,
      // The sign of the drag is dropped before clamping, so dragging either way gives the same
      // angle.
      apply: (draft, value) =>
        withFields(draft, { pattern: { ...pattern, angle: clampRevolveAngle(Math.abs(value)) } }),
    },
    countChip(1, pattern.count, pointAlong(arc.center, arc.ref, 1.25 * arc.radius), (count) => ({ ...pattern, count })),
  ];
}

/**
 * A circular pattern passes 1 as its number and so shares the name and the least count of 2 with
 * the first linear direction.
 */
function countChip(
  number: Direction["number"],
  count: number,
  at: Vec3,
  withCount: (count: number) => Pattern,
): Handle {
  const { suffix, name, leastCount } = DIRECTIONS[number];
  return {
    kind: "chip",
    id: `count${suffix}`,
    label: `${name} count`,
    prefix: "×",
    unit: "count",
    value: count,
    at,
    // Rounds first, then clamps: 2.6 becomes 3, and 0 becomes 2 for the first direction but 1 for
    // a further one.
    apply: (draft, value) =>
      withFields(draft, { pattern: withCount(clamp(Math.round(value), leastCount, MAX_PATTERN_COUNT)) }),
  };
}
