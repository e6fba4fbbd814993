import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import type { Provenance } from "#foundation/model/provenance/provenance.ts";

import { fileExtension, type MeshImportFormat } from "../import-format.ts";

/** Every triangle has three vertices of its own, and each array a buffer of its own. */
export interface ParsedMesh {
  readonly positions: Float32Array<ArrayBuffer>;
  readonly normals: Float32Array<ArrayBuffer>;
  readonly indices: Uint32Array<ArrayBuffer>;
  readonly min: Vec3;
  readonly max: Vec3;
  readonly triangleCount: number;
  /** How many were dropped for having no area, or no place. */
  readonly degenerateCount: number;
}

export interface ImportedObject {
  readonly name: string;
  readonly color: string | null;
  /** The names of the Items folders that it stands in, the outermost first. */
  readonly folder: readonly string[];
  readonly mesh: ParsedMesh;
}

export interface ImportedMeshFile {
  readonly format: MeshImportFormat;
  readonly objects: readonly ImportedObject[];
  readonly declaredUnit: string | null;
  /** By what the positions were multiplied to be in millimetres. */
  readonly unitScale: number;
  readonly warnings: readonly string[];
  readonly provenance?: Provenance;
}

/** Hears how much of a file is read, from 0 to 1. */
export type ReadProgress = (fraction: number) => void;

export const baseNameOf = (fileName: string, format: MeshImportFormat): string =>
  fileExtension(fileName) === format ? fileName.slice(0, -format.length - 1) : fileName;

/** The result of a format that holds one mesh, without a name or a unit. */
export function singleMeshFile(
  format: MeshImportFormat,
  fileName: string,
  { mesh, color }: Pick<ImportedObject, "mesh" | "color">,
  warnings: readonly string[] = [],
): ImportedMeshFile {
  if (mesh.triangleCount === 0) throw new Error(`"${fileName}" has no usable triangles.`);
  const dropped = `${countText(mesh.degenerateCount, "degenerate triangle was", "degenerate triangles were")} dropped`;
  return {
    format,
    objects: [{ name: baseNameOf(fileName, format) || "Reference mesh", color, folder: [], mesh }],
    declaredUnit: null,
    unitScale: 1,
    warnings: mesh.degenerateCount > 0 ? [dropped, ...warnings] : warnings,
  };
}

/** Objects of the same name become "Wheel", "Wheel (2)" and so on. */
export function withDistinctNames(objects: readonly ImportedObject[]): readonly ImportedObject[] {
  const uses = new Map<string, number>();
  return objects.map((object) => {
    const use = (uses.get(object.name) ?? 0) + 1;
    uses.set(object.name, use);
    return use === 1 ? object : { ...object, name: `${object.name} (${use})` };
  });
}
