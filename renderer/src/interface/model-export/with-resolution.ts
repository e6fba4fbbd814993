/*
 * Swaps the meshes of bodies for ones that the kernel tessellates at a preset's tolerances. Where
 * the current meshes will do, or there are no bodies, it answers the given list without needing a
 * kernel.
 */
import { tessellationPresets, type MeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

/** The bodies with meshes as fine as asked for; `features` are the steps that make them. */
export async function withResolution(
  bodies: readonly ResultBody[],
  resolution: MeshResolution,
  features: readonly FeatureRecord[],
  kernel: Pick<KernelClient, "exportMesh"> | null,
  signal?: AbortSignal,
): Promise<readonly ResultBody[]> {
  if (resolution === "current" || bodies.length === 0) return bodies;
  if (!kernel) throw new Error("The CAD kernel is not available.");
  const { tolerance, angularTolerance } = tessellationPresets[resolution];
  const bodyIds = bodies.map(({ id }) => id);
  const exported = await kernel.exportMesh(features, { bodyIds, tolerance, angularTolerance }, signal);
  const meshes = new Map(exported.map(({ id, mesh }) => [id, mesh]));
  // Matched by id, so the order of the kernel's answer doesn't matter. A body missing from it
  // keeps its present mesh, and the bodies passed in stay unaltered.
  return bodies.map((body) => ({ ...body, mesh: meshes.get(body.id) ?? body.mesh }));
}
