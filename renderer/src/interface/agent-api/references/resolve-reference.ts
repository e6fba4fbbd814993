/*
 * Turns what a client sends, {bodyId, key} or {bodyId, select}, into the face and edge references
 * that steps store, or throws an ApiError that helps the client to correct itself. Input is first
 * read into one of the two forms. Selectors then run over the evaluated body, while keys go first
 * to the references a step holds already, then through presentKey to the evaluation. The resolvers
 * for one item also refuse several matches, and the deep one walks whole values and completes the
 * references in them. Nothing passed in is changed.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, edgeRefOf, faceRefAt, faceRefOf, findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";

import { ApiError } from "../errors/api-error.ts";

import { edgeDisplayName, faceDisplayName } from "./readable-names.ts";
import { selectEdges, selectFaces } from "./selectors.ts";
import { presentKey } from "./shown-model.ts";

/**
 * References that a step holds already. They stay as they are: the step itself may have used up what they name, and the
 * key may stand for a neighbour since.
 */
export interface KeptReferences {
  /**
   * Undefined means that the step holds no such face, and the model is searched instead.
   */
  face(bodyId: string, key: string): FaceRef | undefined;
  edge(bodyId: string, key: string): EdgeRef | undefined;
}

/** Where faces and edges are looked for. */
export interface ReferenceScope {
  /**
   * presentKey finds the model shown to clients by the identity of this object, so with a copy of
   * it keys are no longer translated.
   */
  readonly evaluation: EvaluationResult;
  /** They name the steps in messages. */
  readonly features: readonly FeatureRecord[];
  /**
   * Consulted for keys only; selectors look at the evaluated body alone.
   */
  readonly kept?: KeptReferences;
}

/**
 * Also the source of the "notFound" error for the resolvers below, which list all bodies of the
 * evaluation as candidates.
 */
export function requireBody({ evaluation }: Pick<ReferenceScope, "evaluation">, bodyId: string): ResultBody {
  const body = findBody(evaluation, bodyId);
  if (body) return body;
  throw new ApiError("notFound", `No body "${bodyId}"`, {
    hint: 'List bodies with bodies.list; body ids are "body:<creating feature id>".',
    details: { candidates: evaluation.bodies.map(({ id, name }) => ({ id, name })) },
  });
}

/** The faces that a client names by key or selector, as steps store them. `path` begins the messages. */
export function resolveFaceInput(input: unknown, scope: ReferenceScope, path: string): readonly FaceRef[] {
  const { bodyId, select, key } = readInput(input, path);
  // Once `select` is ruled out, the type of the input guarantees a key.
  if (select === undefined) return [faceByKey(bodyId, key, scope, path)];
  const faces = facesBySelector(bodyId, select, scope);
  if (faces.length === 0) throw faceCountError(bodyId, select, scope, path);
  return faces;
}

/**
 * Takes a selector only if it matches a single face: "+Z" on a body with three upward faces is
 * refused, and the error lists all three.
 */
export function resolveOneFace(input: unknown, scope: ReferenceScope, path: string): FaceRef {
  const { bodyId, select, key } = readInput(input, path);
  if (select === undefined) return faceByKey(bodyId, key, scope, path);
  // A second item is enough to know that there are too many.
  const [face, another] = facesBySelector(bodyId, select, scope);
  if (!face || another) throw faceCountError(bodyId, select, scope, path, ", expected exactly one");
  return face;
}

export function resolveEdgeInput(input: unknown, scope: ReferenceScope, path: string): readonly EdgeRef[] {
  const { bodyId, select, key } = readInput(input, path);
  if (select === undefined) return [edgeByKey(bodyId, key, scope, path)];
  // An unknown body and a malformed selector throw their own errors before matches are counted.
  const body = requireBody(scope, bodyId);
  const edges = selectEdges(body, select);
  if (edges.length === 0) {
    throw new ApiError("referenceNotFound", `${path}: selector "${select}" matched no edge of "${body.name}"`, {
      hint: "Check edges.list for the body; selectors test line directions, circles and midpoints.",
    });
  }
  return edges.map((edge) => edgeRefOf(bodyId, edge));
}

/**
 * A selector without matches already fails in resolveEdgeInput, so the error here is for two or
 * more.
 */
export function resolveOneEdge(input: unknown, scope: ReferenceScope, path: string): EdgeRef {
  const edges = resolveEdgeInput(input, scope, path);
  const [edge, another] = edges;
  if (edge && !another) return edge;
  throw new ApiError("referenceNotFound", `${path}: expected exactly one edge, got ${edges.length}`, {
    hint: "Narrow the selector or pass an explicit {bodyId, key} from edges.list.",
  });
}

/** Completes every {bodyId, key} within a value; "|" tells the keys of edges. */
export function resolveReferencesDeep(value: unknown, scope: ReferenceScope, path: string): unknown {
  // The path grows with the depth, as in "params.faces[0]", so that a message points at the
  // reference that failed.
  if (Array.isArray(value)) {
    return value.map((item: unknown, index) => resolveReferencesDeep(item, scope, `${path}[${index}]`));
  }
  if (!isRecord(value)) return value;
  const { bodyId, key, signature } = value;
  // The resolved reference replaces the whole object, so other fields beside `bodyId` and `key`
  // are not carried over. An object with a signature counts as complete and is only walked like
  // any other record, even if its body is gone.
  if (isString(bodyId) && isString(key) && signature === undefined) {
    return key.includes("|") ? edgeByKey(bodyId, key, scope, path) : faceByKey(bodyId, key, scope, path);
  }
  // Object.fromEntries defines own properties, so a member called "__proto__" stays data and does
  // not set a prototype.
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, resolveReferencesDeep(member, scope, `${path}.${name}`)]),
  );
}

/**
 * The `never` members let callers take all three fields at once and tell the forms apart by
 * `select === undefined`.
 */
type ReferenceInput =
  | { readonly bodyId: string; readonly select: string; readonly key?: never }
  | { readonly bodyId: string; readonly select?: never; readonly key: string };

function readInput(input: unknown, path: string): ReferenceInput {
  const { bodyId, select, key } = fieldsOf(input);
  if (!isString(bodyId)) throw new ApiError("invalidParams", `${path}: expected {bodyId, key} or {bodyId, select}`);
  // A selector wins if both are given; one that is not a string is passed over in favour of the
  // key.
  if (isString(select)) return { bodyId, select };
  if (isString(key)) return { bodyId, key };
  throw new ApiError("invalidParams", `${path}: expected "key" or "select"`);
}

function facesBySelector(bodyId: string, select: string, scope: ReferenceScope): readonly FaceRef[] {
  const faces = selectFaces(requireBody(scope, bodyId), select);
  return faces.map((face) => faceRefOf(bodyId, face));
}

/**
 * Runs the selector again to list what it matched, none included. It returns the error for the
 * caller to throw, which lets the compiler see that the caller ends there.
 */
function faceCountError(bodyId: string, select: string, scope: ReferenceScope, path: string, expected = ""): ApiError {
  const body = requireBody(scope, bodyId);
  const matched = selectFaces(body, select);
  const message = `${path}: selector "${select}" matched ${matched.length} faces of "${body.name}"${expected}`;
  return new ApiError("referenceNotFound", message, {
    hint: 'Narrow the selector (combine terms with " and ") or pass an explicit {bodyId, key} from faces.list.',
    details: { matched: matched.map((face) => ({ key: face.key, name: faceDisplayName(face, scope.features) })) },
  });
}

/**
 * Kept references come first, so a face that a step holds is found even when the evaluation has
 * lost it or its body. The body is required only after both lookups fail: an unknown body then
 * gives "notFound", a known one "referenceNotFound" with candidates.
 */
function faceByKey(bodyId: string, key: string, scope: ReferenceScope, path: string): FaceRef {
  const face =
    scope.kept?.face(bodyId, key) ?? faceRefAt(scope.evaluation, bodyId, presentKey(scope.evaluation, bodyId, key));
  if (face) return face;
  const { name, faces } = requireBody(scope, bodyId);
  throw new ApiError("referenceNotFound", `${path}: no face "${key}" on "${name}"`, {
    hint: 'Face keys come from faces.list; they name the generating feature and role (e.g. "<extrudeId>:end:0").',
    details: { bodyId, candidates: keyCandidates(key, faces, (other) => faceDisplayName(other, scope.features)) },
  });
}

/**
 * Looks in the same order as faceByKey; the names of its candidates need no steps.
 */
function edgeByKey(bodyId: string, key: string, scope: ReferenceScope, path: string): EdgeRef {
  const edge =
    scope.kept?.edge(bodyId, key) ?? edgeRefAt(scope.evaluation, bodyId, presentKey(scope.evaluation, bodyId, key));
  if (edge) return edge;
  const { name, edges } = requireBody(scope, bodyId);
  throw new ApiError("referenceNotFound", `${path}: no edge "${key}" on "${name}"`, {
    hint: 'Edge keys are "<faceKeyA>|<faceKeyB>" from edges.list.',
    details: { bodyId, candidates: keyCandidates(key, edges, edgeDisplayName) },
  });
}

const MAX_CANDIDATES = 12;

/** What the client may have meant: what the same step made comes first, then whatever begins alike. */
function keyCandidates<Item extends { readonly key: string }>(
  key: string,
  items: readonly Item[],
  nameOf: (item: Item) => string,
): readonly { readonly key: string; readonly name: string }[] {
  // Sharing the maker adds the key's length plus one, more than any common start can reach. For
  // "pin:side:0:circle1", 18 characters long, "pin:end:0" scores 4 + 19 = 23 and "plate:end:0"
  // only 1. Equal scores keep the order of the body.
  const maker = creatingFeatureOf(key);
  return items
    .map((item) => ({ item, likeness: commonStart(item.key, key) + (item.key.includes(maker) ? key.length + 1 : 0) }))
    .toSorted((a, b) => b.likeness - a.likeness)
    .slice(0, MAX_CANDIDATES)
    .map(({ item }) => ({ key: item.key, name: nameOf(item) }));
}

/**
 * Counts the equal characters from the start; 0 if the first ones differ.
 */
function commonStart(a: string, b: string): number {
  let length = 0;
  while (length < a.length && length < b.length && a[length] === b[length]) length += 1;
  return length;
}
