import { isString } from "#foundation/basics/values/value-tests.ts";

import { OrcaPresetError, type Preset, type PresetFs, readPreset } from "./preset-files.ts";
import { type OrcaPresetIndex, type OrcaPresetRef, pathNames, type PresetKind } from "./preset-index.ts";

export interface CompletedPreset {
  /** Its own fields over those of its ancestors. */
  readonly settings: Preset;
  /** The name of the nearest preset of OrcaSlicer's own that users may choose. */
  readonly system: string;
}

/** Also what ends a circle. */
const MOST_ANCESTORS = 20;

const kindLabel = (kind: PresetKind): string => (kind === "machine" ? "printer" : kind);

export function completePreset(index: OrcaPresetIndex, fs: PresetFs, kind: PresetKind, name: string): CompletedPreset {
  const chain = presetChain(index, fs, kind, name);
  const systemLayer = chain.find((layer) => layer["from"] === "system" && layer["instantiation"] === "true");
  return {
    settings: Object.fromEntries(chain.toReversed().flatMap((layer) => Object.entries(layer))),
    system: [systemLayer?.["name"], chain[0]?.["name"]].find(isString) ?? name,
  };
}

/** The preset, then its ancestors. */
export function presetChain(index: OrcaPresetIndex, fs: PresetFs, kind: PresetKind, name: string): readonly Preset[] {
  let ref = index[kind].get(name)?.[0];
  if (!ref) throw new OrcaPresetError(`OrcaSlicer has no ${kindLabel(kind)} preset named “${name}”.`);
  const chain: Preset[] = [];
  for (;;) {
    const layer = readPreset(fs, ref.path);
    chain.push(layer);
    const parent = layer["inherits"];
    if (!isString(parent) || parent === "") return chain;
    ref = nearest(index[kind].get(parent) ?? [], ref);
    if (!ref || chain.length > MOST_ANCESTORS) {
      throw new OrcaPresetError(`Cannot resolve the parent “${parent}” of the ${kindLabel(kind)} preset “${name}”.`);
    }
  }
}

/** Whether a process or filament is made for a printer that goes by these names. */
export function isCompatible(chain: readonly Preset[], printerNames: readonly string[]): boolean {
  const printers = chain.find((layer) => "compatible_printers" in layer)?.["compatible_printers"];
  return !Array.isArray(printers) || printers.length === 0 || printerNames.some((name) => printers.includes(name));
}

/** By the namesakes and the child's folder: every vendor has a parent of one name, and hundreds of children ask. */
const nearestFound = new WeakMap<readonly OrcaPresetRef[], Map<string, OrcaPresetRef>>();

/** The one whose path shares the most leading folders with the child's. */
function nearest(namesakes: readonly OrcaPresetRef[], { path }: OrcaPresetRef): OrcaPresetRef | undefined {
  if (namesakes.length < 2) return namesakes[0];
  const folder = path.slice(0, Math.max(path.lastIndexOf("/"), path.lastIndexOf("\\")));
  const byFolder = nearestFound.get(namesakes) ?? new Map<string, OrcaPresetRef>();
  if (!byFolder.has(folder)) {
    const own = pathNames(folder);
    const shared = (ref: OrcaPresetRef): number => pathNames(ref.path).findIndex((part, at) => part !== own[at]);
    const best = namesakes.reduce((former, ref) => (shared(ref) > shared(former) ? ref : former));
    nearestFound.set(namesakes, byFolder.set(folder, best));
  }
  return byFolder.get(folder);
}
