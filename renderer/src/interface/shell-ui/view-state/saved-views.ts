import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";

import { parseSectionState, type SectionState } from "./section-state.ts";

export const MAX_SAVED_VIEWS = 8;
export const TOO_MANY_VIEWS = `Up to ${MAX_SAVED_VIEWS} views can be saved.`;

/** A view of the model that the user comes back to. */
export interface SavedView {
  readonly name: string;
  readonly pose: CameraPose;
  readonly section?: SectionState;
}

/** Views that can't be read are left out, and a section that can't be read leaves its view without one. */
export function parseSavedViews(value: unknown): readonly SavedView[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((entry: unknown) => parseSavedView(entry) ?? []).slice(0, MAX_SAVED_VIEWS);
}

function parseSavedView(value: unknown): SavedView | null {
  if (!isRecord(value) || !isString(value.name)) return null;
  const pose = parseCameraPose(value.pose);
  if (!pose) return null;
  const section = parseSectionState(value.section);
  return { name: value.name, pose, ...(section && { section }) };
}

export function parseCameraPose(value: unknown): CameraPose | null {
  if (!isRecord(value)) return null;
  const { target, distance, yaw, pitch, roll, fov } = value;
  if (!isVec3(target) || !isFiniteNumber(distance) || distance <= 0) return null;
  if (!isFiniteNumber(yaw) || !isFiniteNumber(pitch)) return null;
  return { target, distance, yaw, pitch, ...(isFiniteNumber(roll) && { roll }), ...(isFiniteNumber(fov) && { fov }) };
}

/** The given name, or the first free one of "View 1", "View 2" and so on, counting from the number of views. */
export function newViewName(views: readonly SavedView[], name = ""): string {
  const given = name.trim();
  if (given !== "") return given;
  const names = new Set(views.map((view) => view.name));
  let number = views.length + 1;
  while (names.has(`View ${number}`)) number += 1;
  return `View ${number}`;
}
