/*
 * Turns the document's state into the content of the 3D scene. A read first settles which
 * evaluation shows, a preview or the document's own, and asks the running tool for its view.
 * Bodies, section, selection, datums and overlays follow in that order, since later steps take the
 * results of earlier ones. The steps that build lists are wrapped in rememberLast, so unchanged
 * inputs give the very same objects and a consumer can compare by identity. That memory belongs to
 * one reader, which therefore has to be kept from read to read.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { ErrorRefs, EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { viewedSection, type ViewState } from "#store/document/view-state.ts";
import { pickedItems, stepTakesSketchCurves } from "#store/picking/pick-session.ts";
import { isPickTool, type ActiveTool } from "#store/tools/active-tool.ts";
import { isPreviewTool } from "#store/tools/tool-registry.ts";
import { providedDatums } from "#view/extensions/datum-providers.ts";
import { toolOrSketchActive } from "#view/extensions/tool-or-measure-active.ts";
import { drawingPlaneNormal, viewportModeHiddenFeatureIds } from "#view/extensions/viewport-modes.ts";
import { viewportOverlayBatches } from "#view/extensions/viewport-overlays.ts";
import { viewportToolFor } from "#view/extensions/viewport-tools.ts";
import type { BodyReplacement, ToolView } from "#view/handles/tool-view.ts";

import { errorEdges } from "./bodies/error-edges.ts";
import { placedBounds, sceneBodyTransforms } from "./bodies/placed-bounds.ts";
import { transformedBodies } from "./bodies/transformed-bodies.ts";
import { markedHandles, shownHandles, type HandleMarks } from "./handles/scene-handles.ts";
import { sceneDatums } from "./scene-datums.ts";
import type { SceneContent, SceneHandles, SceneInputs, SceneSection } from "./scene-inputs.ts";
import { consumedSketchIds, isSketchShown } from "./sketch-visibility.ts";

/** The part of the scene that the document and the running tool decide. */
export type DocumentScene = SceneContent &
  SceneHandles &
  Pick<SceneInputs, "section" | "sketchNormal" | "extraOverlays" | "extraOverlaysLast">;

/**
 * One shared array for all empty fallbacks. A fresh one at each read would look like a change to
 * the remembered steps and to whoever compares the lists.
 */
const NOTHING: readonly never[] = [];
/** The opacity of bodies that stand in front of what a module draws. */
const SEE_THROUGH = 0.2;
/**
 * With no field set, the reader's own defaults apply throughout.
 */
const NO_TOOL_VIEW: ToolView = {};

/** The result that the running tool would have, or one that a module shows while no tool runs. */
export function shownPreview({ activeTool, documentPreview }: DocumentState): EvaluationResult | null {
  // A module's preview counts only here; as soon as a tool runs it is ignored, even if that tool
  // has no preview.
  if (activeTool === null) return documentPreview;
  // Null makes the reader fall back to the document's evaluation. That happens for pick tools, for
  // tools without previews and while a preview tool has no result yet.
  return isPreviewTool(activeTool) && !isPickTool(activeTool) ? (activeTool.previewEvaluation ?? null) : null;
}

/**
 * Calls the tool's view anew each time; the reader below wraps it so that the same state object
 * doesn't run it twice in a row.
 */
export const activeToolView = (state: DocumentState): ToolView =>
  viewportToolFor(state.activeTool?.kind)?.view({ state, preview: shownPreview(state) }) ?? NO_TOOL_VIEW;

/** Reads the scene from the document's state again and again; what hasn't changed stays the very same lists. */
export function documentSceneReader(): (state: DocumentState, marks: HandleMarks) => DocumentScene {
  // The memory starts empty, so nothing is shared with scenes from another reader.
  const reader = new DocumentSceneReader();
  return (state, marks) => reader.read(state, marks);
}

/** The model as it is, without what the running tool would make of it and without marks: a saved project's picture. */
export const sceneAtRest = (state: DocumentState): DocumentScene =>
  documentSceneReader()(
    { ...state, activeTool: null, documentPreview: null, selection: NOTHING, hover: null },
    { hoveredHandle: null, hidesGizmo: false },
  );

/**
 * Holds the memory between reads. A step runs again when its arguments differ from those of its
 * last call, so the arguments are chosen narrowly: what a step doesn't need must not be passed to
 * it.
 */
class DocumentSceneReader {
  /**
   * Depends on the whole state object, so a new state runs the tool's view again. Functions and
   * lists that the view creates on the way are then new as well.
   */
  readonly #toolView = rememberLast(activeToolView);
  readonly #bodies = rememberLast(withMeshes);
  readonly #replaced = rememberLast(replaceBodies);
  readonly #bounds = rememberLast(placedBounds);
  readonly #section = rememberLast(sceneSection);
  readonly #selection = rememberLast(withPicks);
  readonly #consumed = rememberLast(consumedSketchIds);
  /**
   * The ids come as separate arguments, because an array built at each read would never be the
   * same as the last one. The filter keeps the order of the sketches, not that of the ids.
   */
  readonly #sketches = rememberLast((sketches: readonly EvaluatedSketch[], ...shownIds: readonly string[]) =>
    sketches.filter(({ featureId }) => shownIds.includes(featureId)),
  );
  readonly #datums = rememberLast(sceneDatums);
  /**
   * Flattening makes a new array even from unchanged lists, so the result has to be remembered
   * too.
   */
  readonly #allDatums = rememberLast((...lists: readonly SceneContent["datums"][]) => lists.flat());
  readonly #errors = rememberLast(errorEdges);
  readonly #appearance = rememberLast((features: readonly FeatureRecord[]) => ({
    materials: bodyMaterialIds(features),
    opacities: bodyOpacities(features),
  }));
  /**
   * Without covering bodies the features' own map is passed on as it is. Otherwise a copy is made
   * in which the later entries win: a body at 0.8 that covers an overlay goes to 0.2.
   */
  readonly #opacities = rememberLast(
    (own: SceneContent["opacities"], ...seeThroughIds: readonly string[]): SceneContent["opacities"] =>
      seeThroughIds.length === 0 ? own : new Map([...own, ...seeThroughIds.map((id) => [id, SEE_THROUGH] as const)]),
  );
  /**
   * The list that #steady last let through, kept by content where the other steps go by their
   * arguments.
   */
  #lastHighlighted: readonly SelectionItem[] = NOTHING;

  read(state: DocumentState, marks: HandleMarks): DocumentScene {
    const { evaluation, activeTool, viewState, hover, hiddenBodyIds, isolatedBodyIds, sketchVisibility } = state;
    const preview = shownPreview(state);
    // What is drawn comes from the preview if there is one. Bounds, used up sketches and a
    // selected step's errors stay with the document's evaluation.
    const shown = preview ?? evaluation;
    const toolView = this.#toolView(state);
    const placed = sceneBodyTransforms(state);
    // The tool's transforms replace the document's for drawing and overlays. The section's bounds
    // below take the document's own, so they don't follow a body that the tool is moving.
    const bodyTransforms = toolView.bodyTransforms ?? placed;
    const displayed = this.#bodies(shown.bodies, state.referenceMeshes);
    // Imported meshes are already among the bodies here, so a tool can replace them like the rest.
    const { bodies, newIds, ghosts } = this.#replaced(displayed, toolView.bodies);
    const bounds = this.#bounds(evaluation.bodies, state.referenceMeshes, hiddenBodyIds, isolatedBodyIds, placed);
    const section = this.#section(viewState, bounds);
    // An empty list from the tool counts as well: it highlights nothing instead of falling back to
    // the selection.
    const selection = toolView.highlighted
      ? this.#steady(toolView.highlighted)
      : this.#selection(state.selection, activeTool);
    // Needs the selection from above, because a selected datum shows even when hidden. The hover
    // is passed only if it is on a datum, so moving over bodies or sketches doesn't build the
    // datums anew.
    const datums = this.#datums(
      shown.datums ?? NOTHING,
      sketchVisibility,
      selection,
      hover?.kind === "datum" ? hover : null,
      toolView.datumIds ?? NOTHING,
    );
    // The overlays get the bodies both where they are drawn and where they rest. They are asked at
    // each read, as what they draw can change without the state.
    const overlays = viewportOverlayBatches({
      bodies: transformedBodies(bodies, bodyTransforms),
      transforms: bodyTransforms,
      bodiesAtRest: bodies,
      hiddenBodyIds,
      isolatedBodyIds,
    });
    const { materials, opacities } = this.#appearance(activeFeatures(state.features, state.rollbackBefore));
    // The two sources of preview bodies rank differently. For new ids the view's own list wins
    // over that of the replacement; for ghosts the replacement wins unless it has none.
    return {
      ...markedHandles(shownHandles(toolView, section, toolOrSketchActive(state)), toolView, marks),
      materials,
      opacities: this.#opacities(opacities, ...(overlays.seeThroughBodyIds ?? NOTHING)),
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
    // Compares by content, because a tool may build equal items anew at each read. Another order
    // of items or of their fields counts as a change, which costs a rebuild but shows nothing
    // wrong.
    if (JSON.stringify(items) !== JSON.stringify(this.#lastHighlighted)) this.#lastHighlighted = items;
    return this.#lastHighlighted;
  }

  /**
   * A sketch shows if the tool asks for it, if its visibility allows it or if it is selected or
   * pointed at. A viewport mode that hides it outranks all three.
   */
  #shownSketches(
    { features, evaluation, sketchVisibility, selection, hover }: DocumentState,
    { shownSketchIds = NOTHING }: ToolView,
    sketches: readonly EvaluatedSketch[],
  ): readonly EvaluatedSketch[] {
    // Takes the document's own sketches, not the preview's, so a preview doesn't change which
    // sketches count as used up.
    const consumed = this.#consumed(features, evaluation.sketches);
    const hidden = viewportModeHiddenFeatureIds();
    // A region under the pointer would keep its used up sketch in the way of the faces behind it.
    const named = hover?.kind === "sketchProfile" && hover.regionKey !== undefined ? selection : [...selection, hover];
    // Items of other kinds, and no hover at all, put null into the set. That does no harm, since
    // the ids looked up are strings.
    const pointedAt = new Set(named.map((item) => (item?.kind === "sketchProfile" ? item.featureId : null)));
    // With the sketches "used", "partly" and "free", where the first is used up, this gives the
    // last two. Pointing at the first one's row adds it at the front, as the order of the sketches
    // is kept.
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
  // Meshes come after the bodies. If none is visible the given array itself is returned, so the
  // list keeps its identity.
  const shown = meshes.filter(({ hidden }) => !hidden);
  return shown.length === 0 ? bodies : [...bodies, ...shown.map(meshBodyOf)];
}

/**
 * Without a replacement, or when it returns nothing, the bodies stay the same array.
 */
const replaceBodies = (bodies: readonly ResultBody[], replace: ToolView["bodies"]): BodyReplacement =>
  replace?.(bodies) ?? { bodies, newIds: NOTHING, ghosts: NOTHING };

/**
 * The fields written out come after the spread and so win over those of the same name in it. The
 * bounds may be null.
 */
const sceneSection = (view: ViewState, bounds: Bounds | null): SceneSection => ({
  ...viewedSection(view),
  enabled: view.sectionEnabled,
  sectionOnly: view.sectionOnly,
  background: view.sectionBackground,
  bounds,
});

/**
 * Picks follow the selection, and an item that is in both appears twice. Without a pick tool the
 * selection itself is returned.
 */
const withPicks = (selection: readonly SelectionItem[], tool: ActiveTool | null): readonly SelectionItem[] =>
  tool && isPickTool(tool) ? [...selection, ...pickedItems(tool)] : selection;

/**
 * Curves can be picked freely while no tool runs. A pick tool decides by its current step; another
 * tool has to ask for them in its view.
 */
function picksSketchCurves(tool: ActiveTool | null, { pickSketchCurves = false }: ToolView): boolean {
  if (tool === null) return true;
  return isPickTool(tool) ? stepTakesSketchCurves(tool) : pickSketchCurves;
}

/** What the tool's failure is about; without a tool, that of the selected step. */
function shownErrorRefs({ activeTool, selection, evaluation }: DocumentState): ErrorRefs | null {
  // Takes the first selected step only. While a tool runs this branch is skipped, so the step's
  // failure doesn't mix with the tool's.
  if (activeTool === null) {
    const step = selection.find((item) => item.kind === "feature");
    return (step && evaluation.errorRefs?.[step.featureId]) ?? null;
  }
  if (isPickTool(activeTool) || !isPreviewTool(activeTool)) return null;
  // Refs count only together with an error; without one they are ignored.
  return activeTool.previewError ? (activeTool.previewErrorRefs ?? null) : null;
}
