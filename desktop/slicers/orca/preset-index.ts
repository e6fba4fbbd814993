/*
 * Finds the folders that hold OrcaSlicer presets and builds a lookup from kind and name to the
 * presets found there. The places are first narrowed to roots that exist, in order of preference;
 * the index then goes through them in that order, so what an earlier root holds is added before
 * what a later one does. User roots are walked file by file, the others are read through one list
 * per vendor. A folder or file that can't be read gives no entries instead of an error.
 */
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { OrcaPresetInfo } from "../../contract/desktop-bridge.ts";
import { isSamePath, pathOf } from "../slicer-paths.ts";

import { type PresetFs, unlessFailing } from "./preset-files.ts";

export type PresetKind = OrcaPresetInfo["kind"];

export interface OrcaPresetRef extends OrcaPresetInfo {
  readonly path: string;
}

type OrcaPresetRoot = Pick<OrcaPresetRef, "path" | "origin">;

/** By kind and name. Names recur from vendor to vendor; the first counts where one preset is meant. */
export type OrcaPresetIndex = Readonly<Record<PresetKind, ReadonlyMap<string, readonly OrcaPresetRef[]>>>;

export interface PresetFolders {
  /** Searched first. */
  readonly extra?: readonly string[];
  /** Where programs keep what belongs to the user. */
  readonly appData?: string | undefined;
  readonly programFiles?: string | undefined;
  readonly orcaPath?: string;
}

const ORCA_PRESET_KINDS: readonly PresetKind[] = ["machine", "process", "filament"];
/**
 * The root counts as 0, so files are found up to six folders below it. The limit also ends the
 * walk when a link leads back to a folder above.
 */
const DEEPEST_FOLDER = 6;

const byName = () => new Map<string, OrcaPresetRef[]>();
const isJson = (name: string): boolean => /\.json$/iu.test(name);
/**
 * The folder's own spelling picks the separator, so a path on a drive is joned by Windows rules on
 * any system.
 */
const below = (folder: string, ...names: readonly string[]): string => pathOf(folder).join(folder, ...names);
/**
 * Sorted, so that the order of equal names doesn't depend on the file system.
 */
const sortedEntries = (fs: PresetFs, folder: string): readonly string[] =>
  unlessFailing(() => fs.list(folder).toSorted()) ?? [];

/** The folders that hold presets, the most specific first. */
export function orcaProfileRoots(
  { extra = [], appData, programFiles, orcaPath }: PresetFolders,
  fs: PresetFs,
): readonly OrcaPresetRoot[] {
  // A place whose base is undefined or empty stays falsy and is dropped below. The ".." takes off
  // the program's name: C:\Orca\orca-slicer.exe leads to C:\Orca\resources\profiles.
  const places: readonly (readonly [OrcaPresetRoot["origin"], string | undefined])[] = [
    ...extra.map((path) => ["user", path] as const),
    ["user", appData && below(appData, "OrcaSlicer", "user")],
    ["system", appData && below(appData, "OrcaSlicer", "system")],
    ["app", orcaPath && below(orcaPath, "..", "resources", "profiles")],
    ["app", programFiles && below(programFiles, "OrcaSlicer", "resources", "profiles")],
  ];
  // Of equal paths the first stays, and with it its origin: a system folder that is also named in
  // extra counts as the user's.
  return places
    .flatMap(([origin, path]) => (path && fs.isDir(path) ? [{ path, origin }] : []))
    .filter(({ path }, at, all) => all.findIndex((other) => isSamePath(other.path, path)) === at);
}

export function indexOrcaPresets(roots: readonly OrcaPresetRoot[], fs: PresetFs): OrcaPresetIndex {
  const index = { machine: byName(), process: byName(), filament: byName() };
  for (const root of roots) {
    for (const ref of root.origin === "user" ? userPresets(root.path, fs) : vendorPresets(root, fs)) {
      addToList(index[ref.kind], ref.name, ref);
    }
  }
  return index;
}

function walkJson(fs: PresetFs, folder: string, depth = 0): readonly string[] {
  if (depth > DEEPEST_FOLDER) return [];
  return sortedEntries(fs, folder).flatMap((name) => {
    const path = below(folder, name);
    if (isJson(name) && fs.isFile(path)) return [path];
    return fs.isDir(path) ? walkJson(fs, path, depth + 1) : [];
  });
}

export const pathNames = (path: string): readonly string[] => path.toLowerCase().split(/[\\/]/u);

const userPresets = (root: string, fs: PresetFs): readonly OrcaPresetRef[] =>
  walkJson(fs, root).flatMap((path) => {
    const preset = unlessFailing(() => fs.readJson(path));
    if (!isRecord(preset)) return [];
    const { name, type } = preset;
    // The type in the file wins. Without a known one a folder's name decides: …/Filament/PLA.json
    // is a filament.
    const kind =
      ORCA_PRESET_KINDS.find((known) => known === type) ??
      ORCA_PRESET_KINDS.find((known) => pathNames(path).includes(known));
    return kind && isString(name) ? [{ kind, name, path, origin: "user", vendor: null }] : [];
  });

/** From the list beside each vendor's folder; the thousands of files themselves stay closed. */
function vendorPresets({ path: root, origin }: OrcaPresetRoot, fs: PresetFs): readonly OrcaPresetRef[] {
  const { sep } = pathOf(root);
  const refs: OrcaPresetRef[] = [];
  for (const entry of sortedEntries(fs, root).filter(isJson)) {
    const vendor = entry.slice(0, -".json".length);
    const folder = below(root, vendor);
    // A JSON file without a folder of the same name is no vendor; the false that results fails the
    // next test, as damaged JSON does.
    const lists = fs.isDir(folder) && unlessFailing(() => fs.readJson(below(root, entry)));
    if (!isRecord(lists)) continue;
    for (const kind of ORCA_PRESET_KINDS) {
      const list = lists[`${kind}_list`];
      for (const { name, sub_path: subPath } of Array.isArray(list) ? list.filter(isRecord) : []) {
        // A path with ".." could lead out of the vendor's folder.
        if (!isString(name) || !isString(subPath) || subPath.includes("..")) continue;
        refs.push({ kind, name, path: folder + sep + subPath.replaceAll("/", sep), origin, vendor });
      }
    }
  }
  return refs;
}
