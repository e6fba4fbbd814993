/*
 * Derives from the document's state what the scene shows: bodies, sketches, datums, selection,
 * section and handles. A reader first settles whether the preview or the evaluation is shown, then
 * passes the results of each step to the next, so bounds come before the section and the selection
 * before the datums. Most steps remember their last result and give it back while their arguments
 * stay the same, so a reader has to be kept between reads to be of use. Body transforms, hidden
 * features and overlays also depend on the extensions, which are asked anew on each read.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { ErrorRefs, EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { visibleBodiesBounds, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { readSectionPlane } from "#foundation/viewing/section/section-plane.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { ViewState } from "#store/document/view-state.ts";
import { activeFeatures } from "#store/evaluation/active-features.ts";
import { pickedItems, stepTakesSketchCurves } from "#store/picking/pick-session.ts";
import { isPickTool, type ActiveTool } from "#store/tools/active-tool.ts";
import { isPreviewTool } from "#store/tools/tool-registry.ts";

import { currentBodyTransforms } from "../extensions/body-transforms.ts";
import { providedDatums } from "../extensions/datum-providers.ts";
import { toolOrMeasureActive } from "../extensions/tool-or-measure-active.ts";
import { drawingPlaneNormal, viewportModeHiddenFeatureIds } from "../extensions/viewport-modes.ts";
import { viewportOverlayBatches } from "../extensions/viewport-overlays.ts";
import { viewportToolFor } from "../extensions/viewport-tools.ts";
import type { BodyReplacement, ToolView } from "../handles/tool-view.ts";

import { errorEdges } from "./error-edges.ts";
import { sceneDatums } from "./scene-datums.ts";
import { markedHandles, shownHandles, type HandleMarks } from "./scene-handles.ts";
import type { BodyTransforms, SceneContent, SceneHandles, SceneInputs, SceneSection } from "./scene-inputs.ts";
import { transformBounds } from "./shown-bodies.ts";
import { consumedSketchIds, isSketchShown } from "./sketch-visibility.ts";
import { transformedBodies } from "./transformed-bodies.ts";

/** The part of the scene that the document and the running tool decide. */
export type DocumentScene = SceneContent &
  SceneHandles &
  Pick<SceneInputs, "section" | "sketchNormal" | "extraOverlays" | "extraOverlaysLast">;

/**
 * One shared list, because a new empty one on each read would look like a change to the steps that
 * remember their arguments.
 */
const NOTHING: readonly never[] = [];
const NO_TOOL_VIEW: ToolView = {};

/** The result that the running tool would have, or one that a module shows while no tool runs. */
function shownPreview({ activeTool, documentPreview }: DocumentState): EvaluationResult | null {
  // May be null as well, in which case the reader shows the plain evaluation. A pick tool has no
  // preview, even if it counts as a preview tool.
  if (activeTool === null) return documentPreview;
  return isPreviewTool(activeTool) && !isPickTool(activeTool) ? (activeTool.previewEvaluation ?? null) : null;
}

/**
 * Without a tool, or with one that has no viewport part, the view is empty and the reader's
 * defaults apply to every field.
 */
export const activeToolView = (state: DocumentState): ToolView =>
  viewportToolFor(state.activeTool?.kind)?.view({ state, preview: shownPreview(state) }) ?? NO_TOOL_VIEW;

/** Null while bodies stand where the document has them. */
export const sceneBodyTransforms = (state: DocumentState): BodyTransforms | null =>
  toolOrMeasureActive(state) ? null : currentBodyTransforms();

/** Reads the scene from the document's state again and again; what hasn't changed stays the very same lists. */
export function documentSceneReader(): (state: DocumentState, marks: HandleMarks) => DocumentScene {
  // Each caller gets its own reader, so two of them don't push out each other's remembered
  // results.
  const reader = new DocumentSceneReader();
  return (state, marks) => reader.read(state, marks);
}

class DocumentSceneReader {
  readonly #toolView = rememberLast(activeToolView);
  readonly #bodies = rememberLast(withMeshes);
  readonly #replaced = rememberLast(replaceBodies);
  readonly #bounds = rememberLast(shownBounds);
  readonly #section = rememberLast(sceneSection);
  readonly #selection = rememberLast(withPicks);
  readonly #consumed = rememberLast(consumedSketchIds);
  /**
   * The ids are passed one by one instead of as a list: the list is built anew on each read, but
   * equal strings still count as the same arguments.
   */
  readonly #sketches = rememberLast((sketches: readonly EvaluatedSketch[], ...shownIds: readonly string[]) =>
    sketches.filter(({ featureId }) => shownIds.includes(featureId)),
  );
  readonly #datums = rememberLast(sceneDatums);
  /**
   * Takes the lists separately for the same reason, so the joined list changes only when one of
   * them does.
   */
  readonly #allDatums = rememberLast((...lists: readonly SceneContent["datums"][]) => lists.flat());
  readonly #errors = rememberLast(errorEdges);
  readonly #appearance = rememberLast((features: readonly FeatureRecord[]) => ({
    materials: bodyMaterialIds(features),
    opacities: bodyOpacities(features),
  }));
  /**
   * Belongs to #steady alone, and is left as it is while the tool highlights nothing of its own.
   */
  #lastHighlighted: readonly SelectionItem[] = NOTHING;

  read(state: DocumentState, marks: HandleMarks): DocumentScene {
    const { evaluation, activeTool, viewState, hover, hiddenBodyIds, isolatedBodyIds, sketchVisibility } = state;
    const preview = shownPreview(state);
    // A preview replaces the whole evaluation for bodies, sketches and datums. Bounds and errors
    // below still use the evaluation itself.
    const shown = preview ?? evaluation;
    const toolView = this.#toolView(state);
    const placed = sceneBodyTransforms(state);
    // The running tool's own transforms win over those that the extensions hold.
    const bodyTransforms = toolView.bodyTransforms ?? placed;
    // Meshes are added before the tool replaces bodies, so its function receives them too.
    const displayed = this.#bodies(shown.bodies, state.referenceMeshes);
    const { bodies, newIds, ghosts } = this.#replaced(displayed, toolView.bodies);
    // Taken from the evaluation and without the tool's transforms, so that the section and its
    // handles don't shift while a preview changes. Imported meshes don't count here.
    const bounds = this.#bounds(evaluation.bodies, hiddenBodyIds, isolatedBodyIds, placed);
    const section = this.#section(viewState, bounds);
    // The tool's list takes the place of the selection entirely, even when it is empty.
    const selection = toolView.highlighted
      ? this.#steady(toolView.highlighted)
      : this.#selection(state.selection, activeTool);
    // Only a hovered datum is passed on. Moving the pointer between other things then leaves the
    // arguments as they are, and the datums aren't built again.
    const datums = this.#datums(
      shown.datums ?? NOTHING,
      sketchVisibility,
      selection,
      hover?.kind === "datum" ? hover : null,
      toolView.datumIds ?? NOTHING,
    );
    // Overlays receive the bodies already moved, whereas the scene below gets bodies and
    // transforms separately.
    const overlays = viewportOverlayBatches({
      bodies: transformedBodies(bodies, bodyTransforms),
      hiddenBodyIds,
      isolatedBodyIds,
    });
    // Ghosts and new ids from a replacement of bodies meet the tool's own fields here: its ghosts
    // count only if the replacement left none, but its new ids go first.
    return {
      ...markedHandles(shownHandles(toolView, section, activeTool !== null), toolView, marks),
      ...this.#appearance(activeFeatures(state.features, state.rollbackBefore)),
      bodies,
      hiddenBodyIds,
      isolatedBodyIds,
      bodyTransforms,
      extrudePreviewBodyId: toolView.extrudePreviewBodyId ?? null,
      previewNewBodyIds: toolView.previewNewBodyIds ?? newIds,
      previewAccentBodyIds: toolView.previewAccentBodyIds ?? NOTHING,
      previewFaceKeyPrefix: toolView.previewFaceKeyPrefix ?? null,
      ghostBodies: ghosts.length > 0 ? ghosts : (toolView.ghostBodies ?? NOTHING),
      sketches: this.#shownSketches(state, toolView, toolView.sketches?.(shown.sketches) ?? shown.sketches),
      pickSketchLines: toolView.pickSketchLines ?? false,
      pickSketchCurves: picksSketchCurves(activeTool, toolView),
      datums: this.#allDatums(datums, providedDatums(state)),
      selection,
      hover,
      errorHighlight: this.#errors(evaluation, shownErrorRefs(state)),
      section,
      sketchNormal: drawingPlaneNormal(),
      extraOverlays: overlays.surface,
      extraOverlaysLast: overlays.last,
    };
  }

  /** The very same list while only a tool's values change, so that a drag builds no sketches anew. */
  #steady(items: readonly SelectionItem[]): readonly SelectionItem[] {
    // Compares the contents, since the tool may hand over a new list with equal items. The order
    // of the items counts, so the same items in another order are a change.
    if (JSON.stringify(items) !== JSON.stringify(this.#lastHighlighted)) this.#lastHighlighted = items;
    return this.#lastHighlighted;
  }

  #shownSketches(
    { features, evaluation, sketchVisibility, selection, hover }: DocumentState,
    { shownSketchIds = NOTHING }: ToolView,
    sketches: readonly EvaluatedSketch[],
  ): readonly EvaluatedSketch[] {
    // Worked out from the evaluation even during a preview, so a previewed step doesn't count its
    // sketches as consumed.
    const consumed = this.#consumed(features, evaluation.sketches);
    const hidden = viewportModeHiddenFeatureIds();
    // Keeps a sketch in view while one of its profiles is selected or hovered. Other items add
    // null, which matches no id.
    const pointedAt = new Set(
      [...selection, hover].map((item) => (item?.kind === "sketchProfile" ? item.featureId : null)),
    );
    // A sketch hidden by the viewport mode stays hidden whatever else holds. For the rest, one of
    // the three reasons is enough.
    const shownIds = sketches
      .map(({ featureId }) => featureId)
      .filter(
        (id) =>
          !hidden.includes(id) &&
          (shownSketchIds.includes(id) || isSketchShown(id, consumed, sketchVisibility) || pointedAt.has(id)),
      );
    return this.#sketches(sketches, ...shownIds);
  }
}

/** Imported meshes are shown as bodies. */
function withMeshes(bodies: readonly ResultBody[], meshes: readonly ReferenceMesh[]): readonly ResultBody[] {
  const shown = meshes.filter(({ hidden }) => !hidden);
  // With no visible mesh the given list itself is returned.
  return shown.length === 0 ? bodies : [...bodies, ...shown.map(meshBodyOf)];
}

/**
 * A tool without a replacement, or whose function returns nothing, leaves the bodies as they are.
 */
const replaceBodies = (bodies: readonly ResultBody[], replace: ToolView["bodies"]): BodyReplacement =>
  replace?.(bodies) ?? { bodies, newIds: NOTHING, ghosts: NOTHING };

function shownBounds(
  bodies: readonly ResultBody[],
  hiddenBodyIds: readonly string[],
  isolatedBodyIds: readonly string[] | null,
  transforms: BodyTransforms | null,
): Bounds | null {
  // A moved body needs its box worked out anew; the others use their own limits.
  const placed = bodies.map((body) => {
    const transform = transforms?.get(body.id);
    const { min, max } = transform ? transformBounds(transform, body) : body;
    return { id: body.id, min, max };
  });
  return visibleBodiesBounds(placed, hiddenBodyIds, isolatedBodyIds);
}

const sceneSection = (view: ViewState, bounds: Bounds | null): SceneSection => ({
  enabled: view.sectionEnabled,
  axis: view.sectionAxis,
  offset: view.sectionOffset,
  flipped: view.sectionFlipped,
  plane: readSectionPlane(view.sectionPlane),
  sectionOnly: view.sectionOnly,
  background: view.sectionBackground,
  bounds,
});

/**
 * What a pick tool has gathered so far is shown as selected, after the real selection. For other
 * tools the very same list goes through.
 */
const withPicks = (selection: readonly SelectionItem[], tool: ActiveTool | null): readonly SelectionItem[] =>
  tool && isPickTool(tool) ? [...selection, ...pickedItems(tool)] : selection;

/**
 * Curves can be picked when no tool runs. A pick tool leaves it to its current step, and any other
 * tool has to ask for it.
 */
function picksSketchCurves(tool: ActiveTool | null, { pickSketchCurves = false }: ToolView): boolean {
  if (tool === null) return true;
  return isPickTool(tool) ? stepTakesSketchCurves(tool) : pickSketchCurves;
}

/** What the tool's failure is about; without a tool, that of the selected step. */
function shownErrorRefs({ activeTool, selection, evaluation }: DocumentState): ErrorRefs | null {
  if (activeTool === null) {
    // Only the first selected step counts, even if several failed.
    const step = selection.find((item) => item.kind === "feature");
    return (step && evaluation.errorRefs?.[step.featureId]) ?? null;
  }
  if (isPickTool(activeTool) || !isPreviewTool(activeTool)) return null;
  // The references are used only together with an error, so a tool whose preview succeeds marks
  // nothing.
  return activeTool.previewError ? (activeTool.previewErrorRefs ?? null) : null;
}
