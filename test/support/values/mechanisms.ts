/** Assemblies with bodies: a body belongs to the part that its id starts with, such as "a" or "base:post". */
import { EMPTY_ASSEMBLY_DOCUMENT, type Assembly } from "#foundation/model/assembly/assembly-document.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { bodyTransformContext } from "#foundation/model/body-transforms/transform-context.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import type { ItemsMeta } from "#foundation/model/items/items-meta.ts";
import type { MotionStudy, MotionTrack } from "#foundation/model/motion/motion-study.ts";

/**
 * The four folders exist whether or not a body lies in them, and no others do, so body ids should
 * start with one of these names. "base:post" is cut at the colon and gets the parent "base"; "a"
 * has no colon and is its own parent.
 */
export const foldersOfParts = (bodies: readonly { readonly id: string }[]): ItemsMeta => ({
  names: {},
  folders: ["base", "a", "b", "c"].map((id) => ({ id, name: id, collapsed: false })),
  parent: Object.fromEntries(bodies.map(({ id }) => [bodyItemKey(id), id.split(":")[0] ?? id])),
});

export const studyOf = (tracks: readonly MotionTrack[], fields: Partial<MotionStudy> = {}): MotionStudy => ({
  id: "s",
  name: "Swing",
  duration: 4,
  tracks,
  ...fields,
});

/**
 * Unlike boxModel, this derives no components from the bodies: the assembly goes in as given, and
 * only the parent map says which folder holds a body.
 */
export function mechanismOf(
  bodies: readonly ResultBody[],
  assembly: Assembly,
  motionStudies: readonly MotionStudy[] = [],
): BodyTransformContext {
  // The empty document supplies the members that the caller doesn't set.
  const assemblyDocument = { ...EMPTY_ASSEMBLY_DOCUMENT, assembly, motionStudies };
  const document = { assemblyDocument, features: [], parameters: [], evaluation: { sketches: [], datums: [] } };
  return bodyTransformContext(document, bodies, foldersOfParts(bodies));
}
