/*
 * Describes the methods that tell a client about the API, the document, its bodies and the
 * selection. `query` fills in the fixed parts of a read method, and `scoped` builds parameters
 * that carry the read scope. A client can go from the list of bodies to the faces and edges of
 * one, then use their keys in the steps it writes.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  nonEmptyStringSchema,
  objectSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

/**
 * Takes a finished schema instead of properties, so that a method without a scope, such as
 * `document.get`, can use it too.
 */
const query = (summary: string, params: JsonSchema, result: string): ApiMethodSpec => ({
  kind: "query",
  capability: "document.read",
  summary,
  params,
  result,
});

/**
 * Called without arguments it gives an object whose only property is `scope`. The scope isn't
 * added to `required`, so it stays optional even where other fields are needed.
 */
const scoped = (properties: Readonly<Record<string, JsonSchema>> = {}, required: readonly string[] = []): JsonSchema =>
  objectSchema({ ...properties, scope: readScopeSchema }, required);

/**
 * `items` only completes the sentence. The schema accepts any string, so a selector with bad
 * syntax isn't caught here.
 */
const selectFrom = (items: string): JsonSchema => ({
  type: "string",
  description: `Only the ${items} that this selector picks; see $defs.Selector.`,
});

/**
 * A `filter` of "export.st*" picks `export.stl` and `export.step` but not `export.3mf`; an empty
 * list is refused by `minItems`. Faces list their `edgeKeys` and edges their `faceKeys`, so a
 * client can walk from one to the other.
 */
export const HEAD_METHODS: Readonly<Record<string, ApiMethodSpec>> = {
  "api.hello": {
    kind: "meta",
    capability: "document.read",
    summary: "Tells the protocol version, the server, what this session may do, the units and the feature kinds.",
    params: objectSchema({ client: { type: "string" }, versions: { type: "array", items: { type: "integer" } } }),
    result: '{api, version, server: "headless"|"app", capabilities[], units: "mm", featureKinds[]}',
  },
  "api.describe": {
    kind: "meta",
    capability: "document.read",
    summary: "The whole contract as one JSON Schema document, or the part of it that `filter` picks.",
    params: objectSchema({
      filter: {
        anyOf: [nonEmptyStringSchema, { type: "array", items: nonEmptyStringSchema, minItems: 1 }],
        description:
          'Names of methods or feature kinds, or what they begin with before a ".": "sketch", "feature.create", "extrude"; "*" stands for any text: "export.st*".',
      },
    }),
    result:
      "The orvk.agent-api@1 schema document (filtered to matching `methods`, `featureKinds`, and referenced `$defs` when `filter` is given).",
  },
  "document.get": query(
    "The document: name, revision, counts, undo and redo, the open transaction, the kernel's state.",
    objectSchema({}),
    "{projectName, revision, units, featureCount, bodyCount, canUndo, canRedo, transaction: null|{id,label,commands}, kernel}",
  ),
  "features.list": query(
    "The steps of the History in order, with their parameters and errors.",
    scoped(),
    "[{id, name, kind, suppressed, params, error?, warning?}]",
  ),
  "feature.get": query(
    "One step of the History with its parameters.",
    scoped({ featureId: nonEmptyStringSchema }, ["featureId"]),
    "{id, name, kind, suppressed, params, error?, warning?}",
  ),
  "bodies.list": query(
    "The bodies that the History makes, with exact boxes, volumes and areas, and whether they are valid solids.",
    scoped(),
    "[{id, name, color, createdBy, valid, volume, area, bbox: {min, max, size}, faceCount, edgeCount}]",
  ),
  "body.get": query(
    "One body.",
    scoped({ bodyId: nonEmptyStringSchema }, ["bodyId"]),
    "Same shape as a bodies.list entry.",
  ),
  "faces.list": query(
    "The faces of a body with stable keys, readable names and what they look like.",
    scoped({ bodyId: nonEmptyStringSchema, select: selectFrom("faces") }, ["bodyId"]),
    "[{bodyId, key, aliases, name, surface, normal, centroid, area, adjacentFaces, edgeKeys}]",
  ),
  "edges.list": query(
    "The edges of a body with stable keys, readable names and what they look like.",
    scoped({ bodyId: nonEmptyStringSchema, select: selectFrom("edges") }, ["bodyId"]),
    "[{bodyId, key, name, curve, midpoint, length, direction, radius, faceKeys}]",
  ),
};

/**
 * Setting the selection needs `view.write`, not the right to change the document. `items` is
 * required but may be empty, so clearing the selection takes an explicit empty list.
 */
export const SELECTION_METHODS: Readonly<Record<string, ApiMethodSpec>> = {
  "selection.get": query("What is selected, as stable keys.", objectSchema({}), "[SelectionItem]"),
  "selection.set": {
    kind: "command",
    capability: "view.write",
    summary: "Replaces the selection. It is no step of undo.",
    params: objectSchema({ items: { type: "array", items: defRef("SelectionItem") } }, ["items"]),
    result: "{selection}",
  },
};
