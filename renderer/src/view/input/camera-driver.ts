import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  changeProjectionKeepingFraming,
  orbitAboutPivot,
  panCamera,
  setFieldOfView,
} from "#foundation/viewing/camera/camera-moves.ts";
import { DEFAULT_CAMERA, fovDegrees, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import {
  effectiveFov,
  FOV_ANIMATION_MS,
  fovTransition,
  type FovTransition,
} from "#foundation/viewing/camera/field-of-view.ts";
import { fitCameraToBounds } from "#foundation/viewing/camera/fit-camera.ts";
import { interpolateCameraPose } from "#foundation/viewing/camera/interpolate-camera.ts";
import { isCameraLevel, levelCamera } from "#foundation/viewing/camera/level-camera.ts";
import type { Preferences } from "#foundation/viewing/preferences/preferences.ts";

import { leadsToStandardView, orderedPose, type CameraOrder, type CameraSubject } from "./camera-command.ts";
import { GLIDE_START_SPEED, glideStep } from "./glide.ts";
import type { Velocity } from "./touch-gesture.ts";

/** What the user and the view want of the camera at this moment. */
export interface CameraWishes extends Pick<
  Preferences,
  "projection" | "fov" | "keepZUp" | "animateCamera" | "touchInertia"
> {
  /** A sketch is being drawn on its plane. */
  readonly sketching: boolean;
  /** The system asks for as little movement as possible. */
  readonly reducedMotion: boolean;
  readonly viewportHeightPx: number;
}

interface Flight {
  readonly from: CameraPose;
  readonly to: CameraPose;
  readonly start: number;
  readonly duration: number;
}

interface Glide {
  readonly kind: "orbit" | "pan";
  readonly velocity: Velocity;
}

const FLIGHT_MS = 300;
/** How quickly a rolled view comes level again. */
const LEVELLING_MS = 100;
/** After a pause, such as a hidden window, the camera goes on from where it was. */
const LONGEST_STEP_MS = 50;

const easeOut = (t: number): number => 1 - (1 - t) ** 3;

/** Moves the camera of the view: at once by hand, over a few frames by order. */
export class CameraDriver {
  readonly #wishes: () => CameraWishes;
  readonly #onMoved: () => void;
  #pose: CameraPose;
  #flight: Flight | null = null;
  #glide: Glide | null = null;
  #lens: FovTransition | null = null;
  /** The camera was put into a standard view and not turned since. */
  #standardView = false;
  #pivot: Vec3 | null = null;
  #orbiting = false;
  #lastStep = 0;

  /** After `onMoved` the camera needs steps, until it rests again. */
  constructor(wishes: () => CameraWishes, onMoved = (): void => {}) {
    this.#onMoved = onMoved;
    this.#wishes = wishes;
    this.#pose = this.#firstPose();
  }

  get pose(): CameraPose {
    return this.#pose;
  }

  /** Where it will be once it has obeyed the last order. */
  get destination(): CameraPose {
    return this.#flight?.to ?? this.#pose;
  }

  /** It will move on by itself. */
  get isMoving(): boolean {
    return this.#flight !== null || this.#glide !== null || this.#lens !== null;
  }

  /** Puts the camera where the user's hand wants it. */
  steer(pose: CameraPose): void {
    this.stop();
    this.#pose = pose;
  }

  /** Ends every movement that goes on by itself. */
  stop(): void {
    this.#flight = null;
    this.#glide = null;
    this.#onMoved();
  }

  /** From now on turns go about this point; null is the target. */
  beginOrbit(pivot: Vec3 | null): void {
    this.stop();
    this.#standardView = false;
    this.#orbiting = true;
    this.#pivot = pivot;
  }

  orbit(dx: number, dy: number): void {
    this.steer(orbitAboutPivot(this.#pose, dx, dy, this.#pivot));
  }

  endOrbit(): void {
    this.#orbiting = false;
  }

  /** Lets the view glide on after a flick. */
  glide(kind: Glide["kind"], velocity: Velocity): void {
    const { touchInertia, reducedMotion } = this.#wishes();
    if (touchInertia && !reducedMotion && Math.hypot(velocity.vx, velocity.vy) >= GLIDE_START_SPEED) {
      this.#glide = { kind, velocity };
      this.#onMoved();
    }
  }

  /** As a new view begins, with nothing to frame yet. */
  startAnew(): void {
    this.#standardView = false;
    this.steer(this.#firstPose());
  }

  /** Shows the first bodies of a document as a new view does. */
  showNewModel(subject: CameraSubject): void {
    this.#standardView = false;
    this.steer(fitCameraToBounds(subject.visibleBodies, this.#firstPose(), subject.aspect, subject.cover));
  }

  /** Answers false when the order leads nowhere. */
  obey(order: CameraOrder, subject: CameraSubject, now: number): boolean {
    const before = this.#standardView;
    this.#standardView ||= leadsToStandardView(order);
    const { keepZUp } = this.#wishes();
    // An order given on the way counts from where the camera is going: two quarter turns are half a turn.
    const pose = this.destination;
    const target = orderedPose(order, pose, subject, { keepZUp, fov: this.#wishedFov() });
    if (target) this.flyTo(target, now, order.kind === "pose" ? order.duration : undefined);
    else this.#standardView = before;
    return target !== null;
  }

  /** Unlike an order, it leaves the projection as it is. */
  flyTo(target: CameraPose, now: number, duration = FLIGHT_MS): void {
    const to = this.#wishes().keepZUp ? levelCamera(target) : target;
    this.stop();
    if (this.#isAnimated()) this.#flight = { from: this.#pose, to, start: now, duration };
    else this.#pose = to;
  }

  /** Moves the camera on to this time, in milliseconds; the pose stays the same record while nothing moves. */
  step(now: number): void {
    const elapsed = Math.min(LONGEST_STEP_MS, Math.max(0, now - this.#lastStep));
    this.#lastStep = now;
    const { keepZUp } = this.#wishes();
    if (this.#flight) {
      this.#fly(this.#flight, now);
      return;
    }
    if (keepZUp && !isCameraLevel(this.#pose)) this.#level(elapsed);
    this.#changeLens(now);
    if (this.#glide) this.#slide(this.#glide, elapsed);
  }

  #fly(flight: Flight, now: number): void {
    const { keepZUp } = this.#wishes();
    const level = keepZUp ? levelCamera(flight.to) : flight.to;
    const fov = this.#wishedFov();
    const to = fovDegrees(level) === fov ? level : changeProjectionKeepingFraming(level, fov);
    const progress = Math.min(1, Math.max(0, now - flight.start) / flight.duration);
    this.#lens = null;
    this.#pose = interpolateCameraPose(flight.from, to, easeOut(progress));
    this.#flight = progress < 1 ? { ...flight, to } : null;
  }

  #level(elapsed: number): void {
    const level = levelCamera(this.#pose);
    const isUpsideDown = Math.abs(this.#pose.pitch) > Math.PI / 2;
    const progress = this.#isAnimated() && !isUpsideDown ? 1 - Math.exp(-elapsed / LEVELLING_MS) : 1;
    const pose = interpolateCameraPose(this.#pose, level, progress);
    this.#pose = Math.abs(pose.roll ?? 0) < 0.001 ? level : pose;
  }

  #changeLens(now: number): void {
    const toFov = this.#wishedFov();
    if (fovDegrees(this.#pose) === toFov) {
      this.#lens = null;
      return;
    }
    if (this.#lens?.toFov !== toFov) {
      const duration = this.#isAnimated() ? FOV_ANIMATION_MS : 0;
      this.#lens = { fromFov: fovDegrees(this.#pose), toFov, start: now, duration };
    }
    const { fov } = fovTransition(this.#lens, now);
    const isTurning = this.#orbiting || this.#glide?.kind === "orbit";
    this.#pose = changeProjectionKeepingFraming(this.#pose, fov, isTurning ? this.#pivot : null);
  }

  #slide({ kind, velocity }: Glide, elapsed: number): void {
    const { dx, dy, next } = glideStep(velocity, elapsed);
    this.#pose =
      kind === "orbit"
        ? orbitAboutPivot(this.#pose, dx, dy, this.#pivot)
        : panCamera(this.#pose, dx, dy, this.#wishes().viewportHeightPx);
    this.#glide = next && { kind, velocity: next };
  }

  /** Otherwise the camera jumps. */
  #isAnimated(): boolean {
    const { animateCamera, reducedMotion } = this.#wishes();
    return animateCamera && !reducedMotion;
  }

  #wishedFov(): number {
    const { projection, fov, sketching } = this.#wishes();
    return effectiveFov(projection, fov, { sketching, standardView: this.#standardView });
  }

  #firstPose(): CameraPose {
    return setFieldOfView(DEFAULT_CAMERA, this.#wishedFov());
  }
}
