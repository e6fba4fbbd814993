/*
 * Turns the base64 mesh stored in a step into a body of the model. The decoded mesh goes to
 * meshToSolid along with the step's settings, wrapped in failingAs under one label. The shape is
 * noted as derived from a mesh and added as the step's body; cylinders left faceted only bring a
 * warning.
 */
import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";
import { decodeMeshSolidPayload } from "#foundation/formats/mesh-solid/payload.ts";
import type { MeshSolidFeature } from "#foundation/model/feature-kinds/document/imports.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator, KernelContext } from "#kernel/model/kernel-context.ts";

import { addImportedBody } from "../add-imported-body.ts";

import { meshToSolid, type MeshSolid } from "./mesh-to-solid.ts";

/** Makes a body of the closed mesh that the step holds. */
export const evaluateMeshSolid: FeatureEvaluator<MeshSolidFeature> = (feature, state, context) => {
  const { shape, kept } = solidOf(feature, context);
  if (kept > 0) {
    const which = kept === 1 ? "1 cylinder stays" : `${kept} cylinders stay`;
    state.warn(`${which} faceted: the exact replacement did not give a valid solid of the expected volume`);
  }
  context.meshDerivedShapes.add(shape);
  addImportedBody(context, state, feature.id, { shape, name: feature.fileName || `Solid ${state.createdCount + 1}` });
};

const solidOf = ({ data, merge, cylinders, nested }: MeshSolidFeature, context: KernelContext): MeshSolid =>
  failingAs(context, "Mesh to solid", () => {
    const mesh = decodeMeshSolidPayload(base64ToBytes(data));
    // An absent setting counts as false, so cylinders stay faceted unless the step asks for exact
    // ones.
    const [isExact, isNested] = [cylinders === true, nested === true];
    return meshToSolid(context, mesh, { tolerant: merge === "tolerant", cylinders: isExact, nested: isNested });
  });
