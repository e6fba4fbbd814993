/** From parameters that have passed their schema to the records of the edits. */
import { fieldsOf, numbersIn } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import {
  JOINT_KINDS,
  type Assembly,
  type AssemblyJoint,
  type ComponentRef,
  type JointAxis,
  type JointLimits,
  type Range,
} from "#foundation/model/assembly/assembly-document.ts";
import { parseComponentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { findComponent } from "#foundation/model/assembly/find-element.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { FEATURE_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import { validateAxisRef } from "#foundation/model/references/axis-refs.ts";
import {
  resolveOneEdge,
  resolveOneFace,
  type ReferenceScope,
} from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { refusingMalformed } from "#store/assembly/commit-assembly.ts";

import type { JointPick } from "../proposals/joint-proposal.ts";

/**
 * Returns an empty object, not an undefined name, so spreading it overwrites nothing and a default
 * in destructuring still applies.
 */
export const readName = ({ name }: ApiParams): { readonly name?: string } => (isString(name) ? { name } : {});

export const readNumbers = (value: unknown): DofValues | undefined => (isRecord(value) ? numbersIn(value) : undefined);

/**
 * Takes the first two entries in the order given, without sorting them.
 */
export const readRange = (value: unknown): Range | undefined =>
  Array.isArray(value) ? [Number(value[0]), Number(value[1])] : undefined;

/**
 * Each range is optional by itself: `{turn: [0, 90]}` gives only `turn`, with no empty `value` or
 * `travel` beside it.
 */
function readLimitsParam(given: ApiParams): JointLimits {
  const [value, turn, travel] = [given.value, given.turn, given.travel].map(readRange);
  return { ...(value && { value }), ...(turn && { turn }), ...(travel && { travel }) };
}

/** What making and editing a joint have in common. */
export function readJointFields(
  params: ApiParams,
): Partial<Pick<AssemblyJoint, "name" | "kind" | "limits" | "lead" | "hand">> {
  // Each field is checked and left out if it does not fit, so callers can spread the result over
  // other records. A `lead` of 0 is a number and is kept.
  const { limits, lead, hand } = params;
  const kind = JOINT_KINDS.find((known) => known === params.kind);
  return {
    ...readName(params),
    ...(kind && { kind }),
    ...(isRecord(limits) && { limits: readLimitsParam(limits) }),
    ...(isFiniteNumber(lead) && { lead }),
    ...((hand === "left" || hand === "right") && { hand }),
  };
}

/**
 * Accepts `{edge: …}`, `{face: …}` or a bare `{bodyId, key}`. An explicit edge is taken first;
 * otherwise the key decides.
 */
export function readPickParam(value: unknown, scope: ReferenceScope, name: string): JointPick {
  if (!isRecord(value)) refuseEdit(`${name}: expected a face or edge {bodyId, key}`);
  const edgePick = (input: unknown, path: string): JointPick => {
    const { bodyId, key } = resolveOneEdge(input, scope, path);
    return { kind: "edge", bodyId, key };
  };
  if (isRecord(value.edge)) return edgePick(value.edge, `${name}.edge`);
  const input = isRecord(value.face) ? value.face : value;
  // A "|" in the key marks an edge, even inside `face`. This test must precede the face lookup,
  // which would otherwise receive an edge key.
  if (isString(input.key) && input.key.includes("|")) return edgePick(input, name);
  // The answer holds the body and key that the lookup returned, not those the client sent.
  const { bodyId, key } = resolveOneFace(input, scope, name);
  return { kind: "face", bodyId, key };
}

export function readPartParam(value: unknown, assembly: Assembly, name: string): ComponentRef {
  const component = (key: string): ComponentRef => ({
    kind: "component",
    componentId: findComponent(assembly, key).id,
  });
  // A string is first tried as the key of a component reference, and only then as a component's id
  // or name.
  if (isString(value)) return parseComponentRefKey(value) ?? component(value);
  const { kind, featureId, index, componentId } = fieldsOf(value);
  // An instance needs all three parts; an index such as 1.5 or "1" does not pass, and the value
  // falls through to the component test.
  if (kind === "instance" && isString(featureId) && Number.isInteger(index)) {
    return { kind, featureId, index: Number(index) };
  }
  if (isString(componentId)) return component(componentId);
  return refuseEdit(`${name}: expected a component id or name, or {kind: "instance", featureId, index}`);
}

export function readAxisParam(axis: ApiParams, scope: ReferenceScope): JointAxis {
  const { kind, face, edge } = axis;
  // The reference may be nested under `face` or lie flat beside `kind: "face"`, hence the fallback
  // to `axis` itself. `kind: "world"` skips both lookups, even if a `face` or `edge` is present.
  if (kind !== "world" && (kind === "face" || isRecord(face))) {
    return { kind: "face", face: resolveOneFace(face ?? axis, scope, "axis.face") };
  }
  if (kind !== "world" && (kind === "edge" || isRecord(edge))) {
    return { kind: "edge", edge: resolveOneEdge(edge ?? axis, scope, "axis.edge") };
  }
  // World axes and all remaining shapes are left to `validateAxisRef`, which needs no evaluated
  // bodies here.
  return refusingMalformed(() => validateAxisRef(axis, "axis", FEATURE_CONTEXT));
}
