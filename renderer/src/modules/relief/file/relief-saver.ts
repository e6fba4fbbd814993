import { documentStore } from "#store/document/document-store.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

import { isReliefMesh, liveReliefs, putRelief, referenceMesh, reliefStore } from "../relief-store.ts";
import { runReliefJob } from "../worker/client.ts";

import { RELIEFS_FIELD, type ReliefFileRecord } from "./relief-field.ts";
import { heightTexts, serializeRelief } from "./relief-records.ts";

let pendingLoad: Promise<void> = Promise.resolve();
/** A relief that appears because its project was opened is no change of that project. */
let isRestoring = false;

/** Settles when the reliefs of the open project have been rebuilt. It never fails. */
export const whenReliefsLoaded = (): Promise<void> => pendingLoad;

async function rebuildRelief(record: ReliefFileRecord, generation: number): Promise<void> {
  const isWanted = (): boolean => reliefStore.getState().generation === generation && !referenceMesh(record.id);
  if (!isWanted()) return;
  const solid = await runReliefJob({ type: "rebuild", record }).catch(() => null);
  if (!solid || !isWanted()) return;
  heightTexts.set(solid.relief.heights, record.heights);
  isRestoring = true;
  try {
    putRelief(solid, record);
  } finally {
    isRestoring = false;
  }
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
    const generation = reliefStore.getState().generation + 1;
    reliefStore.setState({ reliefs: new Map(), unbuiltRecords: records, generation });
    pendingLoad = records.reduce(
      (before, record) => before.then(() => rebuildRelief(record, generation)),
      Promise.resolve(),
    );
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
