/*
 * Keeps the list of slicer programs that a user has added, as plain values: no function here
 * changes the settings it is given. Stored data enters through `parseSlicerSettings`, `withSlicer`
 * and `withoutSlicer` derive the next settings from it, and `mergeSlicers` puts the user's
 * programs behind the detected ones. Paths are compared with `isSamePath`, so that one program
 * isn't listed twice.
 */
import { recordsIn } from "#foundation/basics/values/fields-of.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { SlicerEntry } from "../contract/desktop-bridge.ts";

import { isSamePath, slicerNameFromPath, validateSlicerPath } from "./slicer-paths.ts";

export interface SlicerSettings {
  readonly version: 1;
  /** The programs that the user added, in that order. */
  readonly user: readonly Pick<SlicerEntry, "id" | "name" | "path">[];
  /**
   * May name an entry that isn't in `user`, since parsing checks only that it is a string.
   */
  readonly defaultId: string | null;
}

const emptySlicerSettings = (): SlicerSettings => ({ version: 1, user: [], defaultId: null });

/** Drops what is malformed. */
export function parseSlicerSettings(raw: unknown, platform: string): SlicerSettings {
  // Another version resets everything, whereas one malformed entry costs only itself.
  if (!isRecord(raw) || raw["version"] !== 1) return emptySlicerSettings();
  const { user, defaultId } = raw;
  return {
    version: 1,
    user: recordsIn(user).flatMap(({ id, name, path }) =>
      isString(id) && /^user:\d+$/u.test(id) && isString(name) && isString(path) && !validateSlicerPath(path, platform)
        ? [{ id, name: name.slice(0, 80), path }]
        : [],
    ),
    defaultId: isString(defaultId) ? defaultId : null,
  };
}

export const hasSlicerAt = (slicers: SlicerSettings["user"], path: string): boolean =>
  slicers.some((slicer) => isSamePath(slicer.path, path));

export function withSlicer(settings: SlicerSettings, path: string): SlicerSettings {
  // Hands back the same object, so adding a known path changes neither the order nor the default.
  if (hasSlicerAt(settings.user, path)) return settings;
  const id = nextUserSlicerId(settings);
  const user = [...settings.user, { id, name: slicerNameFromPath(path), path }];
  return { version: 1, user, defaultId: settings.defaultId ?? id };
}

export const withoutSlicer = ({ user, defaultId }: SlicerSettings, id: string): SlicerSettings => ({
  version: 1,
  user: user.filter((slicer) => slicer.id !== id),
  defaultId: defaultId === id ? null : defaultId,
});

/**
 * Finds the lowest free number: with "user:1" and "user:3" taken it gives "user:2", so the id of a
 * removed program is used again.
 */
function nextUserSlicerId({ user }: SlicerSettings): string {
  const taken = new Set(user.map(({ id }) => id));
  let number = 1;
  while (taken.has(`user:${number}`)) number++;
  return `user:${number}`;
}

export const mergeSlicers = (detected: readonly SlicerEntry[], { user }: SlicerSettings): readonly SlicerEntry[] => [
  ...detected,
  ...user
    .filter(({ path }) => !hasSlicerAt(detected, path))
    .map(({ id, name, path }): SlicerEntry => ({ id, name, kind: "custom", path, source: "user" })),
];
