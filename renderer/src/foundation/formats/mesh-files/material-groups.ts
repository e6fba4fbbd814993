/*
 * Sorts the triangles of a body by material, so that a writer can put out one part for each look.
 * `materialKey` decides which materials count as the same, and `materialGroups` walks the
 * triangles once, finding the group through the face of each. Faces without a material of their
 * own take the body's.
 */
import type { BodyWithMaterials, ExportMaterial } from "./export-material.ts";

/** Materials with the same key are one in a file. */
export function materialKey(material: ExportMaterial): string {
  // The defaults make a material that leaves out `transmission` equal to one that says 0. The name
  // counts too, so like colours under different names stay apart.
  const { name, color, opacity, metallic, roughness, transmission = 0, ior = 1.5, clearcoat = 0, emissive } = material;
  const values = [opacity, metallic, roughness, transmission, ior, clearcoat];
  return JSON.stringify([name, color.toUpperCase(), ...values, emissive ?? ""]);
}

export interface MaterialGroup {
  readonly material: ExportMaterial;
  readonly triangles: readonly number[];
}

/** A body's triangles by what they look like, in order of first use. */
export function materialGroups({ mesh, faces, material, faceMaterials }: BodyWithMaterials): readonly MaterialGroup[] {
  const byKey = new Map<string, { material: ExportMaterial; triangles: number[] }>();
  const byFace = new Map<number, number[]>();
  const trianglesLike = (face: number): number[] => {
    const look = faceMaterials?.get(faces[face]?.key ?? "") ?? material;
    const key = materialKey(look);
    const group = byKey.get(key) ?? { material: look, triangles: [] };
    byKey.set(key, group);
    // Both maps hold the same array, so later triangles of this face skip the key and still land
    // in the group.
    byFace.set(face, group.triangles);
    return group.triangles;
  };
  for (let triangle = 0; triangle < mesh.indices.length / 3; triangle++) {
    const face = mesh.triangleFaces[triangle] ?? -1;
    (byFace.get(face) ?? trianglesLike(face)).push(triangle);
  }
  return [...byKey.values()];
}
