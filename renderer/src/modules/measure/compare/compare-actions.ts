/*
 * Drives the comparison panel: picks a body and a reference mesh, runs the comparison through the
 * "panel" client and writes progress, result or error into the compare store. Opening the panel,
 * choosing a pair and setting a tolerance end in runIfChosen, which starts runCompare once both
 * ids are set. Runs may overlap, because dropRun raises a shared counter and cancels the client's
 * job, and a run stores its outcome only while its number is still the current one. startComparing
 * has to come first, since tessellating needs the kernel it keeps.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { isMeshBodyId, placedMesh } from "#foundation/model/reference-mesh/display-body.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { onOtherProject } from "#store/document/on-other-project.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import type { ModuleStart } from "#store/modules/core-module.ts";

import { compareClient, compareInWorkers } from "./client.ts";
import { compareMeshStore, type CompareMeshState } from "./compare-store.ts";
import { bareMesh, compareTargetsFromSelection, NOT_TESSELLATED, tessellateToCompare } from "./compared-meshes.ts";

const { getState, setState } = compareMeshStore;
const IDLE = { status: "idle", fraction: 0, label: "", error: null } as const;
/**
 * Spread over the state, this also takes the result away, whereas IDLE alone leaves an earlier one
 * in place.
 */
const NO_RESULT = { ...IDLE, result: null, computedFor: null } as const;

let kernel: KernelClient | null = null;
/** Only the run with this number may write. */
let currentRun = 0;

export function startComparing(start: ModuleStart): void {
  kernel = start.kernel;
  if (start.workers) compareInWorkers();
  // closeCompare keeps the chosen ids for the next opening. In another project they would name
  // nothing, or something else, so they are cleared as well.
  onOtherProject(() => {
    closeCompare();
    setState({ bodyId: null, meshId: null });
  });
}

export const comparableBodies = ({ bodies }: DocumentState["evaluation"]) =>
  bodies.filter(({ id }) => !isMeshBodyId(id));

/** With what is selected, else with what was compared last, else with the first of each. */
export function openCompare(): void {
  const { selection, evaluation, referenceMeshes } = documentStore.getState();
  const choices = [compareTargetsFromSelection(selection), getState()];
  const bodies = comparableBodies(evaluation);
  // The order of the choices decides: the selection wins over the last pair, and an id whose body
  // is gone matches nothing and falls through. Only the last resort asks for a valid body.
  const body =
    choices.flatMap(({ bodyId }) => bodies.filter(({ id }) => id === bodyId))[0] ?? bodies.find(({ valid }) => valid);
  const mesh =
    choices.flatMap(({ meshId }) => referenceMeshes.filter(({ id }) => id === meshId))[0] ?? referenceMeshes[0];
  // Its tint would pass for a deviation.
  documentStore.getState().clearSelection();
  setState({ open: true });
  chooseCompared({ bodyId: body?.id ?? null, meshId: mesh?.id ?? null });
}

export function closeCompare(): void {
  dropRun();
  setState({ ...NO_RESULT, open: false });
}

export function chooseCompared(choice: Partial<Pick<CompareMeshState, "bodyId" | "meshId">>): void {
  // Needed even when no new run follows, as with a null id: the old outcome would otherwise land
  // under the new choice.
  dropRun();
  setState({ ...NO_RESULT, ...choice });
  runIfChosen();
}

export function setCompareTolerance(tolerance: number): void {
  // Put this way round, the test refuses NaN along with zero and negative numbers.
  if (!(tolerance > 0)) return;
  setState({ tolerance });
  runIfChosen();
}

/** The result of an earlier run stays. */
export function cancelCompare(): void {
  if (getState().status !== "running") return;
  dropRun();
  setState(IDLE);
}

export async function runCompare(): Promise<void> {
  dropRun();
  // Read after dropRun has raised the counter. Any later dropRun makes isDropped true for good,
  // since the counter never goes back.
  const own = currentRun;
  const isDropped = (): boolean => currentRun !== own;
  setState({ ...IDLE, status: "running", label: "Tessellating the body" });
  try {
    const outcome = await compareChosen(isDropped);
    if (outcome && !isDropped()) setState({ ...outcome, status: "ready", fraction: 1, label: "" });
  } catch (error) {
    if (!isDropped()) setState({ ...IDLE, status: "error", error: errorText(error) });
  }
}

function runIfChosen(): void {
  if (getState().bodyId !== null && getState().meshId !== null) void runCompare();
}

function dropRun(): void {
  currentRun += 1;
  compareClient("panel").cancel();
}

async function compareChosen(
  isDropped: () => boolean,
): Promise<Pick<CompareMeshState, "result" | "computedFor"> | null> {
  // Until then the steps are new and the bodies old.
  const { evaluation, features, rollbackBefore } = await settledDocument();
  if (isDropped()) return null;
  const { bodyId, meshId, tolerance } = getState();
  const shown = bodyId === null ? undefined : findBody(evaluation, bodyId);
  const reference = meshId === null ? undefined : referenceMeshById(meshId);
  if (!shown || !reference) throw new Error("Choose a body and a reference mesh.");
  if (!kernel) throw new Error("The CAD kernel is not available.");

  const body = await tessellateToCompare(kernel, activeFeatures(features, rollbackBefore), shown.id);
  if (isDropped()) return null;
  if (!body) throw new Error(NOT_TESSELLATED);
  // The same object goes into computedFor, because isCompareStale compares it by identity.
  const mesh = placedMesh(reference);
  // The body's heat map is laid on the mesh on display, while the deviations are measured on the
  // fresh tessellation.
  const options = { tolerance, bodyHeatmap: bareMesh(shown.mesh), meshHeatmap: true, heatEdge: "auto" } as const;
  const result = await compareClient("panel").compare(
    { body: bareMesh(body), mesh: bareMesh(mesh), options },
    (fraction, label) => setState({ fraction, label }),
  );
  return { result, computedFor: { bodyMesh: shown.mesh, mesh } };
}
