/*
 * Measures each body for printing and gathers the results, with the findings drawn from them, in
 * one report. The corners of a mesh are joined first, because the edge check and the face
 * boundaries need shared vertices. The boundaries then serve the wall thickness, and the facets
 * serve overhangs, walls, holes and pins. Findings come last, from the finished reports of all
 * bodies.
 */
import { vecLength, vecSub } from "#foundation/basics/math/vec3.ts";
import { joinCorners } from "#foundation/geometry/triangles/join-corners.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";

import { printProcessById } from "../settings/print-processes.ts";
import { buildVolumeSize, type PrintSettings } from "../settings/print-settings.ts";
import { fitsBuildVolume } from "../settings/printer-volumes.ts";

import { meshEdgeCheck } from "./edge-use.ts";
import { FaceBoundaries } from "./face-boundaries.ts";
import { facetsOf } from "./facets.ts";
import { printFindings } from "./findings.ts";
import { measureHolesAndPins } from "./holes-and-pins.ts";
import { overhangAnalysis } from "./overhangs.ts";
import type { PrintBodyInput } from "./print-body-input.ts";
import { printReport, type PrintBodyReport, type PrintReport } from "./print-report.ts";
import { sliverFaceScan } from "./slivers.ts";
import { wallThicknessSamples } from "./wall-thickness.ts";

export type AnalysisProgress = (fraction: number, label: string) => void;

export interface AnalysisOptions {
  readonly onProgress?: AnalysisProgress | undefined;
  /** About how many rays measure the walls of each body. */
  readonly sampleBudget?: number | undefined;
}

/** The build direction is +Z. */
export function analyzePrintability(
  bodies: readonly PrintBodyInput[],
  settings: PrintSettings,
  { onProgress, sampleBudget }: AnalysisOptions = {},
): PrintReport {
  const start = performance.now();
  // Each body has an equal share of the progress: half way through the second of two, it stands at
  // (1 + 0.5) / 2 = 0.75.
  const reports = bodies.map((body, index) =>
    analyzePrintBody(body, settings, sampleBudget, (fraction, label) =>
      onProgress?.((index + fraction) / bodies.length, `${body.name}: ${label}`),
    ),
  );
  onProgress?.(1, "Done");
  return printReport(settings, reports, printFindings(reports, settings), performance.now() - start);
}

function analyzePrintBody(
  body: PrintBodyInput,
  settings: PrintSettings,
  budget: number | undefined,
  progress: AnalysisProgress,
): PrintBodyReport {
  const { mesh, volume, min, max } = body;
  const { needsSupports } = printProcessById[settings.process];

  progress(0, "mesh check");
  const welded = joinCorners(mesh);
  const boundaries = new FaceBoundaries(welded, mesh.triangleFaces);
  // Also fills `boundaries` through the callback, so it must run before the wall thickness is
  // measured.
  const edgeUse = meshEdgeCheck(welded, boundaries.addEdge);

  progress(0.1, "overhangs");
  const facets = facetsOf(mesh);
  const threshold = needsSupports ? settings.overhangAngleDeg : 90;
  const { overhang, supportVolume, contactAreaMm2 } = overhangAnalysis(body, facets, threshold);

  progress(0.2, "wall thickness");
  // Maps the walls' own progress onto 0.2 to 0.9: a fraction of 0.5 gives 0.55, and 1 ends where
  // the next stage begins.
  const onProgress = (fraction: number): void => progress(0.2 + 0.7 * fraction, "wall thickness");
  const thinWall = wallThicknessSamples(body, {
    facets,
    boundaries,
    minWallMm: settings.minWallMm,
    budget,
    onProgress,
  });

  progress(0.9, "holes and pins");
  const size = vecSub(max, min);
  const printer = buildVolumeSize(settings);
  // Dividing by 1000 turns mm³ into cm³, so the density is in g/cm³: 20,000 mm³ at 1.2 weigh 24 g.
  // The cost divides once more, to kilograms.
  const massG = (volume / 1000) * settings.density;
  // The volume of the body and that of its mesh are both kept. A body without volume gets a
  // support ratio of 0 rather than a division by zero, and `support` is null where the process
  // needs none.
  return {
    bodyId: body.id,
    name: body.name,
    triangleCount: facets.areas.length,
    brepValid: body.valid,
    ...edgeUse,
    volumeMm3: volume,
    meshVolumeMm3: signedVolume(mesh),
    massG,
    cost: (massG / 1000) * settings.costPerKg,
    min,
    max,
    size,
    diagonalMm: vecLength(size),
    contactAreaMm2,
    overhang,
    thinWall,
    cylinders: measureHolesAndPins(body, facets, settings),
    sliverFaces: sliverFaceScan(body, vecLength(size)),
    buildVolume: printer && { size: printer, ...fitsBuildVolume(size, printer) },
    support: needsSupports
      ? { volumeMm3: supportVolume, ratioPct: volume > 0 ? (100 * supportVolume) / volume : 0 }
      : null,
  };
}
