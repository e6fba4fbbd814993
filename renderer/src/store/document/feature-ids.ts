import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { takenSketchIdentifiers } from "#foundation/model/parameters/reserved-names.ts";
import { sketchNameIdentifier } from "#foundation/model/parameters/sketch-dimension-names.ts";

import type { DocumentRuntime } from "./document-runtime.ts";

/** Beyond it adding one no longer gives another number. */
const HIGHEST_NUMBER = 1e15;
/** Longer texts are data, such as an imported file. */
const LONGEST_MENTION = 4096;
const MENTION = /feature-[A-Za-z]+-(\d+)/gu;

/**
 * The highest number in the ids of the steps and in whatever else mentions steps. Names, folders, checks and references
 * outlive the step that they were made for: a new step with its number would inherit them.
 */
export const highestFeatureNumber = (features: readonly FeatureRecord[], mentions?: unknown): number =>
  Math.max(
    highestOf(features.map(({ id }) => /-(\d+)$/u.exec(id)?.[1])),
    highestMention(features),
    highestMention(mentions),
  );

function highestMention(value: unknown): number {
  if (isString(value)) {
    const mayMention = value.length <= LONGEST_MENTION && value.includes("feature-");
    return mayMention ? highestOf([...value.matchAll(MENTION)].map(([, digits]) => digits)) : 0;
  }
  let highest = 0;
  if (Array.isArray(value)) {
    for (const item of value) highest = Math.max(highest, highestMention(item));
  } else if (isRecord(value) && !ArrayBuffer.isView(value)) {
    for (const key of Object.keys(value)) {
      highest = Math.max(highest, highestMention(key), highestMention(value[key]));
    }
  }
  return highest;
}

const highestOf = (digits: readonly (string | undefined)[]): number =>
  Math.max(0, ...digits.map(Number).filter((number) => number <= HIGHEST_NUMBER));

/** An id that no step has, has had, or is to have. */
export function allocateFeatureId(runtime: DocumentRuntime, kind: string, reserved?: ReadonlySet<string>): string {
  const { features } = runtime.get();
  let id: string;
  do {
    runtime.lastFeatureNumber += 1;
    id = `feature-${kind}-${runtime.lastFeatureNumber}`;
  } while (reserved?.has(id) === true || features.some((feature) => feature.id === id));
  return id;
}

/**
 * Counts the steps with that prefix, so that a name may come up again after a deletion. Not so that of a sketch, by
 * which formulas read its dimensions.
 */
export function nextFeatureName(prefix: string, features: readonly FeatureRecord[]): string {
  let number = 1 + features.filter(({ name }) => name.startsWith(`${prefix} `)).length;
  const taken = takenSketchIdentifiers(features);
  while (taken.has(sketchNameIdentifier(`${prefix} ${number}`))) number += 1;
  return `${prefix} ${number}`;
}
