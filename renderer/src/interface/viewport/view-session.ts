/*
 * Ties the 3D view to the rest of the program while it is on the page. Store changes, resizing and
 * pointer movement wake a redraw loop, whose step updates hover, moves the camera and draws only
 * if something was marked dirty or the pose is another. Camera orders from the stores and the
 * clicks go through one method, which also asks for a picture. Input and overlays look things up
 * through this object in the last picture drawn. Construction registers program-wide sources for
 * the pose, captures and thumbnails, which disposal takes away again.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { worldPerPixel } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { itemBounds } from "#foundation/viewing/camera/item-bounds.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { setThumbnailRenderer } from "#interface/project-file/thumbnail.ts";
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import { toolCardMoreStore } from "#interface/tool-card/tool-card-more-store.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { setCameraPoseSource } from "#store/camera-channel.ts";
import { changedBesides } from "#store/document/changed-besides.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setShownBoundsSource } from "#store/document/shown-bounds.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { createStore } from "#store/observable.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { subscribeTheme } from "#store/preferences/resolved-theme.ts";
import { isPreviewPending } from "#store/tools/active-tool.ts";
import {
  captureViewImage,
  type CapturedImage,
  type CaptureOptions,
  type CaptureSource,
} from "#view/capture/capture.ts";
import { registerViewCapture, renderViewPng } from "#view/capture/view-capture.ts";
import { subscribeBodyTransforms } from "#view/extensions/body-transforms.ts";
import { subscribeDatumProviders } from "#view/extensions/datum-providers.ts";
import { unlessToolOrMeasure } from "#view/extensions/tool-or-measure-active.ts";
import { drawingPlaneNormal } from "#view/extensions/viewport-modes.ts";
import { drawnBoundsOf, subscribeViewportOverlays } from "#view/extensions/viewport-overlays.ts";
import { autoGridStep, effectiveGridStep, setLiveGridStep } from "#view/handles/grid-step.ts";
import type { CameraOrder, CameraSubject } from "#view/input/camera-command.ts";
import { CameraDriver } from "#view/input/camera-driver.ts";
import { DepthProbe, type DrawnPicture } from "#view/input/depth-probe.ts";
import { ViewClicks } from "#view/input/view-clicks.ts";
import { ViewInput } from "#view/input/view-input.ts";
import { createViewMarks } from "#view/input/view-marks.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import type { DepthPoint } from "#view/picking/pointer-depth.ts";
import { screenBoxes } from "#view/picking/screen-boxes.ts";
import { boundsInView } from "#view/scene/bodies/placed-bounds.ts";
import { transformedBodies } from "#view/scene/bodies/transformed-bodies.ts";
import { documentSceneReader, sceneAtRest, type DocumentScene } from "#view/scene/document-scene.ts";
import type { SceneInputs } from "#view/scene/scene-inputs.ts";
import { environmentStore } from "#view/scene/surroundings/environment-store.ts";
import type { SnapView } from "#view/snapping/snap-view.ts";

import { frameInputs } from "./frame-inputs.ts";
import { HeldBodies } from "./held-bodies.ts";
import { viewCoverOf } from "./labels/panel-obstacles.ts";
import { createRedrawLoop } from "./redraw-loop.ts";
import { readSceneColours } from "./scene-colours.ts";
import { ViewPicture } from "./view-picture.ts";

/**
 * Taken from the capture's own callback, so that the screen and captures can share #inputsAt.
 */
type ImageFormat = Parameters<CaptureSource["sceneInputs"]>[0];

/** Where the user asked for a menu, and on what. */
export interface ViewMenuRequest {
  readonly clientX: number;
  readonly clientY: number;
  /**
   * Null when the menu is not about an item.
   */
  readonly target: SelectionItem | null;
}
type OpenMenu = (request: ViewMenuRequest) => void;

/** What may change beside the document without changing the picture. */
const UNSEEN = ["kernelActivity", "kernelQuery", "recentCommandIds"] as const;

/**
 * Asked anew each time, so a changed system setting counts without a subscription.
 */
const prefersReducedMotion = (): boolean => matchMedia("(prefers-reduced-motion: reduce)").matches;

/** The 3D view while it is on the page: it draws the document whenever something has changed, and moves the camera. */
export class ViewSession implements ViewportHost {
  readonly marks = createViewMarks();
  /** Changes with every picture, so that what lies over it can follow. */
  readonly frames = createStore(() => ({ count: 0 }));
  readonly element: HTMLElement;
  readonly camera: CameraDriver;
  readonly picture: ViewPicture;
  readonly input: ViewInput;
  readonly clicks: ViewClicks;
  readonly #canvas: HTMLCanvasElement;
  readonly #held: HeldBodies;
  readonly #readScene = documentSceneReader();
  readonly #depths = new DepthProbe();
  /**
   * Fields are set before the constructor's body runs, so the loop's wake and stop can already be
   * handed out there.
   */
  readonly #loop = createRedrawLoop((now) => this.#step(now));
  readonly #stops: readonly (() => void)[];
  #colours = readSceneColours(document.documentElement);
  /**
   * True from the start, so that the first step draws.
   */
  #isDirty = true;
  /**
   * Compared by identity, which counts on the camera making a new pose object when it moves and
   * keeping the same one while it rests.
   */
  #drawnPose: CameraPose | null = null;
  /**
   * Kept apart from #drawnPose, because a pose is written to the canvas only once the camera has
   * come to rest.
   */
  #describedPose: CameraPose | null = null;
  /**
   * The nonces of the last command and request obeyed. Both stay in their stores, so without these
   * each later store change would carry them out again. Two equal commands in a row still both run
   * if their nonces differ.
   */
  #commandNonce: number | null = null;
  #requestNonce: number | null = null;
  /** The document's first bodies are still to be framed. */
  #owesFit = true;

  constructor(host: HTMLElement, canvas: HTMLCanvasElement, openMenu: OpenMenu) {
    this.element = host;
    this.#canvas = canvas;
    this.picture = new ViewPicture(host, canvas, this.redraw);
    // The settings are passed as a function, so the driver gets the present preferences and view
    // height whenever it asks.
    this.camera = new CameraDriver(
      () => ({
        ...preferencesStore.getState(),
        sketching: drawingPlaneNormal() !== null,
        reducedMotion: prefersReducedMotion(),
        viewportHeightPx: this.heightPx,
      }),
      this.#loop.wake,
    );
    this.clicks = new ViewClicks(this, {
      obey: (order) => this.obey(order),
      selectsThrough: () => uiStore.getState().selectThrough,
      openContextMenu: ([clientX, clientY], target) => openMenu({ clientX, clientY, target }),
    });
    // scene() reads this.input, so nothing may ask for the scene, the visible bodies or the
    // camera's subject before this line.
    this.input = new ViewInput(this, this.clicks, matchMedia("(pointer: coarse)").matches);
    this.#held = new HeldBodies(this.redraw);
    const resizing = new ResizeObserver(() => this.#resize());
    resizing.observe(host);
    // What lies under the pointer is looked up before the next picture.
    host.addEventListener("pointermove", this.#loop.wake);
    // Undone by dispose in this order, the loop last. A new subscription belongs in this list, or
    // it would outlive the view and go on redrawing it.
    this.#stops = [
      () => resizing.disconnect(),
      documentStore.subscribe((state, previous) => {
        // Another generation of the document has to be framed again. This comes before
        // #followDocument, so that bodies arriving in the same change are framed at once. Without
        // features there is nothing to frame yet, and the camera starts anew.
        if (state.documentGeneration !== previous.documentGeneration) {
          this.#owesFit = true;
          if (state.features.length === 0) this.camera.startAnew();
        }
        if (changedBesides(UNSEEN, state, previous)) this.#followDocument();
      }),
      uiStore.subscribe(() => this.#followCommand()),
      preferencesStore.subscribe(() => this.#readColours()),
      subscribeTheme(() => this.#readColours()),
      inputEnvironmentStore.subscribe(this.redraw),
      environmentStore.subscribe(this.redraw),
      // The values in the view give way to the card.
      toolCardMoreStore.subscribe(this.redraw),
      subscribeBodyTransforms(unlessToolOrMeasure(this.redraw)),
      subscribeDatumProviders(this.redraw),
      subscribeViewportOverlays(this.redraw),
      () => host.removeEventListener("pointermove", this.#loop.wake),
      this.#loop.stop,
    ];
    setCameraPoseSource(() => this.camera.pose);
    setShownBoundsSource(boundsInView);
    registerViewCapture({
      capture: async (options) => this.#capture(options),
      size: () => ({ ...this.picture.size, dpr: this.picture.dpr }),
    });
    setThumbnailRenderer(async (size) => {
      // Built from the document alone, so a handle that happens to be hovered in the view does not
      // get into the thumbnail.
      const scene = sceneAtRest(documentStore.getState());
      return (await renderViewPng({ ...size, scene, grid: false, transparent: true })).png;
    });
    // Subscriptions tell only of later changes. These two calls size the canvas and pick up a
    // camera request, a command or a finished model that was there before the view.
    this.#resize();
    this.#followCommand();
  }

  /**
   * Only marks and wakes; the drawing is done in #step, so several calls before the next step cost
   * one picture. It is an arrow function because it is handed out as a bare callback.
   */
  readonly redraw = (): void => {
    this.#isDirty = true;
    this.#loop.wake();
  };

  /**
   * At least 1, so that reckoning per pixel never meets a zero height while the view is not laid
   * out.
   */
  get heightPx(): number {
    return Math.max(1, this.picture.size.height);
  }

  obey(order: CameraOrder): void {
    // Whoever sets an exact pose wants to keep it, and a fit still owed would replace it as soon
    // as the bodies are ready. Other orders leave the fit owed.
    if (order.kind === "pose") this.#owesFit = false;
    this.camera.obey(order, this.#subject(), performance.now());
    this.redraw();
  }

  adoptTouches(touches: Parameters<ViewportHost["adoptTouches"]>[0]): void {
    this.input.adoptTouches(touches, performance.now());
  }

  openContextMenu(place: Vec2): void {
    this.clicks.openContextMenu(place);
  }

  endHover(): void {
    this.clicks.endHover();
  }

  pickAt(place: Vec2): PickTarget | null {
    return this.picture.pickAt(place);
  }

  targetsNear(place: Vec2, radiusPx: number): readonly PickTarget[] {
    return this.picture.targetsNear(place, radiusPx);
  }

  targetsWithin(corners?: readonly [Vec2, Vec2]): readonly PickTarget[] {
    return this.picture.targetsWithin(corners);
  }

  toView(place: Vec2): Vec2 {
    return this.picture.toView(place);
  }

  rayAt(place: Vec2, pose = this.camera.pose): Ray | null {
    return this.picture.rayAt(place, pose);
  }

  readonly project = (point: Vec3): Vec2 | null => this.picture.project(point, this.camera.pose);

  snapView(): SnapView | null {
    return this.picture.snapView(this.camera.pose);
  }

  /**
   * Null when the view has no size. The picture is null too if the camera has moved since it was
   * drawn, and the probe then has just the bodies and boxes to go by. The boxes are passed as a
   * function, so they are not worked out unless the probe asks for them.
   */
  depthPointAt(place: Vec2, thorough: boolean): DepthPoint | null {
    const { pose } = this.camera;
    const ray = this.rayAt(place);
    if (!ray) return null;
    return this.#depths.pointAt({
      place: this.picture.toView(place),
      pose,
      ray,
      picture: this.#drawnPicture(),
      visibleBodies: this.visibleBodies(),
      screenBoxes: () => screenBoxes(this.visibleBodies(), pose, this.project),
      thorough,
    });
  }

  prefetchDepths(place: Vec2): void {
    const picture = this.#drawnPicture();
    // Depths of a picture from another pose would be of no use, and orbiting about the centre
    // needs none from under the pointer.
    if (picture && preferencesStore.getState().orbitAround !== "centre") {
      this.#depths.prefetch(this.picture.toView(place), this.camera.pose, picture);
    }
  }

  /**
   * Null when nothing selected has bounds.
   */
  selectionCentre(): Vec3 | null {
    const { shown, selection } = this.#subject();
    const bounds = joinBounds(itemBounds(shown, selection));
    return bounds && boundsCentre(bounds);
  }

  /** Where they are shown. */
  visibleBodies(): readonly ResultBody[] {
    const { bodies, bodyTransforms, hiddenBodyIds, isolatedBodyIds } = this.scene();
    // Without isolation the optional call gives undefined, which is not false, so the body stays.
    // With only "a" isolated, "b" gives false and is left out. A hidden body is left out even if
    // it is isolated.
    return transformedBodies(bodies, bodyTransforms).filter(
      ({ id }) => !hiddenBodyIds.includes(id) && isolatedBodyIds?.includes(id) !== false,
    );
  }

  dispose(): void {
    // Subscriptions and the loop stop first, so that no store change can ask for a drawing from a
    // renderer that is already disposed of.
    for (const stop of this.#stops) stop();
    this.input.dispose();
    this.#held.dispose();
    setCameraPoseSource(null);
    registerViewCapture(null);
    setThumbnailRenderer(null);
    this.picture.dispose();
  }

  scene(): DocumentScene {
    const { hoveredHandle } = this.marks.getState();
    return this.#readScene(documentStore.getState(), { hoveredHandle, hidesGizmo: this.input.hidesGizmo });
  }

  #subject(): CameraSubject {
    const { bodies, bodyTransforms, sketches, datums } = this.scene();
    // The bodies under shown include hidden ones, placed where their transforms put them;
    // visibleBodies holds only those that can be seen.
    return {
      shown: { bodies: transformedBodies(bodies, bodyTransforms), sketches, datums, boundsOfStep: drawnBoundsOf },
      visibleBodies: this.visibleBodies(),
      selection: documentStore.getState().selection,
      aspect: this.picture.aspect,
      cover: viewCoverOf(this.element),
    };
  }

  /**
   * Goes on to #followDocument and not just to a redraw, because an owed fit may have been waiting
   * for the view to get a height.
   */
  #resize(): void {
    this.picture.fitHost();
    this.#followDocument();
  }

  #followDocument(): void {
    const { viewState, evaluation, evaluationPending, referenceMeshes } = documentStore.getState();
    const request = viewState.cameraRequest;
    if (request && request.nonce !== this.#requestNonce) {
      this.#requestNonce = request.nonce;
      this.obey(request.preset === "fit" ? { kind: "fitAll" } : { kind: "standardView", view: request.preset });
    }
    // Half-finished results or a view without height would give a wrong framing, so the fit stays
    // owed until a later change or resize.
    const isReady = !evaluationPending && this.picture.size.height > 0;
    const hasBodies = evaluation.bodies.length > 0;
    // A project may hold nothing but meshes.
    if (this.#owesFit && isReady && (hasBodies || referenceMeshes.some(({ hidden }) => !hidden))) {
      this.#owesFit = false;
      // When there are bodies, those of the evaluation replace the filtered list of the subject,
      // so hidden ones count as well. With no bodies and one visible mesh, the subject is passed
      // as it is.
      this.camera.showNewModel({ ...this.#subject(), ...(hasBodies && { visibleBodies: evaluation.bodies }) });
    }
    this.redraw();
  }

  #followCommand(): void {
    const { cameraCommand } = uiStore.getState();
    if (!cameraCommand || cameraCommand.nonce === this.#commandNonce) return;
    this.#commandNonce = cameraCommand.nonce;
    this.obey(cameraCommand.command);
  }

  /**
   * Runs on any change of preferences. The redraw is needed even if the colours are the same,
   * since units and render quality also go into the picture.
   */
  #readColours(): void {
    this.#colours = readSceneColours(document.documentElement);
    this.redraw();
  }

  /** Answers whether the next picture may differ. */
  #step(now: number): boolean {
    // A window moved to a screen with other pixels may keep its size, and then the resize observer
    // stays silent.
    if (!this.picture.fitsScreen) this.#resize();
    // Before the camera moves, while the last picture still fits the pose. A redraw asked for here
    // is still served in this step.
    this.clicks.updateHover();
    this.camera.step(now);
    const { pose } = this.camera;
    this.#describe();
    // Nothing to draw, but a moving camera keeps the loop going.
    if (!this.#isDirty && pose === this.#drawnPose) return this.camera.isMoving;
    // Cleared before drawing, so that a redraw asked for meanwhile counts for the next step.
    this.#isDirty = false;
    this.#drawnPose = pose;
    const { dpr, size } = this.picture;
    const { units } = preferencesStore.getState();
    // Set before the inputs are gathered, because #inputsAt asks for the grid step in force.
    setLiveGridStep(autoGridStep(worldPerPixel(pose, pose.distance, this.heightPx), units));
    const scene = this.scene();
    this.picture.draw(
      this.#inputsAt(
        { width: size.width * dpr, height: size.height * dpr, dpr },
        { ...scene, ...this.#held.shown(scene, now) },
      ),
    );
    // After the drawing, so that overlays following the count line up with a finished picture.
    this.frames.setState(({ count }) => ({ count: count + 1 }));
    // Asks for one more step, which ends the loop if nothing has changed and the camera rests.
    return true;
  }

  /** Tells screen readers and scripts whether the picture is final, and from where it is seen. */
  #describe(): void {
    const { evaluationPending, activeTool } = documentStore.getState();
    const { pose, isMoving } = this.camera;
    const isBusy = evaluationPending || isPreviewPending(activeTool) || isMoving;
    // Written only when it differs, so that a step that changes nothing leaves the DOM alone.
    if (this.#canvas.ariaBusy !== String(isBusy)) this.#canvas.ariaBusy = String(isBusy);
    // While the camera moves the pose on the canvas stays the old one; it is written once, after
    // coming to rest.
    if (isMoving || pose === this.#describedPose) return;
    this.#describedPose = pose;
    this.#canvas.dataset["pose"] = JSON.stringify(pose);
  }

  /** What a picture of this size in device pixels shows. */
  #inputsAt({ width, height, dpr }: ImageFormat, scene: DocumentScene): SceneInputs {
    const { viewState } = documentStore.getState();
    // Size and pixel ratio come from the format and not from the view, since a capture may have
    // its own. Everything else is the same as on screen.
    return frameInputs(scene, viewState, {
      pose: this.camera.pose,
      aspect: Math.max(1, width) / Math.max(1, height),
      dpr,
      viewportHeightPx: height,
      colors: this.#colours,
      visualization: environmentStore.getState(),
      renderQuality: preferencesStore.getState().renderQuality,
      gridStep: effectiveGridStep(viewState),
      byTouch: this.input.isCoarse,
      tablet: inputEnvironmentStore.getState().tablet,
    });
  }

  /**
   * Rejects when there are no graphics. The scene is read when the capture asks for its inputs,
   * and without the bodies that #held adds on screen.
   */
  async #capture(options: CaptureOptions): Promise<CapturedImage> {
    const { renderer } = this.picture;
    if (!renderer) throw new Error("The 3D view is not available.");
    try {
      const sceneInputs = (format: ImageFormat): SceneInputs => this.#inputsAt(format, this.scene());
      const { width } = this.picture.size;
      return await captureViewImage({ renderer, width, height: this.heightPx, sceneInputs }, options);
    } finally {
      // The capture used the view's own renderer, so the view is drawn again, also after a
      // failure.
      this.redraw();
    }
  }

  /**
   * Null without graphics, before the first picture, and when the camera's pose is no longer the
   * one that was drawn.
   */
  #drawnPicture(): DrawnPicture | null {
    const { renderer, size, dpr } = this.picture;
    const depth = this.picture.depthsFor(this.camera.pose);
    return renderer && depth && { renderer, depth, size, dpr };
  }
}
