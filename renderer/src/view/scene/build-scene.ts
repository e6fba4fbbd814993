/*
 * Turns the inputs of a scene into a frame to draw, the batches the pointer can hit, and the table
 * that names their ids. `compose` first settles the look, the bodies shown, their bounds and the
 * view, and bundles them as a `ShownModel`. From this `#picks` hands out ids and `#frame` lists
 * the batches in drawing order; the picks go first, since the handles to draw are made along with
 * theirs. Costly steps run through `rememberLast` fields, so a composer pays off only when it is
 * kept from one picture to the next.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { boundsOfPoints, joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { WorldAxis } from "#foundation/model/references/axis-refs.ts";
import { cameraEye } from "#foundation/viewing/camera/camera-pose.ts";
import {
  sectionPlaneCorners,
  sectionPlaneEquation,
  type PlaneCorners,
} from "#foundation/viewing/section/section-plane.ts";
import { meshPrepRevision } from "#view/mesh/mesh-prep.ts";
import { PickTable } from "#view/picking/pick-table.ts";
import { curvatureRange } from "#view/render/curvature-colours.ts";
import type { ContactShadow, DrawBatch, PickBatch, RenderFrame, SectionCaps } from "#view/render/frame.ts";

import { bodyBatches, type BodyBatches } from "./bodies/body-batches.ts";
import { bodyLook, bodyParts, type BodyLook } from "./bodies/body-look.ts";
import { bodyPicks } from "./bodies/body-picks.ts";
import { batchesInView } from "./bodies/placed-batches.ts";
import { shownBodies, type ShownBody } from "./bodies/shown-bodies.ts";
import { datumBatches, datumPicks } from "./datums.ts";
import { handlePoints, sketchBoxes } from "./framing-points.ts";
import { handleBatches } from "./handles/handles.ts";
import { errorHighlights, ghostOutlines, previewAccents, selectionHighlights } from "./highlights.ts";
import type { PickPart } from "./pick-part.ts";
import type { SceneInputs, SceneSection } from "./scene-inputs.ts";
import { sceneView, type SceneView } from "./scene-view.ts";
import { cappedBodies, cutHighlights, cutPicks, sectionOutlines, sectionPane } from "./section-batches.ts";
import { sketchBatches, sketchPicks } from "./sketches.ts";
import { environmentPreset } from "./surroundings/environment.ts";
import { axisLines, axisPicks, framedSize, gridLines, gridReach, shownAxes } from "./surroundings/grid-and-axes.ts";
import { contactShadow, groundBounds, groundDisc, groundHeight, shadowCasters } from "./surroundings/ground.ts";
import { sceneLighting } from "./surroundings/lighting.ts";

/** A picture to draw, and what the pointer can hit in it. */
export interface ComposedScene {
  /**
   * May hold fewer bodies than the model: what lies outside the view is left out.
   */
  readonly frame: RenderFrame;
  /**
   * Their ids mean nothing without the table below, which comes from the same call.
   */
  readonly pickBatches: readonly PickBatch[];
  /** Names the pick ids of just these batches. */
  readonly pickTable: PickTable;
}

/** Composes one frame after the other, and makes only what has changed since the last one. */
export function sceneComposer(): (inputs: SceneInputs) => ComposedScene {
  // The composer lives as long as the returned function. Two views sharing it would keep pushing
  // out each other's remembered results.
  const composer = new SceneComposer();
  return (inputs) => composer.compose(inputs);
}

/** One picture by itself. */
export const buildScene = (inputs: SceneInputs): ComposedScene => sceneComposer()(inputs);

/**
 * Holds no state but the last result of each step. A result that is handed on unchanged lets the
 * steps that take it keep theirs too, so new arrays or sets made between the steps would undo the
 * saving.
 */
class SceneComposer {
  readonly #shown = rememberLast(shownBodies);
  /**
   * Takes the list from `#shown`, so hiding or moving a body gives new bounds, while turning the
   * camera doesn't.
   */
  readonly #bounds = rememberLast((shown: readonly ShownBody[]) => joinBounds(shown.map(({ bounds }) => bounds)));
  readonly #look = rememberLast(bodyLook);
  /**
   * A new Set for each picture would look like a change to `#bodies`; remembering it here keeps it
   * the same while the ids are.
   */
  readonly #previewIds = rememberLast(
    (extruded: string | null, others: readonly string[]) => new Set(extruded === null ? others : [extruded, ...others]),
  );
  /**
   * `_prepared` isn't used for the batches. It is there so that they are made again once meshes
   * have been prepared, for instance when the silhouettes of a large mesh become known while the
   * bodies themselves stay the same.
   */
  readonly #bodies = rememberLast((_prepared: number, ...inputs: Parameters<typeof bodyBatches>) =>
    bodyBatches(...inputs),
  );
  /** One rectangle for the pane and the caps: two in the same plane would flicker. */
  readonly #cutPlane = rememberLast(
    (axis: WorldAxis, offset: number, plane: SceneSection["plane"], box: Bounds | null): PlaneCorners =>
      sectionPlaneCorners({ axis, offset, plane, flipped: false }, box),
  );
  readonly #cutPicks = rememberLast(cutPicks);
  readonly #capped = rememberLast(cappedBodies);
  readonly #casters = rememberLast(shadowCasters);
  readonly #shadow = rememberLast(contactShadow);
  readonly #outlines = rememberLast(sectionOutlines);
  readonly #cutHighlights = rememberLast(cutHighlights);
  readonly #grid = rememberLast(gridLines);
  readonly #axes = rememberLast(shownAxes);
  readonly #axisLines = rememberLast(axisLines);
  readonly #accents = rememberLast(previewAccents);
  readonly #selected = rememberLast(selectionHighlights);
  readonly #errors = rememberLast(errorHighlights);
  readonly #ghosts = rememberLast(ghostOutlines);
  readonly #sketches = rememberLast(sketchBatches);
  readonly #sketchBounds = rememberLast((sketches: SceneInputs["sketches"]) => joinBounds(sketchBoxes(sketches)));
  readonly #datums = rememberLast(datumBatches);
  /**
   * Remembered because `filter` gives a new array each time, which would make `#flat` join its
   * lists again.
   */
  readonly #besidesFaces = rememberLast((batches: readonly DrawBatch[]) =>
    batches.filter((batch) => !isOnFaces(batch)),
  );
  /**
   * Takes the lists as separate arguments, so the joined list is made again only when one of them
   * has changed.
   */
  readonly #flat = rememberLast((...lists: readonly (readonly DrawBatch[])[]) => lists.flat());
  readonly #bodyPicks = rememberLast(bodyPicks);
  readonly #sketchPicks = rememberLast(sketchPicks);
  readonly #datumPicks = rememberLast(datumPicks);

  /**
   * The order is forced by what each step needs: the look needs the parts, the view needs the
   * bounds, and the picks and the frame need the view.
   */
  compose(inputs: SceneInputs): ComposedScene {
    const { pose, section, sketches } = inputs;
    const parts = bodyParts(section);
    const look = this.#look(
      inputs.displayMode,
      inputs.colors,
      inputs.edgesVisible,
      inputs.hiddenEdgesVisible,
      inputs.xrayOpacity,
      parts,
      inputs.forExport,
    );
    const shown = this.#shown(inputs.bodies, inputs.hiddenBodyIds, inputs.isolatedBodyIds, inputs.bodyTransforms);
    const bounds = this.#bounds(shown);
    // Where only the cut is shown, there is neither a grid nor axes, even if both are switched on.
    const hasGrid = inputs.gridVisible && parts === "all";
    const axes = this.#axes(inputs.axesVisible && parts === "all", inputs.sketchNormal);
    const reach = gridReach(framedSize(pose));
    // The height in units independent of the pixel density: 600 pixels at a `dpr` of 2 give 300. A
    // view without height counts as 1, which keeps later divisions by it finite.
    const logicalHeight = Math.max(1, inputs.viewportHeightPx / inputs.dpr);
    // A section takes the ground away, so the ground has no say in the view then. `#frame` looks
    // up the environment again without this condition, because light and background stay with a
    // section.
    const environment = inputs.displayMode === "visualized" && !section.enabled ? inputs.visualization : null;
    const ground = environment && groundBounds(environment, bounds);
    // All that the view has to take in besides the grid and the axes. The ground belongs here, or
    // its disc could be cut off at the near or far end. Each entry may be null and is filtered out
    // before joining.
    const everything = [bounds, ground, this.#sketchBounds(sketches), boundsOfPoints(handlePoints(inputs))];
    const view = sceneView(
      inputs,
      logicalHeight,
      joinBounds(everything.filter((box) => box !== null)),
      hasGrid || axes.length > 0 ? reach : null,
    );
    const previewIds = this.#previewIds(inputs.extrudePreviewBodyId, inputs.previewNewBodyIds);
    // Asks for the revision for each picture, as it can change without any change in the inputs.
    const bodies = this.#bodies(meshPrepRevision(), shown, look, inputs.materials, inputs.opacities, previewIds);
    // The rectangle of the section is fitted to the bodies shown; with none of them, the box that
    // comes with the section takes their place.
    const model: ShownModel = {
      look,
      shown,
      bodies,
      bounds,
      cutPlane: section.enabled
        ? this.#cutPlane(section.axis, section.offset, section.plane, bounds ?? section.bounds)
        : null,
      axes,
      view,
      logicalHeight,
      gridReach: hasGrid ? reach : null,
    };
    // Has to come before the frame, which draws the handles made here.
    const picks = this.#picks(inputs, model);
    return {
      frame: this.#frame(inputs, model, picks.handles),
      pickBatches: picks.batches,
      pickTable: picks.table,
    };
  }

  /** In the order in which the ids are given. */
  #picks(inputs: SceneInputs, model: ShownModel): PickPart & HandleDrawing {
    const { look, shown, axes, view, logicalHeight, cutPlane } = model;
    const { pose, hitScale, handleScale, colors, forExport, sketches, pickSketchLines } = inputs;
    // A new table for each picture. Parts remembered from the last one are valid only for the
    // first id they were made with, which is why `table.nextId` is among their arguments.
    const table = new PickTable();
    const lists: (readonly PickBatch[])[] = [];
    // Adding a part moves `table.nextId` on. Each part must therefore be added before the next one
    // is made, or two parts would share ids.
    const add = (part: PickPart): void => {
      lists.push(part.batches);
      table.addPart(part.table);
    };
    if (!forExport) {
      add(axisPicks(axes, pose, logicalHeight, hitScale, table.nextId));
      if (look.parts === "all") {
        // The batches are cut down to the view, but the table goes in whole. Ids thus stay the
        // same while the camera moves, and the remembered picks of later parts stay valid.
        const bodies = this.#bodyPicks(shown, table.nextId, hitScale, ...inputs.previewNewBodyIds);
        add({ batches: batchesInView(bodies, view.viewProj), table: bodies.table });
      }
      // Only an area that is filled can be hit; in "wireframe" and "xray" one points through the
      // opening.
      if (cutPlane && hasCaps(model)) {
        const cut = this.#cutPicks(model.bodies.solids, cutPlane, table.nextId);
        add({ batches: batchesInView(cut, view.viewProj), table: cut.table });
      }
    }
    // A picture for export has no pointer, so the curves aren't offered there, whatever the inputs
    // say.
    const pickSketchCurves = inputs.pickSketchCurves && !forExport;
    add(this.#sketchPicks(sketches, pickSketchLines, pickSketchCurves, table.nextId, hitScale));
    if (!forExport) add(this.#datumPicks(inputs.datums, table.nextId, hitScale));
    // What is drawn of the handles and what is hit come from one call, so both have the same place
    // and size.
    const handles = handleBatches(inputs, { pose, logicalHeight, hitScale, handleScale, colors }, table.nextId);
    add(handles.picks);
    return { batches: lists.flat(), table, handles: handles.batches };
  }

  /** The lists stand in the order in which they are drawn. */
  #frame(inputs: SceneInputs, model: ShownModel, handles: readonly DrawBatch[]): RenderFrame {
    const { pose, colors, section, selection, hover, sketches, pickSketchLines, pickSketchCurves } = inputs;
    const { look, shown, bodies, bounds, view } = model;
    // Gives two lists: the lines go beneath the model, the highlights into the flat list.
    const axes = this.#axisLines(model.axes, framedSize(pose), selection, hover, colors);
    const ground = this.#ground(inputs, look, bounds, bodies);
    const cut = this.#section(inputs, model);
    // Unlike in `compose`, a section doesn't matter here: the model keeps its light and background
    // when it is cut.
    const environment = look.mode === "visualized" ? inputs.visualization : null;
    const hasDepthShade = inputs.highQuality && look.mode !== "wireframe" && look.parts === "all";
    // The underlay goes from the disc through the grid to the axes, each drawn over the one
    // before. In the flat list too the order counts: extra overlays come first, handles near the
    // end, and `extraOverlaysLast` after everything. Without bodies there is no diagonal to take
    // the range of curvature from, so a size of 100 is used.
    return {
      ...view,
      background: environment?.background ? environmentPreset(environment.preset).background : colors.background,
      pxScale: inputs.dpr,
      clip: { enabled: section.enabled, ...sectionPlaneEquation(section) },
      lit: batchesInView(bodies.surfaces, view.viewProj),
      underlay: [
        ...ground.disc,
        ...(model.gridReach === null ? [] : this.#grid(model.gridReach, inputs.gridStep, inputs.gridPlane, colors)),
        ...axes.lines,
      ],
      flat: this.#flat(
        look.parts === "all" ? inputs.extraOverlays : this.#besidesFaces(inputs.extraOverlays),
        batchesInView(bodies.lines, view.viewProj),
        cut.outlines,
        batchesInView(bodies.hiddenLines, view.viewProj),
        inputs.measureLines,
        axes.highlights,
        this.#accents(shown, inputs.previewAccentBodyIds, inputs.previewFaceKeyPrefix, colors.activePreview),
        // A face that isn't drawn would look like a part of the cut.
        look.parts === "all" ? this.#selected(shown, selection, hover, colors) : [],
        cut.highlights,
        this.#errors(inputs.errorHighlight, colors.error),
        this.#ghosts(inputs.ghostBodies, colors.support),
        cut.pane,
        this.#sketches(sketches, pickSketchLines, pickSketchCurves, selection, hover, colors),
        this.#datums(inputs.datums, colors),
        handles,
        inputs.extraOverlaysLast,
      ),
      lighting: sceneLighting(pose, colors.light, environment),
      ao: hasDepthShade ? { radiusPx: 14, strength: 0.7 } : null,
      shadow: ground.shadow,
      caps: cut.caps,
      curvatureRange: curvatureRange(bounds ? vecDistance(bounds.max, bounds.min) : 100),
      zebraStripes: 14,
    };
  }

  /** The ground of the environment, or the grid, with the shadow that the bodies cast on it. */
  #ground(
    { visualization, gridVisible, gridPlane, section, highQuality, colors, pose }: SceneInputs,
    { mode }: BodyLook,
    bounds: Bounds | null,
    { solids }: BodyBatches,
  ): { readonly disc: readonly DrawBatch[]; readonly shadow: ContactShadow | null } {
    // Without bodies nothing could cast a shadow, and a cut or a wireframe model stands on no
    // ground.
    if (!bounds || section.enabled || mode === "wireframe") return NO_GROUND;
    const environment = mode === "visualized" ? visualization : null;
    // The grid serves as ground only when it lies flat, and then at height 0. An upright grid has
    // no height to cast a shadow on.
    const gridHeight = gridVisible && gridPlane === "XY" ? 0 : null;
    // The ground of the environment goes before the grid, so there is never a shadow on both.
    const z = environment ? groundHeight(environment, bounds) : gridHeight;
    // Compares with null because 0 is a valid height: a test for truth would lose the shadow on
    // the grid.
    if (z === null) return NO_GROUND;
    // The lowest point may lie 0.001 below the ground, which allows for rounding: at height 0 a
    // body reaching down to −0.0005 still counts as standing on it, one at −0.01 doesn't. From
    // below the ground the camera sees no shadow either.
    const isOnGround = bounds.min[2] >= z - 0.001 && cameraEye(pose)[2] > z;
    // Null passes through to `shadow` below, so without high quality the disc may be there on its
    // own.
    const casters = highQuality && isOnGround ? this.#casters(solids) : null;
    return {
      disc: environment ? [groundDisc(environment, bounds, z)] : [],
      shadow: casters && this.#shadow(casters, z, colors.light),
    };
  }

  #section({ section, colors, selection, hover, forExport }: SceneInputs, model: ShownModel): SectionDrawing {
    const { look, shown, cutPlane: plane } = model;
    // The plane is null just when the section is off, so this also covers `section.enabled`.
    if (!plane) return NO_SECTION;
    // In "wireframe" the outlines are left out unless the cut is all there is to see. The caps get
    // the same plane as the pane, which keeps the two from drifting apart.
    return {
      highlights: this.#cutHighlights(shown, section, colors, selection, hover),
      outlines: look.mode === "wireframe" && !section.sectionOnly ? [] : this.#outlines(shown, section, look),
      // The pane is there to be dragged: a picture has no use for it.
      pane: section.sectionOnly || forExport ? [] : sectionPane(plane, colors),
      caps: hasCaps(model) ? { plane, bodies: this.#capped(model.bodies.solids), hatch: true } : null,
    };
  }
}

/** What the camera sees of the model. */
interface ShownModel {
  /**
   * Its `mode` may decide on caps and shadow, its `parts` on whether whole bodies are shown or a
   * mere cut.
   */
  readonly look: BodyLook;
  readonly shown: readonly ShownBody[];
  readonly bodies: BodyBatches;
  /**
   * Null when there is no body to take them from; the users of it either stop or fall back on
   * something else.
   */
  readonly bounds: Bounds | null;
  /** Null without a section. */
  readonly cutPlane: PlaneCorners | null;
  /**
   * Empty when the axes are switched off or only the cut is shown, so no one has to ask for either
   * again.
   */
  readonly axes: readonly WorldAxis[];
  /** Null without a grid. */
  readonly gridReach: number | null;
  /**
   * Its `viewProj` decides which batches are in view, for drawing and for picking alike.
   */
  readonly view: SceneView;
  /**
   * At least 1, see `compose`.
   */
  readonly logicalHeight: number;
}

/**
 * Joined with `PickPart` as the result of `#picks`, so that the frame gets the handles without
 * making them a second time.
 */
interface HandleDrawing {
  readonly handles: readonly DrawBatch[];
}

/**
 * Kept as separate lists because `#frame` puts them at different places: the outlines before the
 * hidden lines, the highlights after the selection, and the pane after the ghosts.
 */
interface SectionDrawing {
  readonly highlights: readonly DrawBatch[];
  readonly outlines: readonly DrawBatch[];
  readonly pane: readonly DrawBatch[];
  /**
   * Null without a section, and also where its opening stays unfilled.
   */
  readonly caps: SectionCaps | null;
}

/** Whether what the section opens is filled; the other modes look into the bodies. */
const hasCaps = ({ look: { mode }, bodies: { solids } }: ShownModel): boolean =>
  mode !== "wireframe" && mode !== "xray" && solids.length > 0;

/** Decals and tints would float where the faces that wear them aren't drawn. */
const isOnFaces = (batch: DrawBatch): boolean =>
  batch.kind === "image" ? batch.mesh !== undefined : batch.kind === undefined && batch.mode === "triangles";

/**
 * One object for all pictures without ground, so its empty lists are the same ones each time.
 */
const NO_GROUND = { disc: [], shadow: null };
/**
 * Shared for the same reason: new empty lists would make `#flat` join everything again.
 */
const NO_SECTION: SectionDrawing = { highlights: [], outlines: [], pane: [], caps: null };
