/*
 * Combines closed bodies into one mesh and adds it to the document as a reference mesh. Kernel
 * bodies named in the request are tessellated first, then a job computes the union of one list
 * minus the other. The document changes only after the job has succeeded, and hiding the inputs
 * comes last. Failing input therefore leaves it as it was.
 */
import {
  idListSchema,
  listSchema,
  nonEmptyStringSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { MeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { exportMeshes } from "#interface/agent-api/exports/export-meshes.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";

import type { BooleanInput } from "../jobs/combine-meshes.ts";
import { unusableInput } from "../jobs/unusable-input.ts";

import { trianglesNamed } from "./find-triangles.ts";
import { reliefMethod, type Params, type ReliefContext } from "./relief-method.ts";
import { colorSchema } from "./schemas.ts";

interface BooleanParams {
  readonly add: readonly string[];
  readonly subtract?: readonly string[];
  readonly name?: string;
  readonly resolution?: MeshResolution;
  readonly hideInputs?: boolean;
  readonly color?: string;
}

/**
 * Turns a failed lookup or conversion into the same kind of error as other unusable input, keeping
 * its text. The id becomes the label, by which the job can name the body.
 */
function inputNamed(id: string, bodies: readonly ResultBody[]): BooleanInput {
  try {
    return { label: id, ...trianglesNamed(id, bodies) };
  } catch (error) {
    throw unusableInput(errorText(error));
  }
}

const rounded = (value: number): number => roundTo(value, 4);

async function handleMeshBoolean(context: ReliefContext, params: Params<BooleanParams>): Promise<object> {
  const { add, subtract = [], name = "Combined body", resolution = "fine", hideInputs = true, color } = params;
  const ids = [...add, ...subtract];
  // Ids that are not among the evaluated bodies drop out here and are left to `trianglesNamed`.
  // With none left, the export is skipped.
  const named = (await context.readEvaluation({})).bodies.filter(({ id }) => ids.includes(id));
  const bodies = named.length > 0 ? await exportMeshes(context, { resolution }, named) : [];
  const inputs = (of: readonly string[]): readonly BooleanInput[] => of.map((id) => inputNamed(id, bodies));
  const { mesh, volume } = await context.runJob({ type: "boolean", add: inputs(add), subtract: inputs(subtract) });
  // The user may have changed the situation during the awaits above, so this is checked again
  // right before the first change. Nothing below awaits, so the changes run without a gap.
  context.ensureWritable();

  // Time and four random characters, both in base 36; `slice(2, 6)` skips the leading "0.".
  const id = `boolean-${Date.now().toString(36)}${Math.random().toString(36).slice(2, 6)}`;
  const shown = { transform: { dx: 0, dy: 0, dz: 0 }, hidden: false, ...(color !== undefined && { color }) };
  // `shown` is spread last, so its placement, visibility and colour win over fields of the same
  // name in the mesh.
  context.state().importReferenceMesh({ id, name, fileName: "", ...mesh, ...shown });
  // Kernel bodies have no reference mesh and fall out through the empty array. The set keeps a
  // mesh that is named twice from being hidden and reported twice.
  const hidden = hideInputs ? [...new Set(ids.flatMap((input) => referenceMeshById(input)?.id ?? []))] : [];
  for (const used of hidden) context.state().setReferenceMeshHidden(used, true);
  return {
    meshId: id,
    bodyId: meshBodyId(id),
    name,
    triangles: mesh.indices.length / 3,
    volumeMm3: rounded(volume),
    min: mesh.min.map(rounded),
    max: mesh.max.map(rounded),
    hidden: hidden.map(meshBodyId),
  };
}

export const BOOLEAN_METHOD = reliefMethod({
  kind: "command",
  summary:
    "Makes one watertight mesh body from closed bodies: the union of `add` minus the union of `subtract` (e.g. frame + carving − rebate). Kernel bodies are tessellated at `resolution`. The result is a new reference mesh, which the mesh exports write by its `mesh:` id. Reference meshes that were used are hidden unless `hideInputs` is false.",
  params: objectSchema(
    {
      add: { ...idListSchema, description: "`mesh:` ids (reliefs, reference meshes) and `body:` ids to unite." },
      subtract: { ...listSchema(nonEmptyStringSchema), description: "Bodies whose union is cut away." },
      name: { ...nonEmptyStringSchema, default: "Combined body" },
      resolution: {
        enum: ["current", "coarse", "standard", "fine"],
        default: "fine",
        description: "Tessellation of kernel bodies.",
      },
      hideInputs: { type: "boolean", default: true },
      color: colorSchema,
    },
    ["add"],
  ),
  result: "{meshId, bodyId, name, triangles, volumeMm3, min, max, hidden: [ids]}",
  run: handleMeshBoolean,
});
