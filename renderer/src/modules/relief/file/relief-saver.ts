import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { documentStore } from "#store/document/document-store.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

import { isReliefMesh, liveReliefs, putRelief, reliefStore, replaceReliefs } from "../relief-store.ts";
import type { ReliefSolid } from "../solid/evaluate-relief.ts";
import { runReliefJob } from "../worker/client.ts";

import { RELIEFS_FIELD, type ReliefFileRecord } from "./relief-field.ts";
import { heightTexts, serializeRelief } from "./relief-records.ts";

let pendingLoad: Promise<void> = Promise.resolve();
/** A relief that appears because its project was opened is no change of that project. */
let isRestoring = false;

/** Settles when the reliefs of the open project have been rebuilt. It never fails. */
export async function whenReliefsLoaded(): Promise<void> {
  const awaited = pendingLoad;
  await awaited;
  // Another project may have been opened meanwhile.
  if (awaited !== pendingLoad) await whenReliefsLoaded();
}

/** Until all are there, or the user has had enough. */
async function rebuildReliefs(records: readonly ReliefFileRecord[], project: AbortSignal): Promise<void> {
  for (const record of records) {
    // oxlint-disable-next-line no-await-in-loop -- one after the other, in the order of the file
    if (!(await rebuildRelief(record, project))) return;
  }
}

/** Answers false once it is cancelled. */
async function rebuildRelief(record: ReliefFileRecord, project: AbortSignal): Promise<boolean> {
  if (referenceMeshById(record.id)) return true;
  let solid: ReliefSolid;
  try {
    solid = await runReliefJob({ type: "rebuild", record }, project);
  } catch (error) {
    return !(error instanceof ApiError && error.code === "cancelled");
  }
  if (project.aborted) return false;
  if (referenceMeshById(record.id)) return true;
  heightTexts.set(solid.relief.heights, record.heights);
  isRestoring = true;
  try {
    putRelief(solid, record, { isNew: false });
  } finally {
    isRestoring = false;
  }
  return true;
}

export const reliefProjectField = fieldSaver({
  id: "relief.reliefs",
  order: 160,
  field: RELIEFS_FIELD,
  save: () => [
    ...liveReliefs().map(({ relief, mesh }) => serializeRelief(relief, mesh)),
    ...reliefStore.getState().unbuiltRecords,
  ],
  load(records = []) {
    pendingLoad = rebuildReliefs(records, replaceReliefs(records));
  },
  whenLoaded: whenReliefsLoaded,
  // Whatever happens to a relief, also in the Items panel, replaces its mesh.
  subscribe: (onChange) =>
    documentStore.subscribe(({ referenceMeshes }, former) => {
      if (isRestoring || referenceMeshes === former.referenceMeshes) return;
      const [now, before] = [referenceMeshes.filter(isReliefMesh), former.referenceMeshes.filter(isReliefMesh)];
      if (now.length !== before.length || now.some((mesh, index) => mesh !== before[index])) onChange();
    }),
});
