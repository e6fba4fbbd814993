import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { creatingFeatureOf, splitEdgeKey } from "#foundation/model/references/topology-keys.ts";
import { parseDerivedSketchId } from "#foundation/model/sketch/ids.ts";

/** The names of steps by their ids. */
type StepNames = ReadonlyMap<string, string>;

interface Rewording {
  readonly pattern: RegExp;
  /** What to say instead, from what the pattern's groups found; an absent group is an empty text. */
  readonly words: (found: readonly string[], names: StepNames) => string;
}

/** The body that was searched; its name may hold quotation marks too. */
const ON_BODY = String.raw`(?: on "(.+?)"(?=$|[;,.:)]| —))?`;

const REWORDINGS: readonly Rewording[] = [
  { pattern: /^(construction plane|construction axis|sketch) "([^"]+)"/u, words: stepWords },
  { pattern: /^body "(?:body:)?([^":]+)[^"]*"/u, words: ([id = ""], names) => `body of ${stepName(id, names)}` },
  { pattern: new RegExp(`^face "([^"]+)"${ON_BODY}`, "u"), words: faceWords },
  { pattern: new RegExp(`^edge "([^"]+)"${ON_BODY}`, "u"), words: edgeWords },
  { pattern: /^(profile|line|point|(?:path |split )?curve) "[^"]+" of /u, words: ([what = ""]) => `a ${what} of ` },
];

const START = "Missing reference: ";

/** Says in the names of steps what is missing; other texts stay as they are. */
export function describeMissingReference(message: string, names: StepNames): string {
  const start = message.indexOf(START) + START.length;
  if (start < START.length) return message;
  const missing = message.slice(start);
  for (const { pattern, words } of REWORDINGS) {
    const found = pattern.exec(missing);
    if (found) {
      const [whole, ...groups] = found;
      const parts = groups.map((group: string | undefined) => group ?? "");
      return message.slice(0, start) + words(parts, names) + missing.slice(whole.length);
    }
  }
  return message;
}

const namesOf = (features: readonly FeatureRecord[]): StepNames => new Map(features.map(({ id, name }) => [id, name]));

/** For texts that were joined: each may miss something. They must not have been reworded before. */
export function missingReferencesReworder(features: readonly FeatureRecord[]): (texts: string) => string {
  const names = namesOf(features);
  const eachMissing = new RegExp(`(?=${START})`, "u");
  return (texts) =>
    texts
      .split(eachMissing)
      .map((text) => describeMissingReference(text, names))
      .join("");
}

/** The errors of an evaluation, by step, as people read them. They must not have been reworded before. */
export function rewordErrors(
  errors: Readonly<Record<string, string>>,
  features: readonly FeatureRecord[],
): Readonly<Record<string, string>> {
  const names = namesOf(features);
  return Object.fromEntries(
    Object.entries(errors).map(([id, message]) => [id, describeMissingReference(message, names)]),
  );
}

function stepName(id: string, names: StepNames): string {
  const name = names.get(id);
  return name === undefined ? "a deleted step" : `"${name}"`;
}

function stepWords([what = "", id = ""]: readonly string[], names: StepNames): string {
  if (names.has(id)) return `${what} ${stepName(id, names)}`;
  const derived = what === "sketch" ? parseDerivedSketchId(id) : undefined;
  if (!derived || !names.has(derived.featureId)) return `${what} of a deleted step`;
  return `mirrored sketch ${derived.index + 1} of ${stepName(derived.featureId, names)}`;
}

/** What the second part of a face's key says of the face. */
const FACE_WORDS: ReadonlyMap<string | undefined, string> = new Map([
  ["start", "the start face"],
  ["end", "the end face"],
  ["side", "a side face"],
  ["round", "a fillet face"],
  ["chamfer", "a chamfer face"],
  ["inner", "an inner shell face"],
]);

function faceWords([key = "", body = ""]: readonly string[], names: StepNames): string {
  const creator = creatorName(key, names);
  const face = (creator && FACE_WORDS.get(key.split(":")[1])) || "a face";
  return `${face}${ofBody(body)}${creator ? ` created by ${creator}` : ""}`;
}

function edgeWords([key = "", body = ""]: readonly string[], names: StepNames): string {
  const creators = (splitEdgeKey(key) ?? []).map((face) => creatorName(face, names));
  const known = [...new Set(creators)].filter((creator) => creator !== undefined);
  const origin = creators.every((creator) => creator === known[0]) ? " created by " : " between faces created by ";
  return `an edge${ofBody(body)}${known.length > 0 ? origin + known.join(" and ") : ""}`;
}

const ofBody = (body: string): string => (body ? ` of "${body}"` : "");

/** Nothing for keys that no step of the History made. */
function creatorName(faceKey: string, names: StepNames): string | undefined {
  const id = creatingFeatureOf(faceKey);
  return names.has(id) || /^feature-[a-z]+-\d+$/iu.test(id) ? stepName(id, names) : undefined;
}
