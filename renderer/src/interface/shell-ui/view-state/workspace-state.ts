import { isBoolean, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";

import { parseCameraPose } from "./saved-views.ts";

/** How the window was left, as far as a project brings it back. */
export interface WorkspaceState {
  readonly pose?: CameraPose;
  /** Ids of bodies. */
  readonly isolated?: readonly string[];
  readonly selectThrough?: boolean;
  /** The first step behind the rollback bar. */
  readonly rollbackBefore?: string;
}

const MAX_ISOLATED = 10_000;

/** Takes what is good of a saved workspace. */
export function parseWorkspaceState(value: unknown): WorkspaceState {
  if (!isRecord(value)) return {};
  const { isolated, selectThrough, rollbackBefore } = value;
  const pose = parseCameraPose(value.pose);
  return {
    ...(pose && { pose }),
    ...(isIdList(isolated) && { isolated }),
    ...(isBoolean(selectThrough) && { selectThrough }),
    ...(isString(rollbackBefore) && rollbackBefore !== "" && { rollbackBefore }),
  };
}

const isIdList = (value: unknown): value is readonly string[] =>
  Array.isArray(value) && value.length > 0 && value.length <= MAX_ISOLATED && value.every(isString);
