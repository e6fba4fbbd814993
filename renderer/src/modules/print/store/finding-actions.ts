/*
 * Carries out what a user can do with a finding: focus it, ignore or restore it, or hide its whole
 * kind. Focus and ignored ids live in the print store, hidden kinds in the preferences.
 */
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import type { PrintFinding } from "../analysis/print-finding.ts";

import { printStore } from "./print-store.ts";

/** Selects what the finding is about and brings it into view. */
export function focusFinding({ id, bodyId, otherBodyId, faceKeys }: PrintFinding): void {
  // Set before the body is looked up, so the finding gets the focus even when its body no longer
  // exists.
  printStore.setState({ focusedFindingId: id });
  const document = documentStore.getState();
  if (!findBody(document.evaluation, bodyId)) return;
  // The other body may be absent or gone, and then the first is selected alone. Faces take
  // precedence over both and are all looked up on `bodyId`.
  const bodyIds = otherBodyId && findBody(document.evaluation, otherBodyId) ? [bodyId, otherBodyId] : [bodyId];
  document.setSelection(
    faceKeys.length > 0
      ? faceKeys.map((faceKey) => ({ kind: "face", bodyId, faceKey }))
      : bodyIds.map((each) => ({ kind: "body", bodyId: each })),
  );
  // Has to follow `setSelection`, because the camera fits whatever is selected.
  sendCameraCommand({ kind: "fitSelection" });
}

/**
 * An id already ignored keeps the same array, so `ignoredSaver`, which compares by identity, sees
 * no change.
 */
export const ignoreFinding = (id: string): void =>
  printStore.setState(({ ignored, focusedFindingId }) => ({
    ignored: ignored.includes(id) ? ignored : [...ignored, id],
    focusedFindingId: focusedFindingId === id ? null : focusedFindingId,
  }));

export const restoreFinding = (id: string): void =>
  printStore.setState(({ ignored }) => ({ ignored: ignored.filter((other) => other !== id) }));

export const restoreAllFindings = (): void => printStore.setState({ ignored: [] });

/** For all documents. */
export function setFindingKindHidden(kind: string, isHidden: boolean): void {
  const preferences = preferencesStore.getState();
  // Taking the kind out first keeps it from being listed twice.
  const others = preferences.hiddenPrintFindings.filter((other) => other !== kind);
  preferences.setPreference("hiddenPrintFindings", isHidden ? [...others, kind] : others);
}
