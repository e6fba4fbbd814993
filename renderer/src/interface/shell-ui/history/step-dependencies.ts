import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

/** Free text and embedded files, which refer to nothing. */
const OWN_TEXTS = new Set(["id", "name", "data", "fileName"]);
/** Which faces lie beside a face only helps to find it: a hole doesn't need the letters that were raised next to it. */
const HINTS = "neighbours";
/** What stands between the parts of body ids and of the keys of faces and edges. */
const SEPARATORS = /[|:~#@]+/;

interface Mentions {
  readonly texts: ReadonlySet<string>;
  readonly pieces: ReadonlySet<string>;
}

const mentionsByStep = new WeakMap<FeatureRecord, Mentions>();

function collectTexts(value: unknown, texts: Set<string>): void {
  if (isString(value)) texts.add(value);
  else if (Array.isArray(value)) for (const element of value) collectTexts(element, texts);
  else if (isRecord(value)) {
    for (const [key, field] of Object.entries(value)) {
      if (key !== HINTS && !(isString(field) && OWN_TEXTS.has(key))) collectTexts(field, texts);
    }
  }
}

function mentionsOf(step: FeatureRecord): Mentions {
  let mentions = mentionsByStep.get(step);
  if (!mentions) {
    const texts = new Set<string>();
    collectTexts(step, texts);
    mentions = { texts, pieces: new Set([...texts].flatMap((text) => text.split(SEPARATORS))) };
    mentionsByStep.set(step, mentions);
  }
  return mentions;
}

/** Every text in the step that may be a reference. */
export const stepStrings = (step: FeatureRecord): readonly string[] => [...mentionsOf(step).texts];

export const stepUses = (step: FeatureRecord, { id }: Pick<FeatureRecord, "id">): boolean =>
  id !== step.id && mentionsOf(step).pieces.has(id);

/** The steps that it refers to directly, in the History's order. */
export const stepDependencies = (step: FeatureRecord, features: readonly FeatureRecord[]): readonly FeatureRecord[] =>
  features.filter((other) => stepUses(step, other));

/** Those of the ids that are steps, with all that they are built on. */
export function withDependencies(ids: Iterable<string>, features: readonly FeatureRecord[]): ReadonlySet<string> {
  const byId = new Map(features.map((step) => [step.id, step]));
  const found = new Set([...ids].filter((id) => byId.has(id)));
  // A set is iterated to its end, also over what is added meanwhile.
  for (const id of found) {
    const step = byId.get(id);
    for (const piece of step ? mentionsOf(step).pieces : []) if (byId.has(piece)) found.add(piece);
  }
  return found;
}
