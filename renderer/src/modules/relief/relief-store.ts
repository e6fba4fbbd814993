import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { documentStore } from "#store/document/document-store.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";
import { createStore } from "#store/observable.ts";

import type { ReliefFileRecord } from "./file/relief-field.ts";
import { RELIEF_COLOR, type Relief, type ReliefEvaluation } from "./relief.ts";
import type { ReliefSolid } from "./solid/evaluate-relief.ts";

interface StoredRelief {
  readonly relief: Relief;
  readonly evaluation: ReliefEvaluation;
}

/** A relief with the reference mesh of the same id, through which it is shown, named, moved and exported. */
export interface LiveRelief extends StoredRelief {
  readonly mesh: ReferenceMesh;
}

interface ReliefState {
  readonly reliefs: ReadonlyMap<string, StoredRelief>;
  /** Records of the file that wait for their rebuild, or for which it failed. They are saved as they were read. */
  readonly unbuiltRecords: readonly ReliefFileRecord[];
  /** Aborted once another project is loaded: work for this one is then of no use. */
  readonly project: AbortSignal;
}

let project = new AbortController();

export const reliefStore = createStore<ReliefState>(() => ({
  reliefs: new Map(),
  unbuiltRecords: [],
  project: project.signal,
}));

/** For a project that is being loaded; its reliefs are still to be built from the records. */
export function replaceReliefs(records: readonly ReliefFileRecord[]): AbortSignal {
  project.abort();
  project = new AbortController();
  reliefStore.setState({ reliefs: new Map(), unbuiltRecords: records, project: project.signal });
  return project.signal;
}

export const isReliefMesh = ({ derivedFrom }: ReferenceMesh): boolean => derivedFrom === "relief";

/** A relief counts only while its mesh is there, which the user may delete like any other. */
export const liveReliefs = (): readonly LiveRelief[] =>
  [...reliefStore.getState().reliefs].flatMap(([id, stored]) => {
    const mesh = referenceMeshById(id);
    return mesh ? [{ ...stored, mesh }] : [];
  });

export function nextReliefId(): string {
  const { reliefs, unbuiltRecords } = reliefStore.getState();
  for (let number = 1; ; number++) {
    const id = `relief-${number}`;
    if (!reliefs.has(id) && !referenceMeshById(id) && !unbuiltRecords.some((record) => record.id === id)) return id;
  }
}

type Presentation = Pick<ReliefFileRecord, "id" | "name" | "hidden" | "transform" | "provenance">;

/**
 * Stores the relief and shows its solid. A new one is selected, but not one of a project that is being opened: users would
 * export only that. One that was there keeps its place in the list.
 */
export function putRelief(
  { relief, evaluation, mesh: shape }: ReliefSolid,
  shown: Presentation,
  { isNew = true } = {},
): LiveRelief {
  const { id, name, hidden = false, transform = { dx: 0, dy: 0, dz: 0 }, provenance } = shown;
  const color = relief.color ?? RELIEF_COLOR;
  const former = referenceMeshById(id);
  const given = { id, name, hidden, transform, ...(provenance && { provenance }) };
  const mesh = { ...given, fileName: "", color, derivedFrom: "relief", ...former, ...shape };
  reliefStore.setState(({ reliefs, unbuiltRecords }) => ({
    reliefs: new Map(reliefs).set(id, { relief, evaluation }),
    unbuiltRecords: unbuiltRecords.filter((record) => record.id !== id),
  }));
  const { referenceMeshes } = documentStore.getState();
  if (former) documentStore.setState({ referenceMeshes: referenceMeshes.with(referenceMeshes.indexOf(former), mesh) });
  else if (isNew) documentStore.getState().importReferenceMesh(mesh);
  else documentStore.setState({ referenceMeshes: [...referenceMeshes, mesh] });
  return { relief, evaluation, mesh };
}

export function deleteRelief(id: string): void {
  reliefStore.setState(({ reliefs }) => ({ reliefs: new Map([...reliefs].filter(([other]) => other !== id)) }));
  documentStore.getState().removeReferenceMesh(id);
}
