import { errorText } from "#foundation/basics/text/error-text.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { isMaterialId } from "#foundation/model/materials/find-material.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";

import { ApiError } from "../errors/api-error.ts";
import {
  resolveEdgeInput,
  resolveFaceInput,
  resolveOneEdge,
  resolveOneFace,
  type ReferenceScope,
} from "../references/resolve-reference.ts";

import { resolveMeshDatumRef } from "./mesh-datum-resolver.ts";

/** Turns what a client gives into what a step stores; undefined takes the value off the step. */
export type ReferenceRule = (value: unknown, scope: ReferenceScope, path: string) => unknown;

type Rules = Readonly<Record<string, ReferenceRule>>;

/** A rule for each of the members that it names; the others stay. */
export const members =
  (rules: Rules): ReferenceRule =>
  (value, scope, path) => {
    if (!isRecord(value)) return value;
    const resolved = Object.entries(rules)
      .filter(([name]) => value[name] !== undefined)
      .map(([name, rule]) => [name, rule(value[name], scope, `${path}.${name}`)]);
    return { ...value, ...Object.fromEntries(resolved) };
  };

/** Like `members`, for a record within a parameter: what a rule takes off it leaves no trace. */
export const part = (rules: Rules): ReferenceRule =>
  inTurn(members(rules), (value) =>
    isRecord(value) ? Object.fromEntries(Object.entries(value).filter(([, member]) => member !== undefined)) : value,
  );

/** A rule for each `kind` of record that it names. */
export const byKind =
  (rules: Rules): ReferenceRule =>
  (value, scope, path) => {
    const kind = isRecord(value) ? value.kind : undefined;
    const rule = isString(kind) && Object.hasOwn(rules, kind) ? rules[kind] : undefined;
    return rule ? rule(value, scope, path) : value;
  };

export const each =
  (rule: ReferenceRule): ReferenceRule =>
  (value, scope, path) =>
    Array.isArray(value) ? value.map((item: unknown, index) => rule(item, scope, `${path}[${index}]`)) : value;

/** Takes the value off the step when it says no more than its absence. */
export const unless =
  (isNeutral: (value: unknown) => boolean): ReferenceRule =>
  (value) =>
    isNeutral(value) ? undefined : value;
export const unlessIs = (neutral: unknown): ReferenceRule => unless((value) => value === neutral);
export const unlessEmpty: ReferenceRule = unless((value) => Array.isArray(value) && value.length === 0);

export const inTurn =
  (first: ReferenceRule, second: ReferenceRule): ReferenceRule =>
  (value, scope, path) =>
    second(first(value, scope, path), scope, path);

export const face: ReferenceRule = resolveOneFace;
export const edge: ReferenceRule = resolveOneEdge;
export const faces: ReferenceRule = joined(resolveFaceInput);
export const edges: ReferenceRule = joined(resolveEdgeInput);

/** Selectors may give several references for one item, and one reference for several items. */
function joined(
  resolve: (
    input: unknown,
    scope: ReferenceScope,
    path: string,
  ) => readonly {
    readonly bodyId: string;
    readonly key: string;
  }[],
): ReferenceRule {
  return (value, scope, path) => {
    if (!Array.isArray(value)) return value;
    const references = value.flatMap((item: unknown, index) => resolve(item, scope, `${path}[${index}]`));
    const byName = new Map(references.map((reference) => [`${reference.bodyId} ${reference.key}`, reference]));
    return [...byName.values()];
  };
}

/** A construction plane or axis: the step keeps where it was. */
const construction: ReferenceRule = (value, { evaluation }, path) => {
  if (!isRecord(value) || !isString(value.featureId)) return value;
  const reference = constructionRefOf(evaluation, value.featureId);
  if (reference) return reference;
  if (value.frame !== undefined || value.line !== undefined) return value;
  throw new ApiError(
    "referenceNotFound",
    `${path}: "${value.featureId}" is not an evaluated construction plane or axis`,
    { hint: "features.list shows constructionPlane/constructionAxis steps; datums.list their geometry." },
  );
};

export const meshDatum: ReferenceRule = (value, _scope, path) => {
  if (!isRecord(value)) return value;
  try {
    return resolveMeshDatumRef(value);
  } catch (error) {
    throw new ApiError("referenceNotFound", `${path}: ${errorText(error)}`, {
      hint: "mesh.list shows reference meshes as mesh:<id>; import.mesh returns their meshIds.",
    });
  }
};

/** A file may name a material of a later version; who asks for one now has misspelt it. */
export const material: ReferenceRule = (value, _scope, path) => {
  if (isMaterialId(value)) return value;
  throw new ApiError("invalidParams", `${path}: no material "${String(value)}"`, {
    hint: "materials.list returns the materials with their ids.",
  });
};

export const profile: ReferenceRule = byKind({ face: members({ face }) });

export const plane: ReferenceRule = byKind({
  plane: (value) => (isRecord(value) ? { ...value, offset: value.offset ?? 0 } : value),
  face: members({ face }),
  construction,
});

export const axis: ReferenceRule = byKind({ edge: members({ edge }), construction });

export const point: ReferenceRule = byKind({
  edgeEnd: members({ edge }),
  edgeMid: members({ edge }),
  circleCenter: members({ edge }),
  meshVertex: meshDatum,
});

/** A chain of body edges; the other kinds of paths name sketches. */
export const path: ReferenceRule = byKind({ edges: members({ edges }) });
