import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecAdd, vecDot, vecScale, WORLD_DIRECTIONS, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { columnMatrixOf, composePlacements, type PlacementStep } from "#foundation/geometry/placement.ts";
import { rotationAnglesOf, roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

import type { BodyMotion } from "../unlinked-copy/write-unlinked-copy.ts";

export type MoveAxes = readonly [Vec3, Vec3, Vec3];

/** Moves and turns bodies, or moves a sketch or one of its regions. */
export interface MoveTool extends RegisteredTool {
  readonly kind: "move";
  /** Empty while a sketch moves. */
  readonly bodyId: string;
  /** Further bodies that go with it. */
  readonly bodyIds?: readonly string[];
  readonly sketch?: { readonly featureId: string; readonly regionKey?: string; readonly frame: PlaneFrame };
  /** What the bodies turn about, where it stood before the move. */
  readonly pivot: Vec3;
  readonly delta: { readonly dx: number; readonly dy: number; readonly dz: number };
  /** In degrees about the three axes, in this order. */
  readonly rotation: { readonly rx: number; readonly ry: number; readonly rz: number };
  /** Unit vectors; those of the world when absent. */
  readonly axes?: MoveAxes | undefined;
  /** Leaves the bodies where they are. */
  readonly copy: boolean;
  /** False for a copy that doesn't follow its original. */
  readonly linked?: boolean;
  /** An unlinked copy is being written. */
  readonly unlinking?: boolean;
  /** False keeps the axes when the pivot is put on a face or an edge. */
  readonly autoOrient?: boolean;
  /** Why the move was refused. */
  readonly problem?: string | undefined;
}

export const isMoveTool = (tool: ActiveTool | null): tool is MoveTool => tool?.kind === "move";

export const axesOf = ({ axes = WORLD_DIRECTIONS }: Pick<MoveTool, "axes">): MoveAxes => axes;

export const isAlongWorldAxes = (tool: Pick<MoveTool, "axes">): boolean =>
  axesOf(tool).every((axis, index) =>
    axis.every((part, at) => Math.abs(part - (WORLD_DIRECTIONS[index]?.[at] ?? 0)) <= 1e-12),
  );

export const movingBodyIds = ({ bodyId, bodyIds = [], sketch }: MoveTool): readonly string[] =>
  sketch ? [] : [bodyId, ...bodyIds];

export const deltaOf = ({ delta: { dx, dy, dz } }: Pick<MoveTool, "delta">): Vec3 => [dx, dy, dz];
export const movedPivot = (tool: Pick<MoveTool, "pivot" | "delta">): Vec3 => vecAdd(tool.pivot, deltaOf(tool));
export const anglesOf = ({ rotation: { rx, ry, rz } }: Pick<MoveTool, "rotation">): Vec3 => [rx, ry, rz];

/** The turns about the pivot, then the shift; what is zero takes no step. */
export function movementSteps(tool: Pick<MoveTool, "pivot" | "delta" | "rotation" | "axes">): readonly PlacementStep[] {
  const axes = axesOf(tool);
  const vector = deltaOf(tool);
  const turns = anglesOf(tool).flatMap((degrees, index): readonly PlacementStep[] => {
    const axis = axes[index];
    return axis && degrees !== 0 ? [{ kind: "rotate", point: tool.pivot, axis, angle: toRadians(degrees) }] : [];
  });
  return vector.every((part) => part === 0) ? turns : [...turns, { kind: "translate", vector }];
}

/** The movement as a step has it, which turns about the world's axes. */
export function moveTransformFields(tool: MoveTool): BodyMotion {
  const { bodyId, bodyIds, delta, pivot } = tool;
  return { bodyId, ...(bodyIds && { bodyIds }), ...delta, ...worldAngles(tool), pivot };
}

function worldAngles(tool: MoveTool): MoveTool["rotation"] {
  if (isAlongWorldAxes(tool)) return tool.rotation;
  const { rx, ry, rz } = rotationAnglesOf(columnMatrixOf(composePlacements(movementSteps(tool))));
  return { rx: roundStepValue(rx), ry: roundStepValue(ry), rz: roundStepValue(rz) };
}

const areFinite = (numbers: readonly number[]): boolean => numbers.every(Number.isFinite);

export function withDelta(tool: MoveTool, [dx, dy, dz]: Vec3): MoveTool {
  if (tool.unlinking || !areFinite([dx, dy, dz])) return tool;
  return { ...tool, delta: { dx, dy, dz }, problem: undefined, phase: "preview" };
}

/** Changes only how far the tool moves along one of its axes. */
export function withOffset(tool: MoveTool, axis: Vec3, offset: number): MoveTool {
  const delta = deltaOf(tool);
  return withDelta(tool, vecAdd(delta, vecScale(axis, offset - vecDot(delta, axis))));
}

export function withAngle(tool: MoveTool, axis: 0 | 1 | 2, degrees: number): MoveTool {
  if (tool.unlinking || !Number.isFinite(degrees)) return tool;
  const field = (["rx", "ry", "rz"] as const)[axis];
  return { ...tool, rotation: { ...tool.rotation, [field]: degrees }, phase: "preview" };
}

export const withPivot = (tool: MoveTool, pivot: Vec3): MoveTool =>
  tool.unlinking || !areFinite(pivot) ? tool : { ...tool, pivot };

/** The angles count about the present axes, so those stay as long as there are any. */
export const withAxes = (tool: MoveTool, axes: MoveAxes | undefined): MoveTool =>
  tool.sketch || anglesOf(tool).some((degrees) => degrees !== 0) ? tool : { ...tool, axes };

export const withCopy = (tool: MoveTool, copy: boolean): MoveTool =>
  tool.sketch || tool.unlinking ? tool : { ...tool, copy };

export const withLinked = (tool: MoveTool, linked: boolean): MoveTool =>
  tool.sketch || tool.unlinking ? tool : { ...tool, linked };
