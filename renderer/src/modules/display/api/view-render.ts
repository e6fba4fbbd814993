/*
 * Answers `view.render` with one picture and what a caller needs to read it: the camera, the
 * bodies, the bounds, labels and notes. A request normally gets a scene of its own, drawn by a
 * camera of its own. With `userView` the open 3D view is captured as it stands and no scene is
 * built. Both ways end in `deliver`, which also gets the optional `path`, and round the bounds in
 * the same way.
 */
import { vecAdd, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { numberOr } from "#foundation/basics/values/number-or.ts";
import { isFiniteNumber, isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { isDecal } from "#foundation/model/feature-kinds/canvas/decal.ts";
import { isReferenceImage } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { ANNOTATION_KINDS } from "#foundation/viewing/annotations/anchor.ts";
import { describeCameraView } from "#foundation/viewing/camera/render-camera.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { deliver } from "#interface/agent-api/exports/deliver.ts";
import { EXACT_DECIMALS, roundVec } from "#interface/agent-api/references/rounding.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { itemsStore } from "#store/items-store.ts";
import { whenSavedStateLoaded } from "#store/project-file/saver-registry.ts";
import { renderViewPng } from "#view/capture/view-capture.ts";

import { namesOf } from "../render/chosen-bodies.ts";
import { readView } from "../render/read-view.ts";
import { buildRenderScene } from "../render/render-scene.ts";
import { renderView } from "../render/render-view.ts";

import { annotationsResult } from "./annotations-result.ts";
import { chooseGpuRenderer, hasOpenView } from "./choose-renderer.ts";
import { pictureStyle } from "./picture-style.ts";
import { RENDER_DEFAULTS } from "./render-specs.ts";
import { meshesResult, sceneReports } from "./scene-results.ts";

export async function handleViewRender(context: ApiHandlerContext, params: ApiParams) {
  const width = numberOr(params.width, RENDER_DEFAULTS.width);
  const height = numberOr(params.height, RENDER_DEFAULTS.height);
  // Leaves before the scene is built, so parameters such as `bodyIds` or `section` are not applied
  // to the user's view.
  if (params.userView === true) return renderUserView(context, params, { width, height });

  const features = context.readFeatures(params);
  const scene = await buildRenderScene(context, params);
  // Comes after the scene, so an error in building the scene is reported ahead of a missing 3D
  // view.
  const isOnGpu = chooseGpuRenderer(context, params.renderer);
  const view = readView(params.view);
  const projection = params.projection === "perspective" ? "perspective" : "orthographic";
  const style = pictureStyle(params);
  // Looked up in the list, so an unknown value means no labels, and `kind` has the right type
  // without a cast.
  const kind = ANNOTATION_KINDS.find((known) => known === params.annotate);
  const { png, anchors } = await renderView(
    scene,
    {
      ...style,
      view,
      projection,
      width,
      height,
      margin: numberOr(params.margin, RENDER_DEFAULTS.margin),
      focus: focusBounds(params.focus),
      axes: params.axes !== false,
      annotate: kind ? { kind, limit: numberOr(params.annotateLimit, RENDER_DEFAULTS.annotateLimit) } : null,
    },
    isOnGpu,
  );
  // The renamed list also goes to the annotations, so a body has the same name in both places.
  const bodies = withItemNames(scene.bodies, itemsStore.getState());
  // A copy, because notes are added below and the scene's own list must stay as it is.
  const notes = [...scene.notes];
  if (isOnGpu && style.background === "dark") notes.push("The GPU renderer draws the app theme’s background.");
  // Suppressed steps don't count, so they alone don't cause the note below.
  const hasPictures = features.some((step) => !step.suppressed && (isDecal(step) || isReferenceImage(step)));
  if (!isOnGpu && hasPictures) notes.push("Reference images and decals are drawn only by the GPU renderer.");
  // Having nothing to label is no error: the picture is delivered, with an empty list of
  // annotations and this note.
  if (kind && anchors.length === 0) notes.push(`No ${kind} large enough to label in this view.`);
  return {
    ...(await deliver(context.host, png, "image/png", params.path)),
    width,
    height,
    renderer: isOnGpu ? "gpu" : "software",
    view: describeCameraView(view, projection),
    bodies: namesOf(bodies),
    ...meshesResult(scene, ({ id: bodyId, createdBy: meshId, name }) => ({ meshId, bodyId, name })),
    bounds: readableBounds(scene.bounds),
    ...(kind && { annotations: annotationsResult(anchors, bodies, features, kind) }),
    ...sceneReports(scene),
    notes,
  };
}

/**
 * Null stays null. Rounding hides tiny remainders of calculation: 25.000000000001 is answered as
 * 25.
 */
const readableBounds = (bounds: Bounds | null): Bounds | null =>
  bounds && { min: roundVec(bounds.min, EXACT_DECIMALS), max: roundVec(bounds.max, EXACT_DECIMALS) };

/** The parameter `focus`, as a box; null when everything is to be framed. */
function focusBounds(focus: unknown): Bounds | null {
  if (!isRecord(focus)) return null;
  const { center, radius, min, max } = focus;
  // This form wins when both are given. A radius of zero or less fails the test and falls through
  // to the corners, then to null.
  if (isVec3(center) && isFiniteNumber(radius) && radius > 0) {
    // The sphere becomes the cube around it: centre [10, 0, 0] with radius 5 gives [5, -5, -5] to
    // [15, 5, 5].
    const reach: Vec3 = [radius, radius, radius];
    return { min: vecSub(center, reach), max: vecAdd(center, reach) };
  }
  // Whichever corner was given first.
  return isVec3(min) && isVec3(max) ? joinBounds([{ min, max }]) : null;
}

/** Exactly what is on the user's screen. */
async function renderUserView(
  context: ApiHandlerContext,
  { renderer, annotate, background, path }: ApiParams,
  size: { readonly width: number; readonly height: number },
) {
  // `software` is refused even while a view is open, because the picture is a capture of that
  // view.
  if (renderer === "software" || !hasOpenView(context)) {
    throw new ApiError("unsupported", "userView needs the app with its 3D view open", {
      hint: "Leave userView out: renders use their own camera.",
    });
  }
  // The capture returns no anchors here, so there would be nothing to explain the numbers with.
  if (annotate !== undefined) {
    throw new ApiError("invalidParams", "annotate is not available with userView", {
      hint: "Annotate a render with its own camera (a named view or azimuth/elevation).",
    });
  }
  // Right after an edit, or while a project opens, the view doesn't show it yet.
  await whenSavedStateLoaded();
  // The kernel comes first, then the model that has to settle; a capture before either could show
  // an older state than the bodies listed below.
  await context.kernelReady();
  await context.state().whenSettled();
  // Of the style just transparency is passed on; the rest is as the user has it, except for the
  // grid, which is left out.
  const { png } = await renderViewPng({ ...size, transparent: background === "transparent", grid: false });
  // Read after the waiting, so the names and bounds come from the settled model.
  const { bodies } = context.state().evaluation;
  return {
    ...(await deliver(context.host, new Uint8Array(await png.arrayBuffer()), "image/png", path)),
    ...size,
    renderer: "gpu",
    view: { user: true },
    bodies: namesOf(withItemNames(bodies, itemsStore.getState())),
    bounds: readableBounds(joinBounds(bodies)),
    notes: ["What the user sees now: their camera, hidden and isolated bodies, section and display mode."],
  };
}
