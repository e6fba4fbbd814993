/*
 * Builds reference meshes from a parsed file and deals with their size: a unit is guessed from the
 * extent of the whole file, and a mesh can be rescaled once the unit is known. Rescaling makes a
 * new mesh and leaves the given one unchanged.
 */
import { vecScale } from "#foundation/basics/math/vec3.ts";
import type { ImportedMeshFile } from "#foundation/formats/mesh-files/imported-mesh-file.ts";
import { boxAround, boxSize } from "#foundation/geometry/box3.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { FiledMesh } from "#store/imports/items-filing.ts";

let meshCount = 0;

/**
 * The counter keeps apart meshes made within one millisecond, and the random tail makes a clash
 * with ids from another session unlikely.
 */
export const newReferenceMeshId = (): string =>
  `refmesh-${Date.now().toString(36)}-${(++meshCount).toString(36)}${Math.random().toString(36).slice(2, 6)}`;

export const createReferenceMeshes = (
  { objects, provenance }: ImportedMeshFile,
  fileName: string,
): readonly FiledMesh[] =>
  objects.map(({ name, color, folder, mesh: { positions, normals, indices, min, max } }) => ({
    folder,
    mesh: {
      id: newReferenceMeshId(),
      name,
      fileName,
      positions,
      normals,
      indices,
      min,
      max,
      transform: { dx: 0, dy: 0, dz: 0 },
      hidden: false,
      ...(color !== null && { color }),
      ...(provenance && { provenance }),
    },
  }));

/** The unit that the size of a file suggests; none when millimetres are likely. */
export function guessMeshUnit({ objects, declaredUnit }: ImportedMeshFile): "m" | "in" | null {
  if (declaredUnit !== null) return null;
  const extent = Math.max(...boxSize(boxAround(objects.flatMap(({ mesh }) => [mesh.min, mesh.max]))));
  // Written as a negation so that NaN is turned away too. A largest side of 0.3 suggests metres, 5
  // suggests inches, and 20 or more raises no question.
  if (!(extent > 0 && extent < 20)) return null;
  return extent < 1 ? "m" : "in";
}

/**
 * Normals and indices are shared with the old mesh, as a uniform positive factor changes neither
 * directions nor connections. The box is scaled along with the positions to keep matching them,
 * while the transform stays as it was.
 */
export function scaledMesh(mesh: ReferenceMesh, factor: number): ReferenceMesh {
  if (factor === 1) return mesh;
  const positions = new Float32Array(mesh.positions.length);
  for (let at = 0; at < positions.length; at++) positions[at] = (mesh.positions[at] ?? 0) * factor;
  return { ...mesh, positions, min: vecScale(mesh.min, factor), max: vecScale(mesh.max, factor) };
}
