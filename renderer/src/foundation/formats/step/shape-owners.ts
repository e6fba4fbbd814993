import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import { allRefsOf, recordsOfType, refOf, refsOf, type StepRecord } from "./step-record.ts";

/** Shells and solids. */
const SHAPE_TYPES = [
  "CLOSED_SHELL",
  "OPEN_SHELL",
  "ORIENTED_CLOSED_SHELL",
  "MANIFOLD_SOLID_BREP",
  "BREP_WITH_VOIDS",
  "FACETED_BREP",
  "SHELL_BASED_SURFACE_MODEL",
];

const REPRESENTATION_TYPES = [
  "SHAPE_REPRESENTATION",
  "ADVANCED_BREP_SHAPE_REPRESENTATION",
  "MANIFOLD_SURFACE_SHAPE_REPRESENTATION",
  "FACETED_BREP_SHAPE_REPRESENTATION",
  "GEOMETRICALLY_BOUNDED_SURFACE_SHAPE_REPRESENTATION",
  "GEOMETRICALLY_BOUNDED_WIREFRAME_SHAPE_REPRESENTATION",
  "EDGE_BASED_WIREFRAME_SHAPE_REPRESENTATION",
  "SHAPE_REPRESENTATION_WITH_PARAMETERS",
];

const PRODUCT_SHAPES = ["PRODUCT_DEFINITION_SHAPE"];
const PRODUCT_REPRESENTATIONS = ["SHAPE_DEFINITION_REPRESENTATION"];
const RELATIONSHIPS = ["SHAPE_REPRESENTATION_RELATIONSHIP", "REPRESENTATION_RELATIONSHIP"];

/** Whatever can hold a face that has a colour. */
export const HOLDER_TYPES: readonly string[] = [...SHAPE_TYPES, ...REPRESENTATION_TYPES];

export const OWNER_TYPES: readonly string[] = [
  ...HOLDER_TYPES,
  ...PRODUCT_SHAPES,
  ...PRODUCT_REPRESENTATIONS,
  ...RELATIONSHIPS,
];

/** Files may nest without end; real ones need a handful of steps from a face to its part. */
const MAX_VISITED = 64;

type Links = Map<number, number[]>;

/** Answers to which product a face, a shell, a solid or a representation belongs. */
export function shapeOwners(
  records: readonly StepRecord[],
  products: ReadonlyMap<number, number>,
): (item: number) => number | undefined {
  const holders: Links = new Map();
  for (const { id, values } of recordsOfType(records, REPRESENTATION_TYPES)) {
    for (const item of refsOf(values[1])) addToList(holders, item, id);
  }
  for (const record of recordsOfType(records, SHAPE_TYPES)) {
    for (const item of allRefsOf(record)) addToList(holders, item, record.id);
  }

  return (item) => {
    const visited = new Set<number>();
    const waiting = [item];
    for (let next = waiting.pop(); next !== undefined && visited.size < MAX_VISITED; next = waiting.pop()) {
      const owner = products.get(next);
      if (owner !== undefined) return owner;
      if (visited.has(next)) continue;
      visited.add(next);
      waiting.push(...(holders.get(next) ?? []).toReversed());
    }
    return undefined;
  };
}

/** A product has one representation, which may name others for the same shape. */
export function productsOfRepresentations(
  records: readonly StepRecord[],
  isProduct: (definition: number) => boolean,
): ReadonlyMap<number, number> {
  const definitions = new Map<number, number>();
  for (const { id, values } of recordsOfType(records, PRODUCT_SHAPES)) {
    const definition = refOf(values[2]);
    if (definition !== undefined && isProduct(definition)) definitions.set(id, definition);
  }
  const products = new Map<number, number>();
  for (const { values } of recordsOfType(records, PRODUCT_REPRESENTATIONS)) {
    const [shape, representation] = values.map(refOf);
    const definition = shape === undefined ? undefined : definitions.get(shape);
    if (representation !== undefined && definition !== undefined) products.set(representation, definition);
  }

  const others: Links = new Map();
  for (const { values, parts } of recordsOfType(records, RELATIONSHIPS)) {
    // One with a transformation places a part in an assembly.
    if (parts.has("REPRESENTATION_RELATIONSHIP_WITH_TRANSFORMATION")) continue;
    const [, , a, b] = values.map(refOf);
    if (a === undefined || b === undefined) continue;
    addToList(others, a, b);
    addToList(others, b, a);
  }
  // A map also goes through what is added on the way.
  for (const [representation, definition] of products) {
    for (const other of others.get(representation) ?? []) {
      if (!products.has(other)) products.set(other, definition);
    }
  }
  return products;
}
