/*
 * Turns the ghost of the missing reference into datums that the scene draws as errors. A plane or
 * an axis gives one datum and a point gives three; without a session or a ghost, or while a tool
 * runs, there are none.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { axisVector } from "#foundation/model/references/axis-refs.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { SceneDatum } from "#view/scene/scene-inputs.ts";

import { referenceRepairStore, type RepairSession } from "./repair-store.ts";

const LOOK = { state: "error", ghost: true } as const;
const POINT_SIZE = 3;

const ghostAxis = (featureId: string, center: Vec3, dir: Vec3, size: number): SceneDatum => ({
  ...LOOK,
  featureId,
  kind: "axis",
  frame: { origin: center, u: dir, v: dir, normal: dir },
  center,
  size,
});

const datumsOf = rememberLast((session: RepairSession | null): readonly SceneDatum[] => {
  const ghost = session?.missing.ghost;
  if (!ghost) return [];
  // The prefix keeps these ids apart from those of real steps.
  const featureId = `fix:${session.featureId}`;
  if (ghost.kind === "plane") return [{ ...LOOK, ...ghost, featureId }];
  if (ghost.kind === "axis") return [ghostAxis(featureId, ghost.point, ghost.dir, ghost.size)];
  // A point has no direction to show, so three axes cross at it. The index keeps their ids
  // distinct, such as `fix:f:0` to `fix:f:2`.
  return (["X", "Y", "Z"] as const).map((axis, index) =>
    ghostAxis(`${featureId}:${index}`, ghost.point, axisVector(axis), POINT_SIZE),
  );
});

/** Shows in red where the missing reference was. */
export const referenceRepairDatums = ({ activeTool }: DocumentState): readonly SceneDatum[] =>
  datumsOf(activeTool ? null : referenceRepairStore.getState().session);
