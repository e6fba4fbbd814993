import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import { isStringList } from "../feature-kinds/field-checks.ts";
import { isHole } from "../feature-kinds/modeling/hole.ts";
import { isRib } from "../feature-kinds/modeling/rib.ts";
import { isDeletedRegion } from "../feature-kinds/profile-ref.ts";
import { regionNumbers } from "../profiles/following/region-memory/region-memory.ts";
import { regionKeyEntities } from "../profiles/region-keys.ts";
import { readySketchProfiles } from "../profiles/sketch-profiles.ts";
import type { CopiedParts } from "../profiles/succession/copied-parts.ts";
import { stripDuplicateSuffix } from "../references/topology-keys.ts";
import type { SketchFeature } from "../sketch/sketch.ts";

import type { LastingName } from "./recounts/recount.ts";

// Steps name the faces that they make "step:role:number" or "step:role:number:curve", where the number stands for a region
// of a sketch, for the point of a hole or for a rounded edge, and other numbers may stand for these once a pattern has
// another count. So the keys of faces and edges are compared with these parts in place of numbers: "step:role:=region".

/** What stands behind the numbers in a step's faces, before and after an edit. */
export interface NumberedParts {
  /** Absent for a step on edges, whose parts are the names of these, and for a split, whose parts are bodies. */
  readonly sketchId?: string;
  /** The faces of the first body that a split cuts have no number. */
  readonly isCutting?: boolean;
  readonly former: ReadonlyMap<string, string>;
  readonly present: ReadonlyMap<string, string>;
  /** The curves that the sketch has no more. */
  readonly gone: ReadonlySet<string>;
}

/** Their faces have the numbers of the regions. */
const PROFILE_KINDS: ReadonlySet<string> = new Set(["extrude", "revolve", "sweep", "emboss"]);

/** Undefined for a step that makes nothing of the sketch. */
export function partsByNumber(step: FeatureRecord, sketch: SketchFeature): ReadonlyMap<string, string> | undefined {
  if (isHole(step)) {
    const parts = step.placements.map((placement) =>
      placement.kind === "sketchPoint" && placement.featureId === sketch.id ? placement.entityId : undefined,
    );
    return parts.every((part) => part === undefined) ? undefined : byNumber(parts);
  }
  if (isRib(step)) return step.sketchId === sketch.id ? byNumber(step.entityIds) : undefined;
  const { profile } = step;
  if (!PROFILE_KINDS.has(step.kind) || !isRecord(profile) || profile["featureId"] !== sketch.id) return undefined;
  const { regions: chosen } = profile;
  if (isStringList(chosen)) return byNumber(chosen.map((key) => (isDeletedRegion(key) ? undefined : key)));
  const regions = readySketchProfiles(sketch) ?? [];
  const numbers = regionNumbers(regions, sketch.regionMemory);
  return new Map(regions.map(({ key }, place) => [String(numbers[place]), key]));
}

const byNumber = (parts: readonly (string | undefined)[]): ReadonlyMap<string, string> =>
  new Map(parts.flatMap((part, number) => (part === undefined ? [] : [[String(number), part] as const])));

export type StepParts = ReadonlyMap<string, NumberedParts>;

/** The key with the former parts in place of their numbers, or with the present ones. */
export const withParts = (key: string, steps: StepParts, time: "former" | "present" = "former"): string =>
  mapParts(key, steps, (parts, number, curve) => {
    const part = parts[time].get(number);
    return [part === undefined ? number : tokenOf(part), curve];
  }) ?? key;

/** The key with the present numbers; undefined when one of its parts is gone. */
export const withNumbers = (name: string, steps: StepParts): string | undefined =>
  mapParts(name, steps, (parts, token, curve) => {
    if (curve !== undefined && parts.gone.has(curve)) return undefined;
    const number = presentNumber(token, parts);
    return number === undefined ? undefined : [number, curve];
  });

/** An outline that other curves cross now, or no more, has another name, but is still the same one. */
function presentNumber(token: string, { sketchId, former, present, gone }: NumberedParts): string | undefined {
  const part = partOf(token);
  if (part === undefined) return token;
  const isRedrawn = sketchId !== undefined && !regionKeyEntities(part).every((id) => gone.has(id));
  return numberOf(part, present) ?? (isRedrawn ? numberOf(part, former) : undefined);
}

const numberOf = (part: string, parts: ReadonlyMap<string, string>): string | undefined =>
  [...parts].find(([, each]) => each === part)?.[0];

/** The name by which to wait for a part that is gone: what is still there has its present number. */
export const withNumbersLeft = (name: string, steps: StepParts): string =>
  mapParts(name, steps, (parts, token, curve) => [presentNumber(token, parts) ?? token, curve]) ?? name;

/** Whether a part of an unchanged sketch is left in a name. */
export const isOfPart = (name: string): boolean => name.includes(":=");

/** Whether any of these curves and points of the sketch is in the name. */
export const isOfAny = (name: string, steps: StepParts, sketchId: string, ids: ReadonlySet<string>): boolean =>
  mapParts(name, steps, (parts, token, curve) => {
    const part = partOf(token);
    const isMeant =
      parts.sketchId === undefined
        ? part !== undefined && isOfAny(edgeOfPart(part).key, steps, sketchId, ids)
        : parts.sketchId === sketchId && [curve ?? "", ...regionKeyEntities(part ?? "")].some((id) => ids.has(id));
    return isMeant ? undefined : [token, curve];
  }) === undefined;

/** Whether a face or edge with this name comes from what the pattern copies. */
export const isNameCopied = (name: string, steps: StepParts, sketchId: string, copies: CopiedParts): boolean =>
  mapParts(name, steps, (parts, token, curve) => {
    const part = partOf(token);
    const isCopied =
      parts.sketchId === undefined
        ? part !== undefined && isNameCopied(edgeOfPart(part).key, steps, sketchId, copies)
        : parts.sketchId === sketchId && [part, curve].some((each) => each !== undefined && copies.has(each));
    return isCopied ? undefined : [token, curve];
  }) === undefined;

/** What it is called in one of the copies, by its name with parts; undefined where that copy lacks a part of it. */
export const nameInCopy = (
  name: string,
  steps: StepParts,
  sketchId: string,
  copies: CopiedParts,
  place: number,
): string | undefined =>
  mapParts(name, steps, (parts, token, curve) => {
    const part = partOf(token);
    if (parts.sketchId === undefined && part !== undefined) {
      const edge = edgeOfPart(part);
      const key = nameInCopy(edge.key, steps, sketchId, copies, place);
      return key === undefined ? undefined : [tokenOf(partOfEdge({ ...edge, key })), curve];
    }
    if (parts.sketchId !== sketchId) return [token, curve];
    const copy = part === undefined ? token : copyOf(part, copies, place);
    const copiedCurve = curve === undefined ? undefined : copyOf(curve, copies, place);
    if (copy === undefined || (curve !== undefined && copiedCurve === undefined)) return undefined;
    return [part === undefined ? token : tokenOf(copy), copiedCurve];
  });

const copyOf = (part: string, copies: CopiedParts, place: number): string | undefined =>
  copies.has(part) ? copies.get(part)?.[place] : part;

/** The name with another one for each edge whose rounding it names; undefined when there is none. */
export const withEdges = (
  name: string,
  steps: StepParts,
  change: (edge: LastingName) => LastingName | undefined,
): string | undefined =>
  mapParts(name, steps, (parts, token, curve) => {
    const part = parts.sketchId === undefined ? partOf(token) : undefined;
    if (part === undefined) return [token, curve];
    const changed = change(edgeOfPart(part));
    return changed && [tokenOf(partOfEdge(changed)), curve];
  });

/** Counters tell the edges of copied bodies apart only as long as their number stays. */
export const partOfEdge = ({ key, copies }: LastingName): string => {
  const faces = key.split("|").map((face) => (copies ? stripDuplicateSuffix(face) : face));
  return [faces.toSorted().join("|"), ...(copies ? ["of", ...copies] : [])].join(" ");
};

function edgeOfPart(part: string): LastingName {
  const [key = "", ...copies] = part.split(" ");
  return { key, copies: copies.length > 0 ? copies.slice(1) : undefined };
}

const tokenOf = (part: string): string => `=${encodeURIComponent(part)}`;

const partOf = (token: string): string | undefined =>
  token.startsWith("=") ? decodeURIComponent(token.slice(1)) : undefined;

type Change = (
  parts: NumberedParts,
  token: string,
  curve: string | undefined,
) => readonly [token: string, curve: string | undefined] | undefined;

/** Also within names that later steps made of those of their faces, as "shell:inner:step:role:number". */
function mapParts(key: string, steps: StepParts, change: Change): string | undefined {
  const faces = key.split("|").map((face) => {
    const tokens = face.split(":");
    for (const [at, step] of tokens.entries()) {
      const cuts = steps.get(step);
      if (cuts?.isCutting) {
        const [role, roleCounter] = splitCounter(tokens[at + 1] ?? "");
        if (role !== "cut") continue;
        const [token, counter] = splitCounter(tokens[at + 2] ?? `0${roleCounter}`);
        const changed = change(cuts, token, undefined);
        if (!changed) return undefined;
        tokens.splice(at + 1, 2, ...(changed[0] === "0" ? [role + counter] : [role, changed[0] + counter]));
        continue;
      }
      const [parts, number, segment] = [steps.get(step), tokens[at + 2], tokens[at + 3]];
      // A sweep counts its corners by themselves.
      if (!parts || number === undefined || tokens[at + 1] === "corner") continue;
      const [token, counter] = splitCounter(number);
      const [curve, piece] = segment === undefined ? [undefined, ""] : splitCounter(segment);
      const changed = change(parts, token, curve);
      if (!changed) return undefined;
      tokens[at + 2] = changed[0] + counter;
      if (changed[1] !== undefined) tokens[at + 3] = changed[1] + piece;
    }
    return tokens.join(":");
  });
  return faces.includes(undefined) ? undefined : faces.join("|");
}

function splitCounter(token: string): readonly [token: string, counter: string] {
  const counter = /(?:[#~]\d+)*$/u.exec(token)?.[0] ?? "";
  return [token.slice(0, token.length - counter.length), counter];
}
