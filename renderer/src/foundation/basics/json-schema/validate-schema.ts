/*
 * Checks a value against a schema by walking both together and collecting a text for each problem.
 * One Search object is handed down through the walk and holds the texts and their count. Where a
 * schema offers alternatives, each is first tried with a Search of its own that only counts, and
 * the one with the fewest problems is then searched again for its texts. Texts get their place on
 * the way back up, one step per level.
 */
import { MAX_NESTING_DEPTH, nestsDeeperThan } from "../values/nesting.ts";
import { isFiniteNumber, isRecord, isString } from "../values/value-tests.ts";

import type { JsonSchema, JsonTypeName } from "./json-schema.ts";
import { DEFINITIONS } from "./schema-refs.ts";

type Definitions = Readonly<Record<string, JsonSchema>>;

/**
 * The state of one walk. Trials of alternatives get their own, so that their problems don't reach
 * the caller's.
 */
interface Search {
  readonly definitions: Definitions | undefined;
  /** Each begins where the value stands: "[2].size: must be > 0". Null when the problems are only counted. */
  readonly texts: string[] | null;
  /** As many as the caller wants to hear of. */
  readonly limit: number;
  /**
   * Can pass the limit, since checks of a single value don't stop halfway.
   */
  count: number;
}

/**
 * What is wrong with a value, each text beginning with the place; empty when all is well. References are looked up in
 * the `$defs` of `root`.
 */
export function validateSchema(
  value: unknown,
  schema: JsonSchema,
  root: Pick<JsonSchema, "$defs"> = schema,
  path = "params",
): readonly string[] {
  // Clients can send anything; whoever handles the value after this may recurse freely.
  if (nestsDeeperThan(MAX_NESTING_DEPTH, value)) {
    return [`${path}: is nested more than ${MAX_NESTING_DEPTH} levels deep`];
  }
  const texts: string[] = [];
  // Without a limit the search runs to its end and reports all problems. The texts begin below the
  // outermost value, so `path` is put in front last.
  search(value, schema, { definitions: root.$defs, texts, limit: Infinity, count: 0 });
  return texts.map((text) => path + text);
}

/** Texts cost more than all the rest, and most alternatives of a value fail. */
function report(state: Search, text: () => string): void {
  // Counted in either case; the text is built only if someone will read it.
  state.count += 1;
  state.texts?.push(text());
}

/**
 * Lets a trial stop early: once it has as many problems as the best so far, it can't win.
 */
const isOver = ({ count, limit }: Search): boolean => count >= limit;

function search(value: unknown, schema: JsonSchema, state: Search): void {
  const { $ref, type, enum: allowed, oneOf, anyOf } = schema;
  // A reference replaces the whole schema: other keywords beside it are not looked at.
  if ($ref !== undefined) {
    search(value, definitionOf($ref, state.definitions), state);
    return;
  }
  // A wrong type ends the check of this value, as the other keywords would only add noise: [] for
  // a string or null with `minItems: 1` gives one text. A wrong `const` doesn't end it.
  if (type !== undefined && !isOfType(value, type)) {
    report(state, () => `: expected ${[type].flat().join(" or ")}, got ${typeNameOf(value)}`);
    return;
  }
  if (schema.const !== undefined && value !== schema.const) {
    report(state, () => `: expected ${JSON.stringify(schema.const)}`);
  }
  if (allowed && !allowed.includes(value)) {
    const values = (): string => allowed.map((each) => JSON.stringify(each)).join(", ");
    report(state, () => `: expected one of ${values()}, got ${JSON.stringify(value)}`);
  }
  if (typeof value === "number") searchNumber(value, schema, state);
  else if (isString(value)) searchText(value, schema, state);
  else if (Array.isArray(value)) searchList(value, schema, state);
  else if (isRecord(value)) searchRecord(value, schema, state);
  if (oneOf) searchAlternatives(value, oneOf, 1, state);
  if (anyOf) searchAlternatives(value, anyOf, anyOf.length, state);
}

function definitionOf(reference: string, definitions: Definitions | undefined): JsonSchema {
  const name = reference.slice(DEFINITIONS.length);
  // Object.hasOwn keeps "constructor" and the like from being found on the prototype.
  const isKnown = reference.startsWith(DEFINITIONS) && definitions && Object.hasOwn(definitions, name);
  const definition = isKnown ? definitions[name] : undefined;
  // Thrown, not reported: the schema is at fault here, not the value.
  if (!definition) throw new Error(`Unresolvable schema $ref "${reference}"`);
  return definition;
}

function typeNameOf(value: unknown): string {
  if (value === null) return "null";
  if (Array.isArray(value)) return "array";
  // 2 is an "integer", 2.5 and Infinity are a "number".
  return Number.isInteger(value) ? "integer" : typeof value;
}

function isOfType(value: unknown, type: JsonTypeName | readonly JsonTypeName[]): boolean {
  if (typeof type !== "string") return type.some((name) => isOfType(value, name));
  // "number" also takes integers but refuses NaN and Infinity, which is why a text can say
  // "expected number, got number".
  return type === "number" ? isFiniteNumber(value) : typeNameOf(value) === type;
}

function searchNumber(value: number, { minimum, maximum, exclusiveMinimum }: JsonSchema, state: Search): void {
  if (minimum !== undefined && value < minimum) report(state, () => `: must be >= ${minimum}`);
  if (maximum !== undefined && value > maximum) report(state, () => `: must be <= ${maximum}`);
  if (exclusiveMinimum !== undefined && value <= exclusiveMinimum) {
    report(state, () => `: must be > ${exclusiveMinimum}`);
  }
}

function searchText(value: string, { minLength, pattern }: JsonSchema, state: Search): void {
  if (minLength !== undefined && value.length < minLength) {
    report(state, () => `: must have at least ${minLength} characters`);
  }
  // The pattern may match anywhere unless it has anchors: "#" accepts "a#".
  if (pattern !== undefined && !new RegExp(pattern, "u").test(value)) report(state, () => `: must match ${pattern}`);
}

function searchList(value: readonly unknown[], { minItems, maxItems, items }: JsonSchema, state: Search): void {
  if (minItems !== undefined && value.length < minItems) report(state, () => `: needs at least ${minItems} item(s)`);
  if (maxItems !== undefined && value.length > maxItems) report(state, () => `: allows at most ${maxItems} item(s)`);
  if (!items) return;
  for (let index = 0; index < value.length && !isOver(state); index += 1) {
    searchWithin(value[index], items, state, index);
  }
}

function searchRecord(value: Readonly<Record<string, unknown>>, schema: JsonSchema, state: Search): void {
  const { required = [], properties, additionalProperties } = schema;
  for (const name of required) {
    // A member that is undefined counts as missing, just as JSON.stringify leaves it out; the loop
    // below skips it for the same reason.
    if (!Object.hasOwn(value, name) || value[name] === undefined) report(state, () => `.${name}: is required`);
  }
  if (!properties && additionalProperties === undefined) return;

  for (const key of Object.keys(value)) {
    if (isOver(state)) return;
    if (value[key] === undefined) continue;
    // Names that clients send may be those of any object's methods.
    const property = properties && Object.hasOwn(properties, key) ? properties[key] : additionalProperties;
    // `false` forbids the key and a schema checks its value; `true` or nothing lets it pass.
    if (property === false) report(state, () => `.${key}: unknown property${allowedNames(schema)}`);
    else if (typeof property === "object") searchWithin(value[key], property, state, key);
  }
}

function allowedNames({ properties = {} }: JsonSchema): string {
  const names = Object.keys(properties);
  return names.length > 0 ? ` (allowed: ${names.join(", ")})` : "";
}

function searchWithin(value: unknown, schema: JsonSchema, state: Search, key: string | number): void {
  const { texts } = state;
  // Only texts added from here on belong to this member. Deeper levels have put their own places
  // in front already, so ": expected number" becomes "[1]: expected number" and then ".at[1]:
  // expected number".
  const start = texts?.length ?? 0;
  search(value, schema, state);
  if (!texts || texts.length === start) return;
  const place = isString(key) ? `.${key}` : `[${key}]`;
  for (let at = start; at < texts.length; at += 1) texts[at] = place + (texts[at] ?? "");
}

/** Whether the value is tagged as something else, such as `kind: "edge"` for a face: then it can't pass. */
function isOtherwiseTagged(value: unknown, schema: JsonSchema, definitions: Definitions | undefined): boolean {
  if (!isRecord(value)) return false;
  const { properties = {} } = schema.$ref === undefined ? schema : definitionOf(schema.$ref, definitions);
  // A missing tag rules nothing out; it has to be there with another value.
  return Object.entries(properties).some(
    ([name, { const: tag }]) => tag !== undefined && Object.hasOwn(value, name) && value[name] !== tag,
  );
}

/**
 * `mostPassing` tells the two keywords apart: 1 for `oneOf`, the number of alternatives for
 * `anyOf`, which can't be exceeded. Take { kind: "line", a: 1 } with a line that needs x and y, a
 * line that needs a and b, and a point: the point is ruled out by its tag, the first line counts 2
 * problems, the second 1, so only ".b: is required" is reported.
 */
function searchAlternatives(
  value: unknown,
  alternatives: readonly JsonSchema[],
  mostPassing: number,
  state: Search,
): void {
  const { definitions, texts } = state;
  let passing = 0;
  let closest: JsonSchema = {};
  // Starts at the caller's own limit: if no alternative stays below it, adding it to the count
  // ends the caller's trial too.
  let fewest = state.limit;
  const possible = alternatives.filter((alternative) => !isOtherwiseTagged(value, alternative, definitions));
  // If the tags rule out all alternatives, all are tried, so that there is still something to
  // report.
  for (const alternative of possible.length > 0 ? possible : alternatives) {
    // At least 1, even after an alternative has passed with 0: with a limit of 0 the loops would
    // stop before finding anything, and the next alternative would seem to pass.
    const trial = { definitions, texts: null, limit: Math.max(1, fewest), count: 0 };
    search(value, alternative, trial);
    if (trial.count === 0) passing += 1;
    // An equal count doesn't replace the closest, so the first of equals stays.
    if (trial.count >= fewest) continue;
    fewest = trial.count;
    closest = alternative;
  }
  if (passing > mostPassing) report(state, () => ": matches more than one alternative");
  if (passing > 0) return;
  // Tells what keeps the value from being the alternative that was most likely meant.
  if (texts) search(value, closest, state);
  else state.count += fewest;
}
