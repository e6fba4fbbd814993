import fc from "fast-check";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { ProjectFileError } from "#foundation/model/document/validation-context.ts";
import { EDGE_CURVE_KINDS, SURFACE_KINDS } from "#foundation/model/references/face-and-edge-refs.ts";
import { CONSTRAINT_KINDS, DIMENSION_KINDS } from "#foundation/model/sketch/sketch.ts";

/** What a file can hold; an undefined member is an absent one. */
export type Json = undefined | null | boolean | number | string | readonly Json[] | { readonly [key: string]: Json };
type Path = readonly string[];

const direction = [0, 0.6, -0.8];
const frame = { origin: [1, 2, 3], u: [1, 0, 0], v: [0, 0.8, 0.6], normal: direction };

/** What to try where the words of a refusal don't give it away; `undefined` takes the member out again. */
const TAUGHT: readonly (readonly [refusal: RegExp, values: readonly Json[]])[] = [
  [/unknown surface kind/, SURFACE_KINDS],
  [/unknown curve kind/, EDGE_CURVE_KINDS],
  [/unknown constraint kind/, CONSTRAINT_KINDS],
  [/unknown dimension kind/, DIMENSION_KINDS],
  [/unknown entity kind/, ["point", "line", "circle", "arc", "ellipse", "ellipticArc", "spline", "text"]],
  [/#RRGGBB/, ["#00ff7F"]],
  [/\{origin, u, v, normal\}/, [frame]],
  [/\{center, size\}/, [{ center: direction, size: 20 }]],
  [/\{amount\}/, [{ amount: 0.5 }]],
  [/\{axis, angle\}/, [{ axis: "auto", angle: 90 }]],
  [/\{origin, direction\}/, [{ origin: direction, direction }]],
  [/\{m, t\}/, [{ m: [0, -1, 0, 1, 0, 0, 0, 0, 1], t: direction }]],
  [/\{u, v\} in spans/, [{ u: [0, 5], v: [-2, 3] }]],
  [/\{point, dir\}/, [{ point: direction, dir: direction }]],
  [/edge or face reference/, [{ kind: "edge", ref: { bodyId: "b", key: "k", signature: {} } }]],
  [/\{ key, sample, area, box \}/, [{ key: "r", sample: [1, 2], area: 3, box: [0, 0, 2, 4] }]],
  [/\{ id, places \}/, [{ id: "p", places: [[1, 2], direction.slice(1)] }]],
  [/clamped knot vector/, [[0, 0, 1, 1]]],
  [/point lists/, [[[direction, [1, 2, 3]]]]],
  [/\{ continuity/, [{ continuity: "g1" }, { continuity: "g2" }]],
  [/\[point id \| null, point id \| null\]/, [[null, null]]],
  [/with two lines/, [2, undefined]],
  [/needs a second one/, [undefined]],
  [/expected an event/, [{ kind: "message", id: "m", at: "2026-01-01T00:00:00.000Z", role: "user", text: "Hi" }]],
  [/expected id and at/, [{ kind: "error", id: "e", at: "2026-01-01T00:00:00.000Z", code: "c", message: "No" }]],
  [
    /either "keys" or "expr"/,
    [
      { dof: "j", expr: "9 * t" },
      { dof: "j.turn", keys: [{ t: 0, value: 1 }] },
    ],
  ],
];

const NUMBERS = [0, 1, 2, 3, 0.25, 12.5, -7, 1e-7];
const TEXTS = ["", "Ann's ½ “part”", "https://example.org/a"];
const SAMPLES: readonly Json[] = [...NUMBERS, ...TEXTS, true, false, direction, [0.5, 2], ["a"], [null], [], {}, null];

/** What is built: the validator that must accept it, and the path at which that reports. */
export interface Target {
  readonly path: string;
  readonly validate: (value: Json) => unknown;
}

/**
 * Builds valid values from nothing but their validator: tries samples at the place that the validator refuses, keeps
 * one that gets further, and goes on until the value passes. Optional members, known from watching what the validator
 * reads, and list elements are added as null and repaired in the same way.
 */
export const validValues = (target: Target, start: Json): fc.Arbitrary<Json> =>
  fc.nat().map((seed) => {
    const random = seededRandom(seed);
    let value = repair(start, target, random);
    for (let additions = Math.floor(random() * 9); additions > 0; additions -= 1) {
      const [place] = shuffled([...absentMembers(value, target), ...listEnds(value)], random);
      if (place) value = repair(withValue(value, place, null), target, random);
    }
    return value;
  });

function repair(broken: Json, target: Target, random: () => number): Json {
  let value = broken;
  for (let attempt = 0; attempt < 300; attempt += 1) {
    const refusal = refusalOf(value, target);
    if (!refusal) return value;
    const better = improved(value, refusal, target, random);
    if (better === undefined) {
      throw new Error(
        `No sample passes at ${target.path} ${refusal.path.join(".")}: "${refusal.message}". Add one to TAUGHT in valid-values.ts, or give the test a better value to start from. It had ${JSON.stringify(value)}`,
      );
    }
    value = better;
  }
  throw new Error(`The samples for ${target.path} go round in circles: ${JSON.stringify(value)}`);
}

interface Refusal {
  readonly path: Path;
  readonly message: string;
}

/** Errors of any other kind pass through: no validator may trip over what a file holds. */
function refusalOf(value: Json, { path, validate }: Target): Refusal | undefined {
  try {
    validate(value);
    return undefined;
  } catch (error) {
    if (!(error instanceof ProjectFileError)) throw error;
    // Some messages begin with the name of the member they are about.
    const [, place = "", member = "", message = ""] = /at (.*?): (\w+(?=: ))?(.*)$/s.exec(error.message) ?? [];
    const names = `${place.replace(path, "")}.${member}`.match(/[^.[\]]+/g) ?? [];
    // "joints/couplings" means two lists: what holds them is built anew.
    return { path: names.filter((name) => !name.includes("/")), message };
  }
}

/** The value with a sample at the refused place that passes there, or at least is refused for another reason. */
function improved(value: Json, refusal: Refusal, target: Target, random: () => number): Json {
  let otherReason: Json;
  for (const sample of shuffled(samplesFor(refusal.message, value), random)) {
    const changed = withValue(value, refusal.path, sample);
    const next = refusalOf(changed, target);
    if (!next || next.path.join(".") !== refusal.path.join(".")) return changed;
    if (wording(next) !== wording(refusal)) otherReason = changed;
  }
  return otherReason;
}

const wording = ({ message }: Refusal): string => message.replaceAll(/"[^"]*"/g, "");

function samplesFor(message: string, value: Json): readonly Json[] {
  const taught = TAUGHT.find(([refusal]) => refusal.test(message));
  if (taught) return taught[1];
  const quoted = [...message.matchAll(/"([^"]*)"/g)].map(([, word = ""]) => word);
  const numbers = (message.match(/\d+(?:\.\d+)?/g) ?? []).flatMap((digits) => [Number(digits), Number(digits) / 2]);
  const ids = textsIn(value);
  return [
    ...quoted,
    ...(message.match(/\w+/g) ?? []),
    ...numbers,
    ...ids,
    ...ids.flatMap((id) => [[id], [id, id]]),
    ...SAMPLES,
  ];
}

const textsIn = (value: Json): readonly string[] => {
  if (typeof value === "string") return [value];
  return typeof value === "object" && value !== null ? Object.values(value).flatMap(textsIn) : [];
};

function withValue(root: Json, [key, ...rest]: Path, value: Json): Json {
  if (key === undefined) return value;
  if (isList(root)) return root.toSpliced(Number(key), 1, withValue(root[Number(key)], rest, value));
  const record = typeof root === "object" && root !== null ? root : {};
  return { ...record, [key]: withValue(record[key], rest, value) };
}

function absentMembers(value: Json, { validate }: Target): readonly Path[] {
  const absent = new Map<string, Path>();
  const watched = (inner: Json, path: Path): Json =>
    typeof inner !== "object" || inner === null
      ? inner
      : new Proxy(inner, {
          get(record, key): unknown {
            if (typeof key === "symbol" || (isList(record) && !/^\d+$/.test(key))) return Reflect.get(record, key);
            const member = isList(record) ? record[Number(key)] : record[key];
            const memberPath = [...path, key];
            if (member === undefined && !isList(record)) absent.set(memberPath.join("."), memberPath);
            return watched(member, memberPath);
          },
        });
  validate(watched(value, []));
  return [...absent.values()];
}

function listEnds(value: Json, path: Path = []): readonly Path[] {
  if (typeof value !== "object" || value === null) return [];
  const inner = Object.entries(value).flatMap(([key, member]) => listEnds(member, [...path, key]));
  return isList(value) ? [[...path, String(value.length)], ...inner] : inner;
}

const isList = (value: Json): value is readonly Json[] => Array.isArray(value);

/** One item after the other, so that the rest needs no shuffling once one fits. */
function* shuffled<Item>(items: readonly Item[], random: () => number): Generator<Item> {
  const left = [...items];
  while (left.length > 0) yield* left.splice(Math.floor(random() * left.length), 1);
}
