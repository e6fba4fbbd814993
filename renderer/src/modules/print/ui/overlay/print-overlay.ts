/*
 * Composes what the print mode draws over the model: coloured surfaces, marks, the ghost of a
 * previewed orientation and the build volume. Each part is made by a function wrapped in
 * rememberLast, so that an unchanged part needn't be built again for each picture, and answer puts
 * them together. The batches come from the print store, the preferences and the scene; subscribe
 * reports changes of the first two.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { endingAll } from "#store/observable.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import type { OverlayBatches, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import type { FlatBatch, MeshRangeBatch } from "#view/render/frame.ts";

import { visibleFindings } from "../../analysis/print-finding.ts";
import type { PrintReport } from "../../analysis/print-report.ts";
import { buildVolumeSize, type PrintSettings } from "../../settings/print-settings.ts";
import { printStore } from "../../store/print-store.ts";

import { buildVolumeBatches, marksBatch, overhangBatch, previewBatch, thinWallBatch } from "./print-batches.ts";

/**
 * One shared object, so a mode that is off gives the same answer each time.
 */
const NOTHING: OverlayBatches = { surface: [], last: [] };
/**
 * Drops parts that are switched off, which are null, as well as those that found nothing to draw.
 */
const hasVertices = <Batch extends FlatBatch | MeshRangeBatch>(batch: Batch | null): batch is Batch =>
  batch !== null && batch.positions.length > 0;

/** What was rebuilt, moved or posed since the report is drawn with another mesh, and gets no colours. */
const reportedBodies = rememberLast(
  (
    evaluation: EvaluationResult | null,
    hidden: readonly string[],
    isolated: readonly string[] | null,
    ...bodies: readonly ResultBody[]
  ) =>
    bodies.filter(
      ({ id, mesh }) =>
        !hidden.includes(id) &&
        (isolated?.includes(id) ?? true) &&
        evaluation &&
        findBody(evaluation, id)?.mesh === mesh,
    ),
);

/**
 * Colours are laid on by triangle number, so the bodies passed in must still have the meshes that
 * the report was made from; reportedBodies sees to that. A body the report doesn't list gets no
 * colours.
 */
const surfaceOf = rememberLast((report: PrintReport | null, bodies: readonly ResultBody[], settings: PrintSettings) =>
  bodies
    .flatMap(({ id, mesh }) => {
      const found = report?.bodies.find(({ bodyId }) => bodyId === id);
      if (!found) return [];
      return [
        settings.showOverhangs ? overhangBatch(mesh, found.overhang, settings.overhangAngleDeg) : null,
        settings.showThinWalls ? thinWallBatch(mesh, found.thinWall) : null,
      ];
    })
    .filter(hasVertices),
);

/**
 * Ignored findings and hidden kinds are taken out before drawing, by the same function that the
 * panel's list uses, so view and list agree.
 */
const marksOf = rememberLast(
  (
    report: PrintReport | null,
    bodies: readonly ResultBody[],
    ignored: readonly string[],
    hiddenKinds: readonly string[],
  ) => report && marksBatch(visibleFindings(report.findings, ignored, hiddenKinds), bodies),
);

const ghostOf = rememberLast(previewBatch);

/**
 * The size may be missing even when the volume is to be shown; then nothing is drawn, as when it
 * is switched off.
 */
const volumeOf = rememberLast((settings: PrintSettings) => {
  const size = settings.showBuildVolume ? buildVolumeSize(settings) : null;
  return size ? buildVolumeBatches(size) : [];
});

/**
 * The last batches are separate arguments, not an array made anew for each call, so they can be
 * compared one by one.
 */
const answer = rememberLast(
  (surface: readonly FlatBatch[], ...last: readonly (FlatBatch | MeshRangeBatch | null)[]): OverlayBatches => ({
    surface,
    last: last.filter(hasVertices),
  }),
);

/** Shows the findings on the model, the orientation that is considered, and the printer's build volume. */
export const printOverlay: ViewportOverlay = {
  id: "print",
  order: 100,
  batches(scene) {
    const { enabled, settings, report, reportEvaluation, ignored, orient } = printStore.getState();
    if (!enabled) return NOTHING;
    // The bodies are spread for the same reason: each one counts, not the array around them.
    const bodies = reportedBodies(reportEvaluation, scene.hiddenBodyIds, scene.isolatedBodyIds, ...scene.bodies);
    // Only a finished ranking has candidates, and a null preview means that none is shown.
    const previewed =
      orient?.status === "done" && orient.preview !== null ? orient.candidates[orient.preview] : undefined;
    // Looked up in the whole scene, not among the reported bodies, because the ghost needs no
    // report.
    const oriented = previewed && scene.bodies.find(({ id }) => id === orient?.bodyId);
    return answer(
      surfaceOf(report, bodies, settings),
      marksOf(report, bodies, ignored, preferencesStore.getState().hiddenPrintFindings),
      oriented ? ghostOf(oriented.mesh, previewed.transform) : null,
      ...volumeOf(settings),
    );
  },
  subscribe(onChange) {
    // Progress, status and focus are left out: batches reads none of them, and progress would ask
    // for new pictures throughout an analysis.
    const drawn = ["enabled", "settings", "report", "ignored", "orient"] as const;
    return endingAll([
      printStore.subscribe((state, former) => {
        if (drawn.some((field) => state[field] !== former[field])) onChange();
      }),
      preferencesStore.subscribe((state, former) => {
        if (state.hiddenPrintFindings !== former.hiddenPrintFindings) onChange();
      }),
    ]);
  },
};
