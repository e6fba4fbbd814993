import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { SketchProfile } from "../profiles/sketch-profile.ts";
import { compareText, splitEdgeKey } from "../references/topology-keys.ts";

/** What became of a profile of the first schema. */
interface MigratedProfile {
  /** The entity of each edge, by the edge's old number. */
  readonly segments: readonly string[];
  /** The regions that it covers; several where profiles overlap. */
  readonly regions: readonly SketchProfile[];
}

export interface MigratedSketch {
  /** By the profile's old number. */
  readonly profiles: readonly MigratedProfile[];
  /** All regions of the new sketch, in their order. */
  readonly regions: readonly SketchProfile[];
}

type MigratedSketches = ReadonlyMap<unknown, MigratedSketch>;
type Fields = Readonly<Record<string, unknown>>;

/** Renames the profiles, edges and faces of migrated sketches wherever steps refer to them. */
export function rewriteSchema1References(features: readonly unknown[], sketches: MigratedSketches): readonly unknown[] {
  const faceNames = new Map<string, string>();
  const rewritten = features.map((feature) =>
    isRecord(feature) && isString(feature.id) ? rewriteStep(feature, feature.id, sketches, faceNames) : feature,
  );
  // In one pass, once all names are known: two faces may have exchanged theirs.
  return faceNames.size > 0 ? rewritten.map((feature) => renameFaces(feature, faceNames)) : rewritten;
}

function rewriteStep(step: Fields, id: string, sketches: MigratedSketches, faceNames: Map<string, string>): Fields {
  const profile = (reference: unknown) => rewriteProfile(reference, sketches, id, faceNames);
  const edge = (reference: unknown) => rewriteEdge(reference, sketches);
  switch (step.kind) {
    case "extrude":
      return rewriteFields(step, { profile });
    case "revolve":
      return rewriteFields(step, { profile, axis: edge });
    case "sweep":
      return rewriteFields(step, { profile, path: (path) => rewritePath(path, sketches) });
    case "loft":
      // The faces of a loft carry the names of its first profile.
      return rewriteFields(step, {
        profiles: (list) =>
          Array.isArray(list)
            ? list.map((entry, i) => (i === 0 ? profile(entry) : rewriteProfile(entry, sketches, id)))
            : list,
      });
    case "pattern":
      return rewriteFields(step, {
        pattern: (pattern) => (isRecord(pattern) ? rewriteFields(pattern, { direction: edge, axis: edge }) : pattern),
      });
    default:
      return step;
  }
}

function rewriteFields(record: Fields, rewrites: Readonly<Record<string, (value: unknown) => unknown>>): Fields {
  const rewritten: Record<string, unknown> = { ...record };
  for (const [field, rewrite] of Object.entries(rewrites)) {
    if (record[field] !== undefined) rewritten[field] = rewrite(record[field]);
  }
  return rewritten;
}

/** Adds the new names of the step's faces to `faceNames`, when given. */
function rewriteProfile(
  reference: unknown,
  sketches: MigratedSketches,
  stepId: string,
  faceNames?: Map<string, string>,
): unknown {
  if (!isRecord(reference) || reference.kind !== "sketch") return reference;
  const sketch = sketches.get(reference.featureId);
  if (!sketch) return reference;
  const { profileIndex, ...whole } = reference;
  const isWhole = !isFiniteNumber(profileIndex);
  const numbers = isWhole ? [...sketch.profiles.keys()] : [profileIndex];
  const regions = [...new Set(numbers.flatMap((number) => sketch.profiles[number]?.regions ?? []))];
  if (faceNames) for (const number of numbers) nameFaces(faceNames, stepId, number, sketch.profiles[number], regions);
  // Profiles that surround a gap leave it out, and their order numbers the faces: then the regions are listed.
  const inOrder =
    regions.length === sketch.regions.length && regions.every((region, i) => region === sketch.regions[i]);
  return isWhole && inOrder ? whole : { ...whole, regions: regions.map((region) => region.key) };
}

function nameFaces(
  names: Map<string, string>,
  stepId: string,
  number: number,
  profile: MigratedProfile | undefined,
  regions: readonly SketchProfile[],
): void {
  const first = profile?.regions[0];
  if (!first) return;
  for (const cap of ["start", "end"]) {
    names.set(`${stepId}:${cap}:${number}`, `${stepId}:${cap}:${regions.indexOf(first)}`);
  }
  profile.segments.forEach((entityId, segment) => {
    const region = profile.regions.find((covered) => isBoundedBy(covered, entityId)) ?? first;
    names.set(`${stepId}:side:${number}:${segment}`, `${stepId}:side:${regions.indexOf(region)}:${entityId}`);
  });
}

const isBoundedBy = (region: SketchProfile, entityId: string): boolean =>
  region.outer.pieces.some((piece) => piece.entityId === entityId);

function rewriteEdge(reference: unknown, sketches: MigratedSketches): unknown {
  if (!isRecord(reference) || reference.kind !== "sketchEdge") return reference;
  const { featureId, profileIndex, segment } = reference;
  if (!isFiniteNumber(profileIndex) || !isFiniteNumber(segment)) return reference;
  const entityId = sketches.get(featureId)?.profiles[profileIndex]?.segments[segment];
  return entityId === undefined ? reference : { kind: "sketchLine", featureId, entityId };
}

function rewritePath(path: unknown, sketches: MigratedSketches): unknown {
  if (!isRecord(path) || path.kind !== "sketch" || !isFiniteNumber(path.profileIndex)) return path;
  const region = sketches.get(path.featureId)?.profiles[path.profileIndex]?.regions[0];
  return region ? { kind: "sketch", featureId: path.featureId, region: region.key } : path;
}

/** Faces and edges are referred to by a key beside a signature; other keys mean something else. */
function renameFaces(value: unknown, names: ReadonlyMap<string, string>): unknown {
  if (Array.isArray(value)) return value.map((entry) => renameFaces(entry, names));
  if (!isRecord(value)) return value;
  const isReference = isString(value.key) && isRecord(value.signature);
  return Object.fromEntries(
    Object.entries(value).map(([field, content]) => [
      field,
      isReference && field === "key" ? renameFacesInKey(String(content), names) : renameFaces(content, names),
    ]),
  );
}

function renameFacesInKey(key: string, names: ReadonlyMap<string, string>): string {
  const renamed = key.replaceAll(/[^|#~]+/g, (name) => names.get(name) ?? renameSourceFace(name, names));
  const faces = renamed === key ? null : splitEdgeKey(renamed);
  if (!faces) return renamed;
  // An edge's key names its faces in order, which the new names may reverse; a counter may follow.
  const counter = renamed.slice(faces.join("|").length);
  return faces.toSorted(compareText).join("|") + counter;
}

/** The walls of a shell are named after the faces that they were offset from. */
function renameSourceFace(name: string, names: ReadonlyMap<string, string>): string {
  const [, wall = "", source = name] = /^(.*:(?:inner|outer):)(.+)$/s.exec(name) ?? [];
  return wall + (names.get(source) ?? source);
}
