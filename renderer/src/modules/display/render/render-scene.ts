/*
 * Gathers everything a picture needs except the camera, from one set of request parameters. Bodies
 * are chosen from the evaluation, moved to their posed places, and then coloured by overlays,
 * tints and highlights, which all write into one SceneMarks. Bounds come from the moved bodies,
 * and the section is built from those bounds and the view. Along the way, remarks that are no
 * errors are collected as notes for the agent.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import { unknownDofIds } from "#foundation/model/assembly/kinematics/dofs.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { boundsOfCoordinates } from "#foundation/model/evaluation/face-bounds.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { RenderMarker } from "#foundation/viewing/raster/software-render-input.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { transformedBodies } from "#view/scene/bodies/transformed-bodies.ts";
import type { BodyTransforms, SceneContent, SceneSection } from "#view/scene/scene-inputs.ts";

import { agentSection, cutsNothing } from "./agent-section.ts";
import { SceneMarks } from "./body-marks.ts";
import { chosenBodies, chosenMeshes } from "./chosen-bodies.ts";
import { markFailedChecks } from "./failed-checks.ts";
import { markHighlights, markTints } from "./highlights.ts";
import { posedBodies, type PosedBodies } from "./posed-bodies.ts";
import { markPrintFindings } from "./print-findings.ts";
import { readView } from "./read-view.ts";

/** What a picture for an agent shows, whatever the user sees: only the camera is missing. */
export interface RenderScene extends PosedBodies, Pick<SceneContent, "materials" | "opacities"> {
  /** Where the steps have put the bodies. */
  readonly evaluation: EvaluationResult;
  /** Those that are drawn, where they are drawn. */
  readonly bodies: readonly ResultBody[];
  /**
   * Drawn where they are: the transforms are applied to the bodies alone.
   */
  readonly referenceMeshes: readonly ResultBody[];
  /** Around all that is drawn. */
  readonly bounds: Bounds | null;
  /**
   * Null unless the request gives a section as a record.
   */
  readonly section: SceneSection | null;
  readonly marks: SceneMarks;
  readonly markers: readonly RenderMarker[];
  /** What the 3D view is to draw as selected. */
  readonly selection: readonly SelectionItem[];
  /**
   * Null unless the overlay asks for "printFindings"; an analysis that found nothing gives a count
   * of 0 instead.
   */
  readonly findings: Awaited<ReturnType<typeof markPrintFindings>>["findings"] | null;
  /**
   * Null unless the overlay asks for "checks".
   */
  readonly checks: Awaited<ReturnType<typeof markFailedChecks>>["checks"] | null;
  /** Sentences for the agent. */
  readonly notes: readonly string[];
}

/** From the parameters that `view.render` and `view.inspect` share. */
export async function buildRenderScene(context: ApiHandlerContext, params: ApiParams): Promise<RenderScene> {
  const evaluation = await context.readEvaluation(params);
  const features = context.activeFeatures(params);
  const chosen = chosenBodies(evaluation.bodies, params);
  const referenceMeshes = chosenMeshes(context.state().referenceMeshes, params);
  const notes: string[] = [];
  if (chosen.length + referenceMeshes.length === 0) notes.push("There are no bodies to draw yet.");
  const { transforms, posed } = posedBodies(context, params, evaluation);
  const { assembly } = context.state().assemblyDocument;
  // Unknown DOF ids in a pose only lead to a note, so a misspelt id does not stop the picture.
  const strangers = isRecord(params.pose) ? unknownDofIds(assembly, params.pose) : [];
  if (strangers.length > 0) {
    notes.push(`Not a DOF, so it moves nothing: ${strangers.join(", ")} (assembly.get lists them).`);
  }
  // Must come before the marking and the bounds, which both work on the bodies as they are drawn.
  const bodies = bodiesInPlace(chosen, transforms);
  const overlay = Array.isArray(params.overlay) ? params.overlay : [];
  // Tests transforms, not posed: a pose that leaves every body in place gives null transforms and
  // needs no warning.
  if (transforms && overlay.length > 0) {
    notes.push("Findings and checks are measured at rest; the bodies are drawn posed.");
  }

  // One object collects the marks of all steps below, in this order: overlays, tints, highlights.
  // The awaits run one after the other, so the order is the same each time.
  const marks = new SceneMarks();
  const printing = overlay.includes("printFindings") ? await markPrintFindings(context, params, bodies, marks) : null;
  const checking = overlay.includes("checks") ? await markFailedChecks(context, params, bodies, marks) : null;
  if (checking?.checks.total === 0) notes.push("The document has no stored checks (checks.add adds one).");
  // Names are looked up among all evaluated bodies, so naming one that is not drawn is no error.
  // Of the meshes, only the chosen ones can be named.
  const named = { bodies: evaluation.bodies, meshes: referenceMeshes };
  markTints(params.tint, named, marks);
  const selection = markHighlights(params.highlight, named, bodies, marks, notes);

  // Needed before the section, which is placed with the help of these bounds.
  const bounds = joinBounds([...bodies, ...referenceMeshes]);
  // A single view wins over a list; from a list only the first entry steers the section. With
  // neither, readView falls back to "iso".
  const view = readView(params.view ?? (Array.isArray(params.views) ? params.views[0] : undefined));
  const section = isRecord(params.section) ? agentSection(params.section, view, bounds) : null;
  if (section && bounds && cutsNothing(section)) {
    notes.push("The section cuts nothing: all that is drawn lies on one side of its plane.");
  }
  return {
    evaluation,
    bodies,
    referenceMeshes,
    transforms,
    posed,
    materials: bodyMaterialIds(features),
    opacities: bodyOpacities(features),
    bounds,
    section,
    marks,
    markers: [...(printing?.markers ?? []), ...(checking?.markers ?? [])],
    selection,
    findings: printing?.findings ?? null,
    checks: checking?.checks ?? null,
    notes,
  };
}

/**
 * A body that comes back as the same object was not moved and keeps its bounds. The comparison
 * goes by index, so it relies on transformedBodies keeping order and length. Other bodies get
 * bounds from their mesh positions, which means a pass over all their coordinates.
 */
const bodiesInPlace = (bodies: readonly ResultBody[], transforms: BodyTransforms | null): readonly ResultBody[] =>
  transformedBodies(bodies, transforms).map((body, index) => (body === bodies[index] ? body : withSeenBounds(body)));

/** With the box of what is seen: the one around a turned body's former box is larger. */
const withSeenBounds = (body: ResultBody): ResultBody => ({ ...body, ...boundsOfCoordinates(body.mesh.positions) });
