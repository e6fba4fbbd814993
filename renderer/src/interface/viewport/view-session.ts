import { boxCorners, viewDepth } from "#foundation/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/camera/camera-pose.ts";
import { itemBounds } from "#foundation/camera/item-bounds.ts";
import type { Ray } from "#foundation/camera/screen-rays.ts";
import type { Bounds } from "#foundation/evaluation/visible-bounds.ts";
import type { Vec2 } from "#foundation/math/vec2.ts";
import { vecAdd, vecScale, type Vec3 } from "#foundation/math/vec3.ts";
import { isWheelZoomReversed, navigationPresetById, wheelZoomFactor } from "#foundation/preferences/navigation.ts";
import type { SelectionItem } from "#foundation/selection/selection-item.ts";
import { setCameraPoseSource } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { createStore } from "#store/observable.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { subscribeTheme } from "#store/preferences/resolved-theme.ts";
import type { CameraOrder, CameraSubject } from "#view/input/camera-command.ts";
import { CameraDriver } from "#view/input/camera-driver.ts";
import { DepthProbe, type DrawnPicture } from "#view/input/depth-probe.ts";
import { palmRejector } from "#view/input/palm-rejector.ts";
import type { PointerSample } from "#view/input/pointer-event.ts";
import { PointerInput } from "#view/input/pointer-input.ts";
import { TouchInput } from "#view/input/touch-input.ts";
import { ViewClicks } from "#view/input/view-clicks.ts";
import { createViewMarks } from "#view/input/view-marks.ts";
import type { DepthPoint, ViewPort } from "#view/input/view-port.ts";
import { WheelZoom } from "#view/input/wheel-zoom.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import type { ScreenBox } from "#view/picking/pointer-depth.ts";
import { joinBounds } from "#view/scene/shown-bodies.ts";

import { uiStore } from "../shell-ui/ui-store.ts";

import { frameInputs } from "./frame-inputs.ts";
import { startFrameLoop } from "./frame-loop.ts";
import { readSceneColours } from "./scene-colours.ts";
import { ViewPicture } from "./view-picture.ts";

/** Where the user asked for a menu, and on what. */
export interface ViewMenuRequest {
  readonly clientX: number;
  readonly clientY: number;
  readonly target: SelectionItem | null;
}
type OpenMenu = (request: ViewMenuRequest) => void;

const prefersReducedMotion = (): boolean => matchMedia("(prefers-reduced-motion: reduce)").matches;

const middleOf = ({ min, max }: Bounds): Vec3 => vecScale(vecAdd(min, max), 0.5);

/** The 3D view while it is on the page: it draws the document whenever something has changed, and moves the camera. */
export class ViewSession implements ViewPort {
  readonly marks = createViewMarks();
  /** Changes with every picture, so that what lies over it can follow. */
  readonly frames = createStore(() => ({ count: 0 }));
  readonly camera: CameraDriver;
  readonly picture: ViewPicture;
  readonly #clicks: ViewClicks;
  readonly #pointer: PointerInput;
  readonly #touch: TouchInput;
  readonly #wheel = new WheelZoom();
  readonly #depths = new DepthProbe();
  readonly #stops: readonly (() => void)[];
  #colours = readSceneColours(document.documentElement);
  #isDirty = true;
  #drawnPose: CameraPose | null = null;
  #commandNonce: number | null = null;
  #requestNonce: number | null = null;
  /** The document's first bodies are still to be framed. */
  #owesFit = true;

  constructor(host: HTMLElement, canvas: HTMLCanvasElement, openMenu: OpenMenu) {
    this.picture = new ViewPicture(host, canvas, this.redraw);
    this.camera = new CameraDriver(() => ({
      ...preferencesStore.getState(),
      sketching: false,
      reducedMotion: prefersReducedMotion(),
      viewportHeightPx: this.heightPx,
    }));
    this.#clicks = new ViewClicks(this, {
      obey: (order) => this.obey(order),
      openContextMenu: ([clientX, clientY], target) => openMenu({ clientX, clientY, target }),
    });
    this.#pointer = new PointerInput(this, this.#clicks);
    this.#touch = new TouchInput(this, this.#clicks);
    const resizing = new ResizeObserver(() => this.#resize());
    resizing.observe(host);
    this.#stops = [
      () => resizing.disconnect(),
      documentStore.subscribe((state, previous) => {
        if (state.documentGeneration !== previous.documentGeneration) this.#owesFit = true;
        this.#followDocument();
      }),
      uiStore.subscribe(() => this.#followCommand()),
      preferencesStore.subscribe(() => this.#readColours()),
      subscribeTheme(() => this.#readColours()),
      inputEnvironmentStore.subscribe(this.redraw),
      startFrameLoop((now) => this.#step(now)),
    ];
    setCameraPoseSource(() => this.camera.pose);
    this.#resize();
    this.#followCommand();
  }

  readonly redraw = (): void => {
    this.#isDirty = true;
  };

  get heightPx(): number {
    return Math.max(1, this.picture.size.height);
  }

  obey(order: CameraOrder): void {
    if (order.kind === "pose") this.#owesFit = false;
    this.camera.obey(order, this.#subject(), performance.now());
    this.redraw();
  }

  pickAt(place: Vec2): PickTarget | null {
    return this.picture.pickAt(place);
  }

  rayAt(place: Vec2, pose = this.camera.pose): Ray | null {
    return this.picture.rayAt(place, pose);
  }

  readonly project = (point: Vec3): Vec2 | null => this.picture.project(point, this.camera.pose);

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
      screenBoxes: () => this.#screenBoxes(),
      thorough,
    });
  }

  prefetchDepths(place: Vec2): void {
    const picture = this.#drawnPicture();
    if (picture && preferencesStore.getState().orbitAround !== "centre") {
      this.#depths.prefetch(this.picture.toView(place), this.camera.pose, picture);
    }
  }

  selectionCentre(): Vec3 | null {
    const { shown, selection } = this.#subject();
    const bounds = joinBounds(itemBounds(shown, selection));
    return bounds && middleOf(bounds);
  }

  visibleBodies(): readonly Bounds[] {
    const { evaluation, hiddenBodyIds, isolatedBodyIds } = documentStore.getState();
    return evaluation.bodies.filter(({ id }) => !hiddenBodyIds.includes(id) && isolatedBodyIds?.includes(id) !== false);
  }

  dispose(): void {
    for (const stop of this.#stops) stop();
    this.#touch.dispose();
    setCameraPoseSource(null);
    this.picture.dispose();
  }

  press(sample: PointerSample, contactSizePx: number): void {
    this.#clicks.dismiss();
    if (sample.type !== "touch") {
      if (sample.type === "pen" && preferencesStore.getState().palmRejection) {
        this.#touch.cancelAll(sample.time);
        this.#pointer.revertTouchDrag();
      }
      this.#pointer.press(sample);
      return;
    }
    const { id, time } = sample;
    const isPalm =
      preferencesStore.getState().palmRejection && palmRejector.touchDown({ id, time, sizePx: contactSizePx });
    if (isPalm || this.#pointer.touchId !== null) return;
    if (!this.#touch.isActive && this.#pointer.pressHandle(sample)) return;
    this.#touch.press(sample);
  }

  move(sample: PointerSample): void {
    if (sample.type !== "touch" || this.#pointer.touchId === sample.id) this.#pointer.move(sample);
    else this.#touch.move(sample);
  }

  release(sample: PointerSample): void {
    palmRejector.touchUp(sample.id);
    if (sample.type !== "touch" || this.#pointer.touchId === sample.id) this.#pointer.release(sample);
    else this.#touch.release(sample);
  }

  cancel(sample: PointerSample): void {
    palmRejector.touchUp(sample.id);
    if (sample.type !== "touch" || this.#pointer.touchId === sample.id) this.#pointer.cancel();
    else this.#touch.cancel(sample);
  }

  turnWheel(event: WheelEvent): void {
    const preferences = preferencesStore.getState();
    const reversed = isWheelZoomReversed(navigationPresetById(preferences.navigationPreset), preferences);
    const factor = wheelZoomFactor(event, reversed);
    if (factor !== 1) this.#wheel.turn(this, factor, [event.clientX, event.clientY], event.timeStamp);
  }

  #subject(): CameraSubject {
    const { evaluation, selection } = documentStore.getState();
    const { bodies, sketches, datums = [] } = evaluation;
    return {
      shown: { bodies, sketches, datums },
      visibleBodies: this.visibleBodies(),
      selection,
      aspect: this.picture.aspect,
    };
  }

  #resize(): void {
    this.picture.fitHost();
    this.#followDocument();
  }

  #followDocument(): void {
    const { viewState, evaluation, evaluationPending } = documentStore.getState();
    const request = viewState.cameraRequest;
    if (request && request.nonce !== this.#requestNonce) {
      this.#requestNonce = request.nonce;
      this.obey(request.preset === "fit" ? { kind: "fitAll" } : { kind: "standardView", view: request.preset });
    }
    const isReady = !evaluationPending && evaluation.bodies.length > 0 && this.picture.size.height > 0;
    if (this.#owesFit && isReady) {
      this.#owesFit = false;
      this.camera.showNewModel({ ...this.#subject(), visibleBodies: evaluation.bodies });
    }
    this.redraw();
  }

  #followCommand(): void {
    const { cameraCommand } = uiStore.getState();
    if (!cameraCommand || cameraCommand.nonce === this.#commandNonce) return;
    this.#commandNonce = cameraCommand.nonce;
    this.obey(cameraCommand.command);
  }

  #readColours(): void {
    this.#colours = readSceneColours(document.documentElement);
    this.redraw();
  }

  #step(now: number): void {
    this.#clicks.updateHover();
    this.camera.step(now);
    const { pose } = this.camera;
    if (!this.#isDirty && pose === this.#drawnPose) return;
    this.#isDirty = false;
    this.#drawnPose = pose;
    const { aspect, dpr, size } = this.picture;
    this.picture.draw(
      frameInputs(documentStore.getState(), {
        pose,
        aspect,
        dpr,
        viewportHeightPx: size.height * dpr,
        colors: this.#colours,
      }),
    );
    this.frames.setState(({ count }) => ({ count: count + 1 }));
  }

  #drawnPicture(): DrawnPicture | null {
    const { renderer, size, dpr } = this.picture;
    const depth = this.picture.depthsFor(this.camera.pose);
    return renderer && depth && { renderer, depth, size, dpr };
  }

  /** The smallest rectangles around the visible bodies, as far as they lie in front of the eye. */
  #screenBoxes(): readonly ScreenBox[] {
    const { pose } = this.camera;
    return this.visibleBodies().flatMap((body) => {
      const corners = boxCorners(body).flatMap((corner) => {
        const place = this.project(corner);
        return place ? [place] : [];
      });
      if (corners.length === 0) return [];
      const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
      return [
        {
          left: Math.min(...xs),
          right: Math.max(...xs),
          top: Math.min(...ys),
          bottom: Math.max(...ys),
          depth: viewDepth(pose, middleOf(body)),
        },
      ];
    });
  }
}
