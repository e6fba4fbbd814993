import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { arcPoint } from "#view/handles/arc-point.ts";

import type { Project } from "./joint-drag.ts";
import type { JointHandle } from "./joint-handles.ts";

/** A handle on the screen, in pixels of the view. */
export interface HandleOutline {
  readonly knob: Vec2;
  /** The ring or the shaft. */
  readonly line: readonly Vec2[];
  /** The part of a ring that its limits leave. */
  readonly range: readonly Vec2[] | null;
  /** The triangles at the ends of an arrow. */
  readonly heads: readonly (readonly Vec2[])[];
}

const HEAD_PX = 10;

function arcPoints({ pivot, axis, arm, radius }: JointHandle, from: number, to: number, step: number): Vec3[] {
  const ring = { center: pivot, axis, ref: arm, radius };
  // A screw's limits span many turns, which all look like one.
  const span = Math.min(to - from, 360);
  const count = Math.max(Math.ceil(span / step), 1);
  return Array.from({ length: count + 1 }, (_, index) => arcPoint(ring, from + (span * index) / count));
}

function projectAll(points: readonly Vec3[], project: Project): readonly Vec2[] | null {
  const places = points.map((point) => project(point));
  return places.every((place) => place !== null) ? places : null;
}

function arrowhead(tip: Vec2, tail: Vec2): readonly Vec2[] {
  const scale = HEAD_PX / (dist2(tip, tail) || 1);
  const [x, y] = [(tail[0] - tip[0]) * scale, (tail[1] - tip[1]) * scale];
  return [tip, [tip[0] + x - y / 2, tip[1] + y + x / 2], [tip[0] + x + y / 2, tip[1] + y - x / 2]];
}

/** Null when a part of it lies behind the eye. */
export function handleOutline(handle: JointHandle, project: Project): HandleOutline | null {
  const { pivot, axis, radius, value, limits } = handle;
  if (handle.kind === "prismatic") {
    const points = [0, -radius, radius].map((by) => vecAdd(pivot, vecScale(axis, by)));
    const [knob, back, front] = projectAll(points, project) ?? [];
    if (!knob || !back || !front) return null;
    return { knob, line: [back, front], range: null, heads: [arrowhead(back, front), arrowhead(front, back)] };
  }
  const line = projectAll(arcPoints(handle, 0, 360, 6), project);
  if (!line?.[0]) return null;
  // The arm shows the present value.
  const range = limits && projectAll(arcPoints(handle, limits[0] - value, limits[1] - value, 4), project);
  return { knob: line[0], line, range, heads: [] };
}
