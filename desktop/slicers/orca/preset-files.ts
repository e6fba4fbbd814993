import { readdirSync, readFileSync } from "node:fs";

import { isRecord } from "#foundation/basics/values/value-tests.ts";

import { isDir, isFile } from "../slicer-paths.ts";

/** Its values are texts or lists of texts, numbers too; they are passed on untouched. */
export type Preset = Readonly<Record<string, unknown>>;

/** Its message is a sentence for the user. */
export class OrcaPresetError extends Error {}

export interface PresetFs {
  isDir(path: string): boolean;
  isFile(path: string): boolean;
  list(path: string): readonly string[];
  /** Null when the file holds no JSON; fails when it can't be read. */
  readJson(path: string): unknown;
}

export const nodePresetFs: PresetFs = {
  isDir,
  isFile,
  list: (path) => readdirSync(path),
  readJson(path) {
    const text = readFileSync(path, "utf8");
    try {
      return JSON.parse(text);
    } catch {
      return null;
    }
  },
};

/** Reads each file once: hundreds of presets share one parent. */
export function cachedPresetFs(fs: PresetFs): PresetFs {
  const parsed = new Map<string, unknown>();
  return {
    ...fs,
    readJson(path) {
      if (!parsed.has(path)) parsed.set(path, fs.readJson(path));
      return parsed.get(path);
    },
  };
}

export function readPreset(fs: PresetFs, path: string): Preset {
  const preset = fs.readJson(path);
  if (isRecord(preset)) return preset;
  throw new OrcaPresetError(`Not a preset file: ${path}`);
}

/** For lists, in which one damaged file must not hide the others. */
export function unlessFailing<Value>(read: () => Value): Value | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
