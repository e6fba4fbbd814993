/*
 * Prepares what an export writes. First the bodies are chosen from a rebuilt history, which must
 * be free of errors; then, for STEP, bodies that are copies of one another are tied to a common
 * part with a placement each. Nothing is written here.
 */
import { nameById } from "#foundation/basics/values/by-id-or-name.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { sharedInstanceGroups } from "#kernel/meshes/shared-instance-groups.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { StepExportOptions } from "#kernel/protocol/export-options.ts";
import { rewordErrors } from "#kernel/references/missing-reference-words.ts";

/** One placing of a part that the file holds once. */
export interface PartOccurrence {
  /** The body whose part it is. */
  readonly definition: string;
  readonly shape: TopoDS_Shape;
  readonly name: string;
  /** Column-major, 16 numbers. */
  readonly placement: readonly number[];
}

/**
 * Keeps the body's own shape and name even if it has an occurrence, whose name is that of the
 * shared part.
 */
export interface StepExportBody {
  readonly id: string;
  readonly shape: TopoDS_Shape;
  readonly color: string;
  readonly name: string;
  readonly occurrence?: PartOccurrence;
}

interface RebuiltBodies {
  readonly errors: ReadonlyMap<string, string>;
  readonly creationOrder: ReadonlySet<string>;
  readonly state: Pick<EvaluationState, "bodies">;
}

/** The bodies to write, in the order of their creation. No file is made of a history with a failing step. */
export function bodiesToExport(
  features: readonly FeatureRecord[],
  { errors, creationOrder, state }: RebuiltBodies,
  bodyIds?: readonly string[],
): readonly BodyRecord[] {
  // Only the first error is reported, in words reworked for the user.
  const [failure] = Object.entries(rewordErrors(Object.fromEntries(errors), features));
  if (failure) {
    const [featureId, message] = failure;
    const name = nameById(features, featureId);
    throw new Error(`Cannot export: "${name}" fails: ${message}`);
  }
  // Ids without a body in the state are left out.
  const bodies = [...creationOrder].flatMap((id) => state.bodies.get(id) ?? []);
  // Without `bodyIds` all bodies are taken. An empty list chooses none and so ends in the error
  // below, while unknown ids are passed over.
  const chosen = bodyIds ? bodies.filter(({ id }) => bodyIds.includes(id)) : bodies;
  if (chosen.length === 0) throw new Error("Nothing to export");
  return chosen;
}

/**
 * The limit comes in milliseconds and is shown in seconds: 30,000 gives "30 s".
 */
export const tooFineToMesh = (name: string, limitMs: number): string =>
  `Cannot mesh "${name}" that finely within ${limitMs / 1000} s; choose a coarser resolution`;

/** Copies of one body become one part, unless the options say otherwise. */
export function stepExportBodies(
  bodies: readonly BodyRecord[],
  allBodies: ReadonlyMap<string, BodyRecord>,
  { names = {}, sharedInstances = true }: StepExportOptions,
): readonly StepExportBody[] {
  const occurrences = new Map<string, PartOccurrence>();
  for (const { sourceBodyId, shape, occurrences: placements } of sharedInstances ? sharedInstanceGroups(bodies) : []) {
    // Looks in all bodies, because the source of a copy need not be among those being exported. A
    // blank name falls through to the body's name, and then to its id.
    const name = names[sourceBodyId]?.trim() || allBodies.get(sourceBodyId)?.name || sourceBodyId;
    for (const [id, placement] of placements) {
      occurrences.set(id, { definition: sourceBodyId, shape, name, placement });
    }
  }
  return bodies.map(({ id, shape, color, name }) => {
    const occurrence = occurrences.get(id);
    // A body outside any group has no `occurrence` key at all, rather than one that is undefined.
    return { id, shape, color, name, ...(occurrence && { occurrence }) };
  });
}
