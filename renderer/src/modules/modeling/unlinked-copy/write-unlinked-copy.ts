/*
 * Freezes moved copies of bodies into an import step. A temporary transform step is put after the
 * given features, the kernel exports the bodies that it makes, and the bytes are kept as base64 in
 * the new step, which therefore needs none of those features.
 */
import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import type { TurnAndShift } from "#foundation/geometry/placement.ts";
import { copyBodyId, featureBodyId, type FeatureRecord } from "#foundation/model/document/project-document.ts";
import { createImportStepFeature } from "#foundation/model/feature-kinds/document/create-import-step.ts";
import type { ImportStepFeature } from "#foundation/model/feature-kinds/document/imports.ts";
import type { TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

/** Begins the names of the steps. */
export const UNLINKED_COPY = "Unlinked copy";

export type BodyMotion = Pick<TransformFeature, "bodyId" | "bodyIds"> & TurnAndShift;

/** A step that holds the moved bodies as they are now, so that no change of their history reaches it. */
export async function writeUnlinkedCopy(
  kernel: Pick<KernelClient, "exportStep">,
  features: readonly FeatureRecord[],
  motion: BodyMotion,
  { id, name, sourceName }: { readonly id: string; readonly name: string; readonly sourceName: string },
): Promise<ImportStepFeature> {
  // Exists only for the export and is not returned. The suffix keeps its id apart from that of the
  // final step.
  const copying: TransformFeature = {
    id: `${id}-source`,
    name,
    suppressed: false,
    kind: "transform",
    ...motion,
    copy: true,
  };
  // The main body goes by the step's own body id and the further ones by their index from 0.
  // Without `bodyIds`, one body is exported.
  const further = motion.bodyIds?.map((_, index) => copyBodyId(copying.id, index)) ?? [];
  const bytes = await kernel.exportStep([...features, copying], [featureBodyId(copying.id), ...further]);
  // Stops here, or a step without any geometry would be stored.
  if (bytes.length === 0) throw new Error("The copy could not be written");
  const fileName = `${sourceName} (copy).step`;
  const data = bytesToBase64(bytes);
  return createImportStepFeature({ id, name, data, fileName, wholeParts: true, repair: false });
}
