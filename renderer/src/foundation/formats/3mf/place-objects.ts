/*
 * Expands the build of a 3MF file into flat lists of placed objects, and makes one mesh and one
 * colour from such a list. Transforms are multiplied on the way down through the components, so
 * each entry goes straight to millimetres and the later functions don't need the tree. Copies
 * share one object record, which must not be changed for the sake of one of them.
 */
import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";
import { formatCount } from "#foundation/basics/text/count-text.ts";
import { placementProduct, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";

import type { ParsedMesh } from "../mesh-files/imported-mesh-file.ts";
import { MeshAccumulator } from "../mesh-files/mesh-accumulator.ts";

import type { ModelObject, ModelPart, ObjectUse } from "./model-part.ts";

export interface PlacedObject {
  readonly object: ModelObject;
  /**
   * Where the object was found; its colour groups have to be looked up here, as another part may
   * use the same ids.
   */
  readonly part: ModelPart;
  readonly transform: RigidTransform;
}

/**
 * An item of the build is at depth 0, so 16 levels of components fit below it. This is also what
 * ends a cycle.
 */
const DEEPEST = 16;
/** Components multiply: two kilobytes can ask for more triangles than any memory holds. */
const MOST = { objects: 1_000_000, triangles: 5_000_000 };

/** For each item of the build, its object and all components, depth first. */
export async function placeItems(
  model: ModelPart,
  scale: number,
  partAt: (path: string) => Promise<ModelPart>,
): Promise<readonly (readonly PlacedObject[])[]> {
  // Shared by all items, so the limits hold for the build as a whole.
  const counts = { objects: 0, triangles: 0 };
  const count = (what: keyof typeof MOST, more: number): void => {
    counts[what] += more;
    if (counts[what] > MOST[what]) throw new Error(`The 3MF build places more than ${formatCount(MOST[what])} ${what}`);
  };

  async function place(placed: PlacedObject[], use: ObjectUse, outer: Omit<PlacedObject, "object">, depth: number) {
    if (depth > DEEPEST) throw new Error("3MF components are nested too deeply (a cycle?)");
    // Without a path the object is sought in the part of its parent, which needn't be the main
    // one.
    const part = use.path === undefined ? outer.part : await partAt(use.path);
    const object = part.objects.get(use.objectid);
    if (!object) throw new Error(`The 3MF build references a missing object ${use.objectid}`);
    // Counted before the object is stored and its components are followed, so a build that
    // multiplies stops at the limit.
    count("objects", 1);
    count("triangles", object.triangles.length / 3);
    const own = { object, part, transform: placementProduct(outer.transform, use.transform) };
    placed.push(own);
    // oxlint-disable-next-line no-await-in-loop -- in order, and no further than the limits
    for (const component of object.components) await place(placed, component, own, depth + 1);
  }

  // Stands outermost, so shifts are scaled along with the shapes: in a file in centimetres a shift
  // of 10 becomes 100.
  const toMillimetres: RigidTransform = { m: [scale, 0, 0, 0, scale, 0, 0, 0, scale], t: [0, 0, 0] };
  const items: PlacedObject[][] = [];
  for (const item of model.items) {
    const placed: PlacedObject[] = [];
    // oxlint-disable-next-line no-await-in-loop -- as above
    await place(placed, item, { part: model, transform: toMillimetres }, 0);
    items.push(placed);
  }
  return items;
}

export function meshOfPlaced(placed: readonly PlacedObject[]): ParsedMesh {
  const mesh = new MeshAccumulator(placed.reduce((sum, { object }) => sum + object.triangles.length / 3, 0));
  const corners = new Float64Array(9);
  for (const { object, transform } of placed) {
    const { id, vertices, triangles } = object;
    const { m } = transform;
    // A negative determinant means that the transform mirrors. That reverses the turn of the
    // corners, so the last two are swapped below to keep the outside out.
    const isMirrored = vecDot([m[0], m[1], m[2]], vecCross([m[3], m[4], m[5]], [m[6], m[7], m[8]])) < 0;
    for (let at = 0; at < triangles.length; at++) {
      const vertex = triangles[at] ?? NaN;
      // Checked before the vertex is read, since the fallback to 0 would quietly put a bad corner
      // at the origin. With 8 vertices there are 24 numbers: index 7 starts at 21 and passes, 8
      // starts at 24 and fails.
      if (!Number.isInteger(vertex) || vertex < 0 || 3 * vertex >= vertices.length) {
        throw new Error(`Object ${id} has a triangle with an invalid vertex index`);
      }
      const point = [vertices[3 * vertex] ?? 0, vertices[3 * vertex + 1] ?? 0, vertices[3 * vertex + 2] ?? 0] as const;
      corners.set(transformPointBy(transform, point), 3 * (at % 3));
      // The nine numbers are overwritten by the next triangle, so each is handed over as soon as
      // its third corner is in.
      if (at % 3 === 2) mesh.add(corners, 0, isMirrored ? 2 : 1, isMirrored ? 1 : 2);
    }
  }
  return mesh.finish();
}

/** Of colours that are equally common, the one that got there first. */
export function commonestColour(placed: readonly PlacedObject[]): { color: string | null; isMixed: boolean } {
  const counts = new Map<string, number>();
  let color: string | null = null;
  let highest = 0;
  for (const { object, part } of placed) {
    for (const { group, index, count } of object.runs) {
      const colour = group === undefined ? null : part.properties.get(group)?.[index];
      // Triangles without a usable colour count for nothing: an object that is partly red and
      // otherwise uncoloured is red and not mixed.
      if (!colour) continue;
      const sum = (counts.get(colour) ?? 0) + count;
      counts.set(colour, sum);
      if (sum > highest) [color, highest] = [colour, sum];
    }
  }
  return { color, isMixed: counts.size > 1 };
}
