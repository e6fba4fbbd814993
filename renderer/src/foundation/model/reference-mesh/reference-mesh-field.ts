/*
 * Describes how reference meshes stand in a project file and checks them when one is read. The
 * list check runs every entry through the entry check and then looks for repeated ids. A problem
 * ends the validation through the context's fail, which doesn't return, so the code after each
 * test can rely on the narrowed type. The packed arrays are not opened here; that happens when the
 * meshes are loaded.
 */
import type { ProjectFileField } from "../document/project-file-fields.ts";
import type { FieldValidationContext } from "../document/validation-context.ts";
import { isProvenance, validateProvenance } from "../provenance/provenance.ts";

import type { MeshArrays, ReferenceMesh } from "./reference-mesh.ts";

/** A reference mesh as project files hold it, with its arrays packed into a text. */
export interface StoredReferenceMesh extends Omit<ReferenceMesh, keyof MeshArrays | "derivedFrom"> {
  readonly data: string;
}

/** The same about to be saved, with the text still in pieces. */
export interface PackedReferenceMesh extends Omit<StoredReferenceMesh, "data"> {
  readonly data: readonly string[];
}

export const REFERENCE_MESHES_FIELD: ProjectFileField<readonly StoredReferenceMesh[]> = {
  key: "referenceMeshes",
  module: "commands",
  order: 100,
  validate(value, context: FieldValidationContext) {
    if (!Array.isArray(value)) context.fail("referenceMeshes", "expected an array");
    const meshes = value.map((mesh, index) => validateReferenceMesh(mesh, index, context));
    const known = new Set<string>();
    // Ids have to be unique because the id of the displayed body is made from them, and provenance
    // is looked up by them. By now each is known to be a non-empty string.
    for (const { id } of meshes) {
      if (known.has(id)) context.fail("referenceMeshes", `duplicate reference mesh id "${id}"`);
      known.add(id);
    }
    return meshes;
  },
  include: (meshes) => meshes.length > 0,
};

export function validateReferenceMesh(
  value: unknown,
  index: number,
  context: FieldValidationContext,
): StoredReferenceMesh {
  const { isRecord, isString, isNumber, isVec3 } = context;
  const path = `referenceMeshes[${index}]`;
  if (!isRecord(value)) context.fail(path, "expected an object");
  const { id, name, fileName, data, min, max, transform, hidden, color, provenance } = value;
  if (!isString(id) || id === "") context.fail(`${path}.id`, "expected a non-empty string");
  if (!isString(name)) context.fail(`${path}.name`, "expected a string");
  if (!isString(fileName)) context.fail(`${path}.fileName`, "expected a string");
  if (!isString(data) || data === "") context.fail(`${path}.data`, "expected a non-empty string");
  if (!isVec3(min)) context.fail(`${path}.min`, "expected a Vec3");
  if (!isVec3(max)) context.fail(`${path}.max`, "expected a Vec3");
  if (!isRecord(transform)) context.fail(`${path}.transform`, "expected an object");
  const { dx, dy, dz } = transform;
  if (!isNumber(dx)) context.fail(`${path}.transform.dx`, "expected a number");
  if (!isNumber(dy)) context.fail(`${path}.transform.dy`, "expected a number");
  if (!isNumber(dz)) context.fail(`${path}.transform.dz`, "expected a number");
  if (!context.isBoolean(hidden)) context.fail(`${path}.hidden`, "expected a boolean");
  // Six hex digits in either case: "#aaBB00" passes, "#abc" doesn't.
  if (color !== undefined && !(isString(color) && /^#[0-9a-f]{6}$/iu.test(color))) {
    context.fail(`${path}.color`, 'expected a "#RRGGBB" string');
  }
  if (provenance !== undefined && !isProvenance(provenance)) {
    // The message is set whenever isProvenance refuses a value, as that runs the same check; the
    // fallback satisfies the type.
    context.fail(`${path}.provenance`, validateProvenance(provenance) ?? "");
  }
  // Builds a new record of the known fields, so unknown keys of the entry and its transform are
  // dropped. Absent optional fields stay absent instead of becoming undefined.
  return {
    id,
    name,
    fileName,
    data,
    min,
    max,
    transform: { dx, dy, dz },
    hidden,
    ...(color === undefined ? {} : { color }),
    ...(provenance === undefined ? {} : { provenance }),
  };
}
